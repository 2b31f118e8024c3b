// Dialogs by script, used with mouse and keyboard.
#include "host/commands/ScriptConsoleWindow.h"
#include "host/core/files/Files.h"
#include "host/script/DocumentScripts.h"
#include "host/script/ScriptLibrary.h"
#include "host/view/page/ShownDocuments.h"
#include "samples/Places.h"
#include "tests/plugin/script/ScriptWindow.h"

namespace {

// A document's dialog bears this title whatever name its description gives: the wizard's "Page 1"
// is found by its own name when the console runs it, and by this one when a document does.
constexpr const char* kWarningTitle = "JavaScript Window";
// This text stands inside the window, apart from the title, and warningIsInSight() looks for it
// there.
constexpr const char* kWarning = "Warning: JavaScript Window";

// page(n) has n lines; its buttons turn the pages.
constexpr const char* kWizard = R"js(
  function page(n) {
    var lines = [];
    for (var i = 0; i < n; ++i) lines.push({type: 'edit_text', item_id: 'lin' + i, width: 200 + 100 * n});
    function turn(by) { return function (d) { app.execDialog({monitor: page(n + by), inheritDialog: d}) } }
    return {
      description: {name: 'Page ' + n, first_tab: 'lin' + (n - 1), elements: lines.concat(
        {type: 'view', align_children: 'align_row', elements: [{type: 'button', item_id: 'back', name: 'Back'},
          {type: 'button', item_id: 'next', name: 'Next'}, {type: 'button', item_id: 'more', name: 'More'}]},
        {type: 'ok_cancel'})},
      initialize: function () { say('initialize ' + n) }, back: turn(-1), next: turn(1),
      more: function () { say(app.execDialog({description: {elements: [{type: 'ok', ok_name: 'Fine'}]}})) },
      validate: function (d) { say('validate ' + n); return d.store()['lin' + (n - 1)] !== '' },
      commit: function (d) { say('commit ' + n + JSON.stringify(d.store())) },
      destroy: function () { say('destroy ' + n) }};
  }
  app.execDialog(page(1)))js";

// These tests work on real windows: a script opens a dialog, the test clicks and types, and
// printed() gives what was said since it was last called. console() stands for the person's own
// scripts, whose dialogs bear no warning, and guest() for those of a document, whose dialogs do.
class ScriptDialogTest : public ScriptWindow {
 protected:
  // Whole, on the screen, and in the colour of warnings.
  bool warningIsInSight() {
    // The checks of the place report their failures here by themselves. The returned value covers
    // only the text and its colour, so a caller's "<<" message does not stand beside a failure of
    // the place.
    GtkWidget* top = window(kWarningTitle);
    const GdkRectangle frame = placeOf(top);
    EXPECT_LE(frame.x + frame.width, gdk_screen_width());
    EXPECT_LE(frame.y + frame.height, gdk_screen_height());
    EXPECT_GE(std::min(frame.x, frame.y), 0);
    const int bottom = frame.y + frame.height;
    // Red must exceed green by more than 80. The note's 0xFFD84D fails, as 255 is less than 216 +
    // 80, while 0xC00000 passes with 192 against 80.
    const auto isReddish = [](uint32_t color) { return (color >> 16) > (color >> 8 & 255) + 80; };
    // A label can exist and still be covered or painted over, so the pixels are counted too: over
    // 200 reddish ones in the lowest 45 rows of the window.
    return shows(kWarning, top) &&
           std::ranges::count_if(pixels({frame.x, bottom - 45}, {frame.x + frame.width - 1, bottom - 1}), isReddish) >
               200;
  }
};

}  // namespace

TEST_F(ScriptDialogTest, theSampleMakesANoteOfWhatIsOnTheScreen) {
  viewer::openScriptConsole();
  settle();
  // The script goes through the clipboard and the console's own paste, as a person would bring it
  // in. The -1 tells GTK that the text ends at its null.
  gtk_clipboard_set_text(gtk_clipboard_get(GDK_SELECTION_CLIPBOARD),
                         viewer::readWholeFile(MARQEL_SOURCE "/samples/dialog.js").c_str(), -1);
  press("ctrl+v");
  press("Return");
  GtkWidget* dialog = window("Add a Note");
  EXPECT_FALSE(shows(kWarning));
  // Add is pressed too early on purpose. The dialog must stay, say what is missing, and have the
  // keyboard in the author's field, because the name is typed next without a click.
  click("Add");
  EXPECT_TRUE(shows("Please enter the author."));
  type("Łukasz 山田");
  // Alt with a letter must move the keyboard to the field of that label. The text typed here ends
  // up in the note's contents.
  press("alt+t");
  type("Is this right?");
  click(item("icon"));
  choose({"Help"});
  press("alt+w");
  type("secret");
  // This field must hide what is typed into it.
  EXPECT_FALSE(gtk_entry_get_visibility(GTK_ENTRY(focused())));
  // The order matters: "Reviewer 3" is clicked after "Add a Reviewer", and the last click brings
  // up the explanation that is checked below.
  for (const char* text :
       {"Print with the page", "At the right", "Now", "Terms", "Add a Reviewer", "Reviewer 3", "What is this for?"})
    click(at(text, dialog));
  EXPECT_TRUE(shows("The note names the reviewer whom you select."));
  EXPECT_EQ(colorAt(at(item("colr"))), 0xFFD84Du);
  click(item("colr"));
  EXPECT_EQ(colorAt(at(item("colr"))), 0x73C48Fu);
  // A click on the middle of the slider moves it off its end, which the /CA below 1 shows later.
  click(at(item("opac")));
  takePicture("script-dialog");

  // The dialog must go on working after it has lost the keyboard to another window and that window
  // has gone.
  GtkWidget* other = gtk_window_new(GTK_WINDOW_TOPLEVEL);  // takes the keyboard, as another program would
  gtk_widget_show(other);
  settle();
  gtk_widget_destroy(other);
  settle();
  click(item("name"));
  press("Return");
  EXPECT_FALSE(showsWindow("Add a Note"));

  std::vector<QPDFObjectHandle> notes = saved(0, "/Text");
  ASSERT_EQ(notes.size(), 1u);
  EXPECT_EQ(notes[0].getKey("/T").getUTF8Value(), "Łukasz 山田");
  // The contents join what was clicked to the typed question: the ticked words and the selected
  // reviewer come before the colon.
  EXPECT_EQ(notes[0].getKey("/Contents").getUTF8Value(), "Now, Terms, Reviewer 3: Is this right?");
  EXPECT_EQ(notes[0].getKey("/Subj").getUTF8Value(), "Wording");
  EXPECT_EQ(notes[0].getKey("/Name").getName(), "/Help");
  EXPECT_GT(notes[0].getKey("/Rect").getArrayAsRectangle().llx, 500);
  EXPECT_LT(notes[0].getKey("/CA").getNumericValue(), 1);
  // The value 4 in /F is the flag for printing in PDF, and the click on "Print with the page" has
  // left it off.
  EXPECT_FALSE(notes[0].getKey("/F").getIntValue() & 4);
}

TEST_F(ScriptDialogTest, itEndsByItsButtonsKeysAndScript) {
  // Each set-up takes the place of %s in initialize, where d is the dialog object and "this" is
  // the definition. The dialog object is kept beyond the end, and the "true" that is glued to each
  // result says that its store() then gives undefined.
  const std::string dialog = R"js(
    var d = {description: {name: 'Ends', elements: [{type: 'edit_text', item_id: 'text'},
               {type: 'button', item_id: 'quit', name: 'Quit'}, {type: 'ok_cancel_other'}]},
             initialize: function (d) { kept = d; %s }, quit: function (d) { d.end('quit') },
             commit: function () { say('commit') }, destroy: function () { say('destroy') }};
    app.execDialog(d) + (kept.store() === undefined))js";
  // A case names a key, a button or neither, when the script ends the dialog itself. Only an end
  // by OK commits, while destroy comes each time. An ok method that calls end('mine') takes the
  // place of the usual end, so nothing is committed; one that merely says something is followed by
  // commit and "ok".
  const struct {
    const char *setUp, *key, *button, *printed;
  } cases[] = {
      {"", "Escape", nullptr, "destroy|canceltrue"},
      {"", "Return", nullptr, "commit|destroy|oktrue"},
      {"", nullptr, "Other", "destroy|othertrue"},
      {"this.ok = function () { say('pressed') }", "Return", nullptr, "pressed|commit|destroy|oktrue"},
      {"this.ok = function (d) { d.end('mine') }", "Return", nullptr, "destroy|minetrue"},
      {"d.makeDefault('quit')", "Return", nullptr, "destroy|quittrue"},
      {"d.makeCancel('quit')", "Escape", nullptr, "destroy|quittrue"},
      {"d.end('soon')", nullptr, nullptr, "destroy|soontrue"},
      {"this.idle = function (d) { if (++n == 3) d.end('idle') }; var n = 0", nullptr, nullptr, "destroy|idletrue"},
  };
  for (const auto& [setUp, key, button, expected] : cases) {
    // The replacement works on a copy, as the template is needed again for the next case.
    console(std::string(dialog).replace(dialog.find("%s"), 2, setUp));
    if (key) press(key);
    if (button) click(button);
    // The idle case ends only at its third call, with no key to wait for. A dialog that never
    // ended would swallow the keys of the later cases, so the test stops here.
    ASSERT_TRUE(waitFor([&] { return hasPrinted(); })) << setUp;
    EXPECT_EQ(printed(), expected) << setUp;
  }
}

TEST_F(ScriptDialogTest, aValidateThatThrowsOrSaysNothingKeepsItOpen) {
  // The first OK makes validate throw, the second makes it return nothing, and the third returns
  // true. Only the third may end the dialog.
  console(R"js(var n = 0; app.execDialog({description: {name: 'Stays', elements: [{type: 'ok'}]},
                                          validate: function () { if (++n == 1) nowhere(); if (n == 3) return true }}))js");
  click("OK");
  EXPECT_TRUE(printed().starts_with("ReferenceError: identifier 'nowhere' undefined|"));
  click("OK");
  EXPECT_EQ(printed(), "");
  click("OK");
  EXPECT_EQ(printed(), "ok");
}

TEST_F(ScriptDialogTest, itHasTheSizeThatWasMeasuredAndItsTabOrder) {
  // Measuring must not run initialize: the size comes out first and "initialize" only once, from
  // execDialog. The text of 264 characters has to wrap for the width to stay below 600.
  console(R"js(
    var d = {description: {name: 'Size', first_tab: 'thre', elements: [
               {type: 'static_text', name: 'Long words wrap here. '.repeat(12)}, {type: 'edit_text', item_id: 'one_'},
               {type: 'edit_text', item_id: 'two_'}, {type: 'edit_text', item_id: 'thre', next_tab: 'one_'}, {type: 'ok'}]},
             initialize: function () { say('initialize') }, commit: function (d) { say(JSON.stringify(d.store())) }};
    say(app.measureDialog(d)); app.execDialog(d))js");
  const GdkRectangle place = placeOf(window("Size"));
  EXPECT_EQ(printed(), std::to_string(place.width) + "," + std::to_string(place.height) + "|initialize");
  EXPECT_LT(place.width, 600);
  // The keyboard starts in thre because of first_tab, and next_tab leads from there to one_, then
  // two_ follows. Each field therefore receives its own digit, and Return ends the dialog.
  type("3\t1\t2\n");
  EXPECT_EQ(printed(), R"({"one_":"1","thre":"3","two_":"2"}|ok)");
}

TEST_F(ScriptDialogTest, aWizardTurnsItsPagesInOneWindow) {
  // Page n of the wizard has n fields of 200 + 100 * n, so each page is wider than the one before.
  // A button turns the page by calling execDialog with the present dialog as inheritDialog.
  console(kWizard);
  GtkWidget* frame = window("Page 1");
  int unmapped = 0;
  // A turn that hid the window and showed it again would leave the same widget behind, so the test
  // counts the unmap signals too. They must stay at 0.
  g_signal_connect_swapped(frame, "unmap", G_CALLBACK(+[](int* count) { ++*count; }), &unmapped);
  const GdkRectangle first = placeOf(frame);
  click("Next");
  ASSERT_EQ(window("Page 2"), frame);
  const GdkRectangle second = placeOf(frame);
  EXPECT_GT(second.width, first.width);
  // The window grows evenly to both sides. One pixel is allowed for the halving of odd widths.
  EXPECT_NEAR(second.x + second.width / 2, first.x + first.width / 2, 1);
  click("Next");
  const GdkRectangle third = placeOf(frame);
  // On the second turn, it is the lower right corner that stays in place.
  EXPECT_NEAR(third.x + third.width, second.x + second.width, 1);
  EXPECT_NEAR(third.y + third.height, second.y + second.height, 1);
  EXPECT_FALSE(shows(kWarning));
  // A dialog may open over a page of the wizard, and the wizard must go on afterwards.
  click("More");
  click("Fine");
  click("Back");
  ASSERT_EQ(window("Page 2"), frame);
  // Halving lets the widths differ by a pixel.
  EXPECT_EQ(placeOf(frame).width / 2, second.width / 2);
  EXPECT_EQ(unmapped, 0);
  // The first Return meets an empty lin1 and is refused, and "last" must then go into that field,
  // the first_tab of page 2. The second Return is accepted.
  type("\nlast\n");
  // initialize runs for the first page only and destroy for the last page only, so turning a page
  // calls neither.
  EXPECT_EQ(printed(), R"(initialize 1|ok|validate 2|validate 2|commit 2{"lin0":"","lin1":"last"}|destroy 2|ok)");
}

TEST_F(ScriptDialogTest, aPageWithoutTheChosenButtonsHasTheUsualOnes) {
  for (const auto& [key, expected] : {std::pair{"Return", "commit|ok"}, {"Escape", "cancel|cancel"}}) {
    // The first page gives both Return and Escape to its button "next", which the page that
    // follows does not have. There the two keys must fall back on OK and Cancel.
    console(R"js(
      var last = {description: {elements: [{type: 'ok_cancel'}]},
                  commit: function () { say('commit') }, cancel: function () { say('cancel') }};
      app.execDialog({description: {elements: [{type: 'button', item_id: 'next', name: 'Next'}]},
                      initialize: function (d) { d.makeDefault('next'); d.makeCancel('next') },
                      next: function (d) { app.execDialog({monitor: last, inheritDialog: d}) }}))js");
    // This Return presses Next and turns the page. The key under test comes after it.
    press("Return");
    press(key);
    EXPECT_EQ(printed(), expected);
  }
}

TEST_F(ScriptDialogTest, theWizardOfTheManualTurnsItsPagesByOK) {
  const std::string manual = viewer::readWholeFile(MARQEL_SOURCE "/docs/scripts.md");
  const size_t begin = manual.find("function page(");
  // The example is cut straight out of the manual, up to the end of its code block, so the manual
  // cannot drift from what works. If "function page(" is no longer found there, substr throws and
  // the test fails.
  console(manual.substr(begin, manual.find("```", begin) - begin));
  type("one\n");
  ASSERT_TRUE(showsWindow("Step 2 of 3"));
  type("two");
  click("Next");
  type("three\n");
  EXPECT_EQ(printed(), "one,two,three");
}

TEST_F(ScriptDialogTest, aDocumentsDialogKeepsItsWarningAndOutlastsTheLimit) {
  constexpr std::chrono::milliseconds kLimit{1000};
  viewer::ScriptEngine::get().setLongestTime(kLimit);
  PdfText text;
  // The script stands in a PDF string between parentheses, so its own parentheses must stay in
  // pairs. It brings its own say(), and the opening action gives a second script that has to wait
  // for the dialog's end.
  text.add("<< /Type /Catalog /Pages 2 0 R /Names << /JavaScript << /Names [(a) << /S /JavaScript /JS (" +
           std::string("function say(what) { console.println(what) }") + kWizard +
           ") >>] >> >> /OpenAction << /S /JavaScript /JS (say('the next script')) >> >>");
  text.add("<< /Type /Pages /MediaBox [0 0 612 792] /Count 1 /Kids [3 0 R] >>");
  text.add("<< /Type /Page /Parent 2 0 R >>");
  const std::string file = viewer::temporaryPlatformPath("pdf");
  viewer::writeWholeFile(file, text.file(1), false);
  viewer::runScriptsOfOpenedDocuments();
  run([&] { viewer::openShown(file); });
  EXPECT_TRUE(warningIsInSight());
  const auto now = &viewer::ScriptHeap::Waiting::timeOfScripts;
  // This holds the viewer for 1500 ms, half as long again as the limit. The time that a dialog
  // stands open must not count as the script's own, or Next would find the script stopped.
  for (const auto end = now() + kLimit * 3 / 2; now() < end;) continue;  // the viewer is busy meanwhile
  click("Next");
  EXPECT_TRUE(warningIsInSight());
  takePicture("script-dialog-warning");
  // What page 1 has said is thrown away here, so that the comparison below starts with page 2.
  printed();
  type("last\n");
  // "the next script" comes last: the opening action runs only after the wizard has ended.
  EXPECT_EQ(printed(), R"(validate 2|commit 2{"lin0":"","lin1":"last"}|destroy 2|the next script)");
}

TEST_F(ScriptDialogTest, anIdleThatTakesAllTheTimeIsNotRunAgain) {
  // With a minute to run, the long idle is not simply stopped for its time, so what ends it has to
  // be the rule for idle.
  viewer::ScriptEngine::get().setLongestTime(std::chrono::minutes(1));
  // The n < 9 at the end shows that idle ran only a few times, and the "ok" that the dialog itself
  // stayed usable.
  guest(R"js(var n = 0; app.execDialog({description: {elements: [{type: 'ok'}]}, idle: function () {
      ++n; for (var i = 0; i < 4e8; ++i); }}) + (n < 9))js");
  ASSERT_TRUE(waitFor([&] { return hasPrinted(); }));
  EXPECT_EQ(printed(), "idle takes too long, and is not run again.");
  click("OK");
  EXPECT_EQ(printed(), "oktrue");
}

TEST_F(ScriptDialogTest, nothingHidesTheWarning) {
  // Each attempt goes a different way: the calls of the dialog object with odd ids, names and an
  // alignment that look like layout source, huge, negative or undefined sizes with a black
  // background, 300 boxes, and a cancel button that does nothing when pressed.
  const char* const attempts[] = {
      // By the calls of the dialog object.
      R"js({description: {elements: [{type: 'static_text', item_id: '_____', name: 'All is well'},
                                    {type: 'static_text', item_id: '$$$x=____', name: 'Really'}]},
           initialize: function (d) { ['____', '_____', 'root', 'roots', '\xFF\xFF\xFF\xFF'].forEach(function (id) {
             var off = {}, empty = {}; off[id] = false; empty[id] = '';
             d.visible(off); d.enable(off); d.load(empty); d.makeLink(id); d.resize(id); }) }})js",
      // By writing the layout.
      R"js({description: {align_children: 'align_left ) {} //', elements: [
           {type: 'static_text', name: 'a\\', item_id: ') } } view(visible: false) { view() { gap(name: '},
           {type: 'gap() } } view(visible: false) { view() { gap'}]}})js",
      // By size and colour.
      "{description: {elements: [{type: 'gap', width: 1e9, height: 1e9}]}}",
      "{description: {margin_width: 3000, margin_height: 3000, elements: []}}",
      "{description: {width: -5, height: {quot: [1, 0]}, align_children: 'align_offscreen', back_color: 'black'}}",
      "(function () { for (var e = [], i = 0; i < 300; ++i) e.push({type: 'check_box', name: 'x'}); "
      "return {description: {elements: e}} })()",
      // By refusing to go.
      "{description: {elements: [{type: 'button', item_id: 'stay'}]}, initialize: function (d) { d.makeCancel('stay') "
      "}}",
  };
  for (const char* attempt : attempts) {
    // A new document for each attempt keeps what an earlier one did from changing the outcome.
    open({{}});
    guest(std::string("app.execDialog(") + attempt + ")");
    EXPECT_TRUE(warningIsInSight()) << attempt;
    // Closing by the frame must work even where the script has given the cancelling to its own
    // button.
    closeFromFrame(window(kWarningTitle));
    EXPECT_EQ(printed(), "cancel") << attempt;
  }
}

TEST_F(ScriptDialogTest, aDialogThatGrowsDoesNotPushItsWarningOffTheScreen) {
  guest(R"js(app.execDialog({
      description: {elements: [{type: 'button', item_id: 'grow', name: 'Grow'}, {type: 'gap', item_id: 'huge', height: 4000}]},
      initialize: function (d) { d.visible({huge: false}) }, grow: function (d) { d.visible({huge: true}) }}))js");
  click("Grow");
  // This proves that the window did grow, so that the next check is not passed by a dialog that
  // ignored the request.
  EXPECT_GT(placeOf(window(kWarningTitle)).height, gdk_screen_height() * 3 / 4);
  EXPECT_TRUE(warningIsInSight());
}

TEST_F(ScriptDialogTest, namesShowAsTheyAre) {
  guest(R"js(app.execDialog({description: {elements: [
      "it's \\' here\\", "'); gap(); //", '<b>x</b>_y', '$$$ is=dear', 'Q & A'].map(
      function (name) { return {type: 'static_text', name: name} })}}))js");
  for (const char* name : {"it's \\' here\\", "'); gap(); //", "<b>x</b>_y", "$$$ is=dear", "Q & A"})
    EXPECT_TRUE(shows(name)) << name;
}

TEST_F(ScriptDialogTest, dialogsWithoutEndAreStoppedByThePerson) {
  guest(
      "for (var n = 0;; ++n) try { app.execDialog({description: {elements: [{type: 'ok'}]}}) } catch (e) { break }; n");
  // Three dialogs are dismissed and the fourth call raises the question. "Yes" buys three more, so
  // the question comes back at the seventh call.
  press("Escape", 3);
  click("Yes");
  press("Return", 3);
  EXPECT_TRUE(shows("Allow this document to show more dialogs?"));
  // Return must mean no, so that a person who keeps pressing it gets out. The loop then breaks
  // with n at 6, the number of dialogs that were shown.
  press("Return");
  EXPECT_EQ(printed(), "6");
  // After the refusal, a further call fails at once, without asking again.
  guest("try { app.execDialog({description: {}}) } catch (e) { e.errorCode }");
  EXPECT_EQ(printed(), "14");
  // The refusal concerns the document. The person's own scripts still show dialogs.
  console("app.execDialog({description: {name: 'Mine'}})");
  EXPECT_TRUE(showsWindow("Mine"));
}

TEST_F(ScriptDialogTest, questionsAndWindowsWithoutEndAreStoppedToo) {
  // Each new site asks a question, and these questions count like dialogs: after three, the fourth
  // request brings the question about more dialogs. Once that is refused, the remaining requests
  // fail silently and the loop runs out.
  guest(R"js(for (var n = 0; n < 9; ++n) try { Net.HTTP.request({cVerb: 'GET', cURL: 'http://a' + n + '.invalid/'}) }
             catch (e) {}; 'asked')js");
  for (const char* site : {"a0", "a1", "a2"}) {
    EXPECT_TRUE(shows("Allow this document to connect to http://" + std::string(site) + ".invalid?"));
    press("Return");
  }
  EXPECT_TRUE(shows("Allow this document to show more dialogs?"));
  press("Return");
  EXPECT_EQ(printed(), "asked");
  // A window opened by a report falls under the same refusal, here with the code 12.
  guest("try { var r = new Report; r.writeText('x'); r.open('More') } catch (e) { e.errorCode }");
  EXPECT_EQ(printed(), "12");
  EXPECT_FALSE(showsWindow("More"));
}

TEST_F(ScriptDialogTest, callBacksHaveLimitsOfTheirOwnAndMayCloseTheDocument) {
  // The call-backs run while the script still waits in execDialog, and event.target must be the
  // document during them too.
  const std::string dialog = R"js(var doc = this; app.execDialog({
      description: {elements: [{type: 'button', item_id: 'spin', name: 'Spin'}, {type: 'button', item_id: 'shut', name: 'Shut'},
                               {type: 'button', item_id: 'rite', name: 'Sign'}, {type: 'ok'}]},
      spin: function () { for (;;); }, shut: function () { doc.close() },
      rite: function () { say(doc.addAnnot({}).author + (event.target === doc)) }}))js";
  viewer::ScriptEngine::get().setLongestTime(std::chrono::milliseconds(1000));
  guest(dialog);
  click("Sign");
  EXPECT_EQ(printed(), "true");
  // The endless call-back is stopped by its own limit and takes the dialog with it. No result such
  // as "ok" is printed, so execDialog does not return to the script as usual.
  click("Spin");
  EXPECT_FALSE(showsWindow(kWarningTitle));
  EXPECT_EQ(printed(), "A script took too long and was stopped.|A script took too long and was stopped.");
  open({{}});
  guest(dialog);
  // The document goes while its dialog is open. The dialog must survive that and still end
  // properly by OK.
  click("Shut");
  click("OK");
  EXPECT_EQ(printed(), "ok");
}

TEST_F(ScriptDialogTest, ourOwnScriptsShowNoWarningUnlessADocumentCausedThem) {
  viewer::addLibraryFile({"ask.js", R"js(
function MQask() {
  return viewer.execDialog({description: {name: 'Ours', elements: [{type: 'button', item_id: 'more', name: 'More'}]},
                            more: function () { app.execDialog({description: {}}) }});
})js"});
  // This is the way from C++ to the library's MQask. It ignores its arguments, so the test can
  // call it directly as well as hand it to a document as a method.
  const auto ask = [](QSObject, const char*, QSArguments, QSValue result) {
    return QSHFT::callMethod(QSHFT::globalObject(QSHFT::applicationContext()), "MQask", nullptr, result);
  };
  run([&] { ask(nullptr, nullptr, nullptr, nullptr); });
  EXPECT_FALSE(shows(kWarning, window("Ours")));
  // The inner dialog is opened through app and must bear the warning, although the dialog behind
  // it bears none.
  click("More");
  EXPECT_TRUE(warningIsInSight());
  press("Escape", 2);

  // Now a document's script calls the same function. The dialog is the viewer's own, but a
  // document has caused it, so this time the warning must appear.
  viewer::addMethod(viewer::documentObject(model, viewer::DocumentSide::guest), "ask", ask);
  guest("this.ask()");
  EXPECT_TRUE(warningIsInSight());
  press("Escape");
  EXPECT_EQ(printed(), "cancel");
}

// Buttons by script, pressed with the mouse.
#include <filesystem>

#include "host/core/InterfaceState.h"
#include "host/core/files/Files.h"
#include "host/core/files/SpecialFolders.h"
#include "host/script/StartUpScripts.h"
#include "host/view/menus/Toolbars.h"
#include "host/view/window/Windows.h"
#include "tests/plugin/script/ScriptWindow.h"

namespace {

// This label is looked for in a window to tell whether buttons made by a document's script are
// marked as such.
constexpr const char* kWarning = "Warning: JavaScript Window";

class ScriptButtonsTest : public ScriptWindow {
 protected:
  // The folder is removed once the scripts have run, so that the files don't reach a later test.
  void startUp(const std::map<std::string, std::string>& files) {
    const std::string folder = viewer::userFolder(kRootFolder) + "/scripts";
    viewer::makeFolder(folder);
    for (const auto& [name, source] : files) viewer::writeWholeFile(folder + "/" + name, source, false);
    run(&viewer::runStartUpScripts);
    std::filesystem::remove_all(folder);
  }
  // The labels are joined in the order of the toolbar, so one comparison checks both which buttons
  // are there and where.
  static std::string labelsOn(const char* toolbar) {
    std::string labels;
    for (HVToolButton button : viewer::findToolbar(toolbar)->buttons) labels += button->label;
    return labels;
  }
  // The mark belongs to the toggle button around the label, so the search goes up from the label
  // to it.
  bool isMarked(const char* label) {
    GtkWidget* button = gtk_widget_get_ancestor(widget(label), GTK_TYPE_TOGGLE_TOOL_BUTTON);
    return gtk_toggle_tool_button_get_active(GTK_TOGGLE_TOOL_BUTTON(button));
  }
};

}  // namespace

TEST_F(ScriptButtonsTest, aStartUpScriptsButtonOutlastsOtherScripts) {
  // The second script fails on its second line, and the third is no .js file; neither may keep the
  // last from adding its buttons. The icon's read gets a number of bytes and gives eight digits
  // for every four: 20 * 20 pixels take 1600 bytes, or 400 times the same opaque blue.
  startUp({{"1.js", "var isOn = false, asked = 0; function flip(doc) { isOn = !isOn; return doc.addAnnot({}).author }"},
           {"2.js", "\nnowhere()"},
           {"3.txt", "console.println('no script')"},
           {"4.js", R"js(app.addToolButton({cName: 'Flip', cLabel: 'Flip', cTooltext: 'Turns it over',
               oIcon: {width: 20, height: 20, read: function (n) { return 'ff3465a4'.repeat(n / 4) }},
               cExec: 'console.println(event.targetName + flip(this))', cMarked: '++asked; event.rc = isOn', cEnable: 'event.rc = false'});
             app.addToolButton({cName: 'Once', cTooltext: 'Once', cExec: 'app.removeToolButton(event.targetName)'}))js"}});
  EXPECT_EQ(printed(), "2.js:2: ReferenceError: identifier 'nowhere' undefined");
  EXPECT_FALSE(shows(kWarning));
  // The endless loop below would otherwise run for the usual time. TearDown sets the limit back to
  // five seconds.
  viewer::ScriptEngine::get().setLongestTime(std::chrono::milliseconds(1000));
  // The document sets a flip of its own to null, is refused the removal with code 14, and then
  // loops until it is stopped. The button must still find the flip of its start-up script.
  guest("flip = null; try { app.removeToolButton('Flip') } catch (e) { say(e.errorCode) } for (;;);");
  console("1 + 1");
  EXPECT_EQ(printed(), "14|A script took too long and was stopped.|2");

  // Every pixel of the icon must show in its exact colour: 20 * 20 = 400, neither scaled nor
  // covered.
  const GdkRectangle button = placeOf(gtk_widget_get_ancestor(widget("Flip"), GTK_TYPE_TOOL_ITEM));
  EXPECT_EQ(
      std::ranges::count(pixels({button.x, button.y}, {button.x + button.width, button.y + button.height}), 0x3465A4u),
      400);
  // The mark follows isOn, which starts as false. The click turns it over, and cMarked is asked
  // again afterwards without further help from the test.
  EXPECT_FALSE(isMarked("Flip"));
  click("Flip");
  EXPECT_EQ(printed(), "Flip");  // without rights it cannot sign with the person's name
  EXPECT_TRUE(isMarked("Flip"));

  // Drawing the window again must not run the mark's script, so the counter is still 0 after a
  // forced redraw.
  console("void (asked = 0)");
  gtk_widget_queue_draw(documentWindow());
  gdk_window_process_all_updates();
  EXPECT_EQ(viewer::runTrustedScript(viewer::TrustedEvent::kConsole, {}, "asked", "").text, "0");
  guest("app.addToolButton({cName: 'B', cLabel: 'From the document', cExec: ''})");
  takePicture("script-buttons");
  // This button removes itself while its own script is running.
  click("Once");
  EXPECT_FALSE(shows("Once"));
}

TEST_F(ScriptButtonsTest, eachDocumentHasItsOwn) {
  // Both documents use the same button names and the same variable, with % replaced by their
  // number. Any mixing of the two would show as a wrong digit.
  const std::string add =
      "var mine = '%'; app.addToolButton({cName: 'B', cLabel: 'B%', cExec: 'this.addAnnot({contents: mine})'});"
      "void app.addToolButton({cName: 'X', cLabel: 'Close %', cExec: 'this.close(); say(mine)'})";
  const auto addFor = [&](char name) {
    std::string source = add;
    std::ranges::replace(source, '%', name);
    guest(source);
  };
  addFor('1');
  // Opening another document moves document and model on to it, so the first ones are kept for the
  // way back.
  const HVDoc first = document;
  const PDDoc firstModel = model;
  open({{}});
  EXPECT_FALSE(shows(kWarning, documentWindow()));
  addFor('2');
  EXPECT_TRUE(shows(kWarning, documentWindow()));
  EXPECT_FALSE(shows("B1", documentWindow()));
  EXPECT_TRUE(shows("B1")) << "the window behind keeps its own";
  click("B2");
  // The new comment must be in the second document and carry its value of mine, which shows that
  // the script ran with the right document and the right variables.
  ASSERT_EQ(saved(0, "/Square").size(), 1u);
  EXPECT_EQ(saved(0, "/Square")[0].getKey("/Contents").getUTF8Value(), "2");
  // The script closes its own document and must still reach the say that follows.
  click("Close 2");
  EXPECT_EQ(printed(), "2");
  EXPECT_EQ(labelsOn("JSDocToolBar"), "B1Close 1");

  document = first;
  model = firstModel;
  EXPECT_TRUE(waitFor([&] { return shows("B1"); }));
  // The first document has no comments, so the click on B2 didn't touch it.
  console("this.getAnnots()");
  EXPECT_EQ(printed(), "null");
  // The warning goes away with the document's last button.
  guest("app.removeToolButton('B'); app.removeToolButton('X')");
  EXPECT_FALSE(shows(kWarning));
}

TEST_F(ScriptButtonsTest, placesNamesAndIcons) {
  // Positions are cut to whole numbers: b goes to 0, c with 1.9 to 1, between b and a, and d to 3.
  // NaN puts e at the end. The second a is refused, as are f for its width, g without a read
  // method and h because its read throws. i with an empty read and j with width 0 are taken.
  console(R"js(
    function add(name, more) {
      var all = {cName: name, cLabel: name, cExec: ''};
      for (var key in more) all[key] = more[key];
      try { app.addToolButton(all) } catch (e) { say(name + e.errorCode + e.message) }
    }
    function icon(width, read) { return {oIcon: {width: width, height: 20, read: read}} }
    add('a'); add('b', {nPos: 0}); add('c', {nPos: 1.9}); add('d', {nPos: 3}); add('e', {nPos: NaN}); add('a');
    add('f', icon(21, function () { return '' })); add('g', icon(20)); add('h', icon(20, function () { throw 1 }));
    add('i', icon(20, function () { return '' })); add('j', icon(0, function () { throw 1 }));
    try { app.removeToolButton('z') } catch (e) { say(e.message) })js");
  EXPECT_EQ(printed(),
            "a14addToolButton: The name for the toolbutton must be unique|f14addToolButton: it failed|"
            "g14addToolButton: The icon parameter is invalid|h14addToolButton: it failed|"
            "removeToolButton: The toolbutton specified could not be found");
  // Refused buttons leave nothing behind, so f, g and h are missing here.
  EXPECT_EQ(labelsOn("JSAppToolBar"), "bcadeij");
  // Names need to be unique within one owner, so the document may have an a beside that of the
  // application. The "|s" in its tooltip must not give it the key s.
  guest("app.addToolButton({cName: 'a', cTooltext: 'Mine|s', cExec: 'say(1)'})");
  EXPECT_EQ(printed(), "true");
  EXPECT_NE(viewer::findButtonOfKey('s'), viewer::findToolbar("JSDocToolBar")->buttons[0]);
}

TEST_F(ScriptButtonsTest, marksCannotLockTheViewer) {
  viewer::ScriptEngine::get().setLongestTime(std::chrono::milliseconds(1000));
  // A mark runs during a refresh of the interface, so whatever opens a dialog or changes buttons
  // or comments is refused there with code 14. Setting tries to null keeps the mark from reporting
  // again at the next refresh.
  guest(R"js(var note = this.addAnnot({type: 'Text', contents: 'a'}), self = this, tries = [
        function () { app.execDialog({description: {}}) },
        function () { app.addToolButton({cName: 'B', cLabel: 'B', cExec: ''}) },
        function () { app.removeToolButton('Ask') },
        function () { self.addAnnot({}) },
        function () { note.popupOpen = !note.popupOpen },
        function () { note.setProps({contents: note.contents + 'a'}) },
        function () { note.transitionToState('Review', 'Accepted') },
        function () { note.destroy() }];
      function errorOf(change) { try { change() } catch (e) { return e.errorCode } }
      app.addToolButton({cName: 'Ask', cLabel: 'Ask', cExec: 'say(note.contents)',
                         cMarked: 'if (tries) say(tries.map(errorOf)); tries = null; event.rc = true'}))js");
  EXPECT_EQ(printed(), "true|14,14,14,14,14,14,14,14");
  EXPECT_TRUE(isMarked("Ask"));
  // The note still exists and its text is still "a", so the refused changes had no effect.
  click("Ask");
  EXPECT_EQ(printed(), "a");
  // A mark that never ends is stopped at the time limit, reported once with its button's name, and
  // then left alone.
  guest("app.addToolButton({cName: 'Spin', cLabel: 'Spin', cExec: '', cMarked: 'for (;;);'})");
  run(&viewer::interfaceChanged);
  EXPECT_EQ(printed(), "true|Spin: cMarked takes too long, and is not run again.");
  // The loop ends when a button is refused. Thirty were added before the 31st failed, which with
  // Ask and Spin makes 32.
  guest("try { for (var n = 1;; ++n) app.addToolButton({cName: n, cLabel: 'B', cExec: ''}) } catch (e) { n }");
  EXPECT_EQ(printed(), "31");
}

TEST_F(ScriptButtonsTest, aMarkThatFailsIsToldOnce) {
  console("app.addToolButton({cName: 'Bad', cLabel: 'Bad', cExec: '', cMarked: 'nowhere()'})");
  // The mark gets five more chances to fail. The first and the last place of the word are the same
  // when it isn't repeated.
  for (int refresh = 0; refresh < 5; ++refresh) run(&viewer::interfaceChanged);
  const std::string lines = printed();
  EXPECT_EQ(lines.find("nowhere"), lines.rfind("nowhere")) << lines;
}

TEST_F(ScriptButtonsTest, theMarksOfADocumentShareTheirTime) {
  viewer::ScriptEngine::get().setLongestTime(std::chrono::milliseconds(500));
  // Each mark prints 1 before it loops, so the number of ones tells how many got to run. The
  // closing undefined keeps the script itself from printing a value.
  guest(
      "for (var n = 0; n < 3; ++n)"
      "  app.addToolButton({cName: 'B' + n, cLabel: 'B', cExec: '', cMarked: 'console.println(1); for (;;);'}); "
      "undefined");
  run(&viewer::interfaceChanged);
  const std::string lines = printed();
  // Two lines are expected: a single 1 and the message about one button. With a time limit for
  // each mark there would be more ones.
  EXPECT_TRUE(lines.starts_with("1|B") && std::ranges::count(lines, '|') == 1) << lines;
}

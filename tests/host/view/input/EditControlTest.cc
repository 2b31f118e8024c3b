// Editing a text on the page, as the plug-in and the person at the keyboard see it.
#include <algorithm>
#include <functional>
#include <vector>

#include "host/api/HavrTextServices.h"
#include "host/api/HavrView.h"
#include "host/core/Encodings.h"
#include "host/core/FixedNumbers.h"
#include "host/core/HostStart.h"
#include "host/text/EditSessions.h"
#include "host/view/input/EditControl.h"
#include "tests/support/PatientInputMethod.h"
#include "tests/support/TextDocument.h"
#include "tests/support/WindowDriver.h"
#include "tests/support/driver/InputDevices.h"

// Last: its macros have the names of other people's classes.
#include <gdk/gdkx.h>

namespace {

using viewer::toFixed;

// A text box that is drawn as a green area.
PdfText pageWithTextBox() {
  // Objects are numbered in the order they are added, so the text box is object 4 and its
  // appearance object 5. The 10 by 10 form is stretched over the 200 by 100 rectangle of the
  // annotation.
  PdfText text;
  text.add("<< /Type /Catalog /Pages 2 0 R >>");
  text.add("<< /Type /Pages /Kids [3 0 R] /Count 1 /MediaBox [0 0 400 400] >>");
  text.add("<< /Type /Page /Parent 2 0 R /Annots [4 0 R] >>");
  text.add("<< /Type /Annot /Subtype /FreeText /Rect [50 250 250 350] /Contents (one two) /AP << /N 5 0 R >> /F 4 >>");
  text.addStream("/Type /XObject /Subtype /Form /BBox [0 0 10 10]", "0 1 0 rg 0 0 10 10 re f");
  return text;
}

// Stands for the plug-in: writes down what it is told.
struct Caller {
  // A session that is still open points to this object as its callback data, so it must end first.
  ~Caller() { end(); }

  ATSEditSession session = nullptr;
  // Each callback adds one word and a space, so a comparison checks the order of calls as well as
  // their number.
  std::string calls;
  // Filled only when the session is finalized, so it stays empty if that never happens.
  std::string stored;
  // The answers that the key and validation callbacks give; a test changes them between key
  // presses.
  bool usesKey = false, isValid = true;

  bool isStoredUnderlined = false;

  // The cabinet that the session returns is owned here and freed once its runs are read.
  viewer::RichText runs() const {
    return viewer::runsOf(viewer::OwnedCabinet(HavrTextServices::sessionRuns(session)).get());
  }
  std::string text() const { return viewer::toUTF8(viewer::plainText(runs())); }
  void end() {
    // The member is cleared before the call, so if ending leads back here, or the destructor
    // follows, the session is not ended twice.
    if (session) HavrTextServices::endEditSession(std::exchange(session, nullptr));
  }
  std::string takeCalls() { return std::exchange(calls, ""); }
};
// The pointer is the one that edit() hands to openEditSession().
Caller& caller(void* data) { return *static_cast<Caller*>(data); }

// The lambdas capture nothing, as they must become plain function pointers; all they know comes
// through the data pointer.
constexpr HavrTextEditCallbacks kCallbacks = {
    .keyDown =
        [](const uint16_t*, uint32_t, int16_t, void* data) {
          caller(data).calls += "key ";
          return caller(data).usesKey;
        },
    .validateChange =
        [](HavrTextEditChangeRec*, void* data) {
          caller(data).calls += "validate ";
          return caller(data).isValid;
        },
    .postChange = [](const HavrTextEditChangeRec*, void* data) { caller(data).calls += "changed "; },
    .finalizeEditSession =
        [](void* data) {
          caller(data).calls += "end ";
          // The runs are read while the session is still open, as end() clears the handle that
          // runs() needs.
          caller(data).stored = caller(data).text();
          caller(data).isStoredUnderlined = std::ranges::any_of(
              caller(data).runs(), [](const viewer::RichRun& run) { return run.style.underline.value_or(false); });
          caller(data).end();
        },
    .selectionDidChange = [](int32_t, int32_t, HSText, void* data) { caller(data).calls += "selection "; },
    .controlRectDidChange =
        [](const HSFixedRect*, HSFixedRect*, void* data) {
          caller(data).calls += "box ";
          return false;
        },
};

class EditControlTest : public WindowDriver {
 protected:
  void SetUp() override {
    WindowDriver::SetUp();
    open(pageWithTextBox());
  }

  PDAnnot textBox() const { return PDModel::annotationAt(TestPage(model, 0), 0); }

  // The rectangle is that of the annotation, given as left, top, right, bottom. The annotation
  // gets the focus before the session opens, and what opening reports is thrown away, so a test
  // sees only the calls it causes itself.
  void edit(Caller& plugin, HSFixed wrapWidth = toFixed(200)) const {
    ATSInteractiveParamsRec parameters;
    parameters.rect = {toFixed(50), toFixed(350), toFixed(250), toFixed(250)};
    parameters.wrapWidth = wrapWidth;
    parameters.kind = kEditTextBox;
    parameters.attributes.size = toFixed(12);
    HavrView::setFocusAnnotation(view, textBox(), 0);
    plugin.session = HavrTextServices::openEditSession(textBox(), view, &parameters, &kCallbacks, &plugin);
    plugin.takeCalls();
  }
};

}  // namespace

// Each case starts from "one two" with the caret at its end, since the result goes to the Caller
// and not into the annotation. Two shift+Left select "wo", which x replaces: "one tx". Undo goes
// back by words: after "xy z" it takes only the z. After "xy" the first undo takes both letters,
// the second finds nothing, and one redo brings both back.
TEST_F(EditControlTest, keysDoWhatPeopleExpectOfThem) {
  const struct {
    std::vector<std::string> keys;  // what begins with "'" is typed
    const char* text;
  } cases[] = {
      {{"x", "Home", "shift+x"}, "Xone twox"},
      {{"'\u0645\U0001F600"}, "one two\u0645\U0001F600"},
      {{"shift+Left", "shift+Left", "x"}, "one tx"},
      {{"ctrl+Left", "BackSpace", "Return"}, "one\rtwo"},
      {{"ctrl+BackSpace", "ctrl+Home", "Delete"}, "ne "},
      {{"ctrl+a", "KP_Delete"}, ""},
      {{"ctrl+shift+Left", "ctrl+x", "Home", "ctrl+v"}, "twoone "},
      {{"'xy z", "ctrl+z"}, "one twoxy "},
      {{"'xy", "ctrl+z", "ctrl+z", "ctrl+shift+z"}, "one twoxy"},
  };
  for (const auto& one : cases) {
    Caller plugin;
    edit(plugin);
    for (const std::string& key : one.keys) key.starts_with("'") ? type(key.substr(1)) : press(key);
    // The pointer difference is the index of the case, to tell which one failed.
    EXPECT_EQ(plugin.text(), one.text) << &one - cases;
    press("Escape");
    EXPECT_EQ(plugin.stored, one.text);
  }
}

TEST_F(EditControlTest, aTextThatIsLongerThanItsPageMovesInItsBox) {
  setZoom(1);
  Caller plugin;
  edit(plugin);
  const viewer::PageView& pages = viewer::pageViewOf(view);
  // A copy from before the typing, so the comparison further down shows whether the window has
  // scrolled.
  const HVRect page = pages.pageRect(0);
  // Asks for the caret anew on each call. These are window coordinates, which grow downwards, so
  // top is the smaller number.
  const auto isCaretOnPage = [&] {
    const HVRect caret = viewer::EditControl::of(view)->caretRect();
    return caret.top >= page.top && caret.bottom <= page.bottom;
  };
  // Forty lines at size 12 need some 480 points and the page has 400, so the caret would leave it
  // if the text did not move.
  press("Return", 40);
  type("end");
  EXPECT_TRUE(isCaretOnPage());
  // Going back up must move the text the other way, as the lines above have left the box.
  press("Up", 35);
  EXPECT_TRUE(isCaretOnPage());
  press("ctrl+Home");
  EXPECT_TRUE(isCaretOnPage());
  EXPECT_EQ(pages.pageRect(0), page) << "the window does not scroll";
  press("Escape");
  EXPECT_EQ(plugin.stored, "one two" + std::string(40, '\r') + "end");
  EXPECT_TRUE(shows("The text is longer than its page. The comments list shows all of it."));
}

TEST_F(EditControlTest, thePluginIsAskedBeforeAChangeAndToldAfterwards) {
  Caller plugin;
  // With a wrap width of 0 the box follows the text, so a single letter already reports a new box.
  edit(plugin, 0);
  EXPECT_FALSE(HavrTextServices::isSessionChanged(plugin.session));
  press("x");
  EXPECT_EQ(plugin.takeCalls(), "key validate changed box selection ");
  press("Left");
  EXPECT_EQ(plugin.takeCalls(), "key selection ");
  // A refused change stops after the question: no change, box or selection is reported, and the y
  // does not get in.
  plugin.isValid = false;
  press("y");
  EXPECT_EQ(plugin.takeCalls(), "key validate ");
  // A key that the plug-in uses itself does not even reach validation.
  plugin.usesKey = true;
  press("z");
  EXPECT_EQ(plugin.takeCalls(), "key ");
  EXPECT_EQ(plugin.text(), "one twox");
  EXPECT_TRUE(HavrTextServices::isSessionChanged(plugin.session));

  plugin.usesKey = false;
  plugin.isValid = true;
  // The caret still stands before the x, because of the Left above, so the 26 breaks go between
  // "two" and "x".
  press("Return", 26);
  HSFixedRect box;
  HavrTextServices::sessionControlRect(plugin.session, &box);
  EXPECT_EQ(plugin.text(), "one two" + std::string(26, '\r') + "x");
  // The box began at 250 to 350. It grows down to the page's lower edge at 0, and what does not
  // fit there is added at the top.
  EXPECT_EQ(box.bottom, 0) << "it stays on the page, and gives way upwards";
  EXPECT_GT(box.top, toFixed(350));
}

// Six ways to end an edit must have the same result. The removal comes last, as it leaves no
// annotation for another round.
TEST_F(EditControlTest, everyEndStoresTheTextOnceAndShowsTheCommentAgain) {
  const struct {
    const char* name;
    std::function<void()> end;
  } cases[] = {
      {"escape", [&] { press("Escape"); }},
      {"key from the plug-in", [&] { HavrView::sendKeyDown(view, 0x1B, 0, 0); }},
      {"selection", [&] { HavrView::clearSelection(document, true); }},
      {"focus", [&] { HavrView::clearFocusAnnotation(view); }},
      {"another edit",
       [&] {
         // Opening this session ends the first one. The second ends in its destructor when the
         // lambda returns, so no session is active afterwards.
         Caller second;
         edit(second);
       }},
      {"removal", [&] { PDModel::removeAnnotation(TestPage(model, 0), 0); }},
  };
  // Taken before the loop, since the last case removes the annotation and the handle is still
  // compared after that.
  const PDAnnot edited = textBox();
  // This point is inside the box but away from the words, so it shows either the green appearance
  // or, while the edit hides that, the white page.
  EXPECT_EQ(colorAt(200, 260), kGreen);
  for (const auto& one : cases) {
    SCOPED_TRACE(one.name);
    Caller plugin;
    edit(plugin);
    EXPECT_TRUE(HavrTextServices::isBeingEdited(document, edited));
    EXPECT_EQ(colorAt(200, 260), kWhite);
    press("x");
    plugin.takeCalls();
    one.end();
    // Only Escape from the keyboard passes the plug-in's key callback first; the same key sent by
    // the plug-in does not come back to it.
    EXPECT_EQ(plugin.takeCalls(), one.name == std::string("escape") ? "key end " : "end ");
    EXPECT_EQ(plugin.stored, "one twox");
    EXPECT_EQ(HavrTextServices::activeEditSession(document), nullptr);
    EXPECT_FALSE(HavrView::annotationHasFocus(view, edited));
    EXPECT_EQ(colorAt(200, 260), one.name == std::string("removal") ? kWhite : kGreen);
  }
}

// It is freed while it is open; nothing is drawn from it any more.
TEST_F(EditControlTest, aPageOrDocumentThatGoesEndsTheEdit) {
  // Each round opens its own document, because the round before has destroyed its page.
  for (const bool wholeDocument : {false, true}) {
    open(pageWithTextBox());
    Caller plugin;
    edit(plugin);
    press("x");
    plugin.takeCalls();
    if (wholeDocument)
      HavrView::closeDocument(document, true);
    else
      PDModel::deletePages(model, 0, 0, nullptr, nullptr);
    EXPECT_EQ(plugin.calls, "end ");
    EXPECT_EQ(plugin.stored, "one twox");
    // Lets the window carry on after the edit is gone, so that a late use of it would come to
    // light here.
    settle();
  }
}

// An input method may still hold letters that were typed. They must count as text at once, and be
// stored without the underline that marks them as unfinished, whether a save or a lost selection
// ends the edit.
TEST_F(EditControlTest, whatAnInputMethodHasBegunIsKept) {
  for (const PatientInputMethod::HandsOver when : PatientInputMethod::kAll) {
    const PatientInputMethod method(when);
    for (const bool isSaved : {false, true}) {
      Caller plugin;
      edit(plugin);
      press("ctrl+a");
      press("Delete");
      type("xy");
      EXPECT_EQ(plugin.text(), "xy");
      // The cast gives both branches the type void, as savedFile() returns a value.
      isSaved ? void(savedFile()) : HavrView::clearSelection(document, true);
      EXPECT_EQ(plugin.stored, "xy");
      EXPECT_FALSE(plugin.isStoredUnderlined) << "as it was while it waited";
    }
  }
}

TEST_F(EditControlTest, aToolThatOneChoosesInAnotherWindowEndsNoText) {
  Caller plugin;
  edit(plugin);
  // Kept before the second document opens, as its window is the one to return to.
  GtkWidget* const own = documentWindow();
  open({{}});
  HavrView::setActiveTool(HavrView::toolOfType(viewer::atom("Square")), false);
  driver::focusWindow(GDK_WINDOW_XID(gtk_widget_get_window(own)));
  settle();
  type("x");
  EXPECT_EQ(plugin.text(), "one twox");
  // The active tool is shared by all windows, so it is put back for the tests that follow.
  HavrView::setActiveTool(HavrView::defaultTool(), false);
}

// Another program hands it over when it likes.
TEST_F(EditControlTest, anEditThatEndsWhileTheClipboardIsReadGetsNoText) {
  // Static, so that the clipboard callback can use it without a capture, which a C function
  // pointer does not allow.
  static HVDoc edited;
  edited = document;
  GtkTargetEntry target{const_cast<char*>("UTF8_STRING"), 0, 0};
  gtk_clipboard_set_with_data(
      gtk_clipboard_get(GDK_SELECTION_CLIPBOARD), &target, 1,
      [](GtkClipboard*, GtkSelectionData* data, guint, gpointer) {
        // Runs when the paste asks for the data: the edit ends first, and the text arrives when
        // there is nothing left to put it in.
        HavrView::clearSelection(edited, true);
        gtk_selection_data_set_text(data, "late", -1);
      },
      [](GtkClipboard*, gpointer) {}, nullptr);
  Caller plugin;
  edit(plugin);
  press("ctrl+v");
  EXPECT_EQ(plugin.stored, "one two");
}

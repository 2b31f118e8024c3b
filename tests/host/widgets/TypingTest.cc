/*
 * Sends keys while questions, menus and input methods get in the way, and checks who receives
 * them. A question that comes up by itself must not be answered by words meant for a text, while
 * one that the person has asked for must react at once. The tests start questions with run, so
 * that these stay open while typing goes on, and steer the waiting time through the global
 * viewer::gTimeToSee, which SetUp sets anew each time. Two kinds of input method are tried: one
 * that uses up keys before the windows get them, and one that holds text back.
 */
#include <gdk/gdkkeysyms.h>
#include <gtest/gtest.h>

#include "host/core/files/Files.h"
#include "host/view/notes/NoteWindow.h"
#include "host/view/page/PageArea.h"
#include "host/view/panels/Panels.h"
#include "host/view/window/AddressCommands.h"
#include "host/view/window/SomebodyTyping.h"
#include "host/widgets/Alerts.h"
#include "host/widgets/FileDialogs.h"
#include "host/widgets/Typing.h"
#include "tests/support/PatientInputMethod.h"
#include "tests/support/WindowDriver.h"
#include "tests/support/driver/InputDevices.h"
#include "tests/support/driver/OnScreen.h"

// Last: its macros have the names of other people's classes.
#include <gdk/gdkx.h>

namespace {

// Questions that come up by themselves while somebody types.
class TypingTest : public WindowDriver {
 protected:
  void SetUp() override {
    WindowDriver::SetUp();
    // A1 and A2 stand for the first and second entry, the note and its window, so the order
    // matters.
    open({{"/Subtype /Text /Rect [100 700 120 720] /F 28 /Popup A2 /Contents (old)",
           "/Subtype /Popup /Rect [250 600 430 720] /Parent A1 /Open true",
           "/Subtype /Square /Rect [100 300 200 400]"}});
    // A minute is longer than a test should take, so a slow machine cannot let the time run out
    // unnoticed. Tests about the time itself set their own.
    viewer::gTimeToSee = 60 * G_USEC_PER_SEC;
  }
  void clickIntoNote() {
    const GdkRectangle place =
        driver::areaOnScreen(viewer::PageArea::of(view)->notes().find(annotation(0, 0))->widget());
    // 30 pixels in from the lower right corner, which lies in the text of the note and not in its
    // title. The first comment has to be a note whose window exists.
    click({place.x + place.width - 30, place.y + place.height - 30});
  }
  // As a window manager does, whatever question is open.
  void giveKeyboardTo(GtkWidget* window) {
    driver::focusWindow(GDK_WINDOW_XID(gtk_widget_get_window(window)));
    settle();
  }
  std::string noteText() { return saved(0, "/Text").at(0).getKey("/Contents").getUTF8Value(); }
  void tell(const std::string& message) { viewer::showMessage({}, kAlertNote, message); }
};

// Gets each key before the windows, as an input method of the desktop does, and uses up the letters.
class ForeignInputMethod {
 public:
  // The function captures nothing, so that GTK can call it, and gets the address of letters as its
  // data instead.
  ForeignInputMethod()
      : snooper_(gtk_key_snooper_install(
            [](GtkWidget*, GdkEventKey* event, gpointer letters) -> gint {
              // A key release counts as no letter, so each one is collected once, and keys such as
              // Return and Escape go on to the windows.
              const gunichar letter = event->type == GDK_KEY_PRESS ? gdk_keyval_to_unicode(event->keyval) : 0;
              if (!g_unichar_isalpha(letter)) return FALSE;
              *static_cast<std::string*>(letters) += char(letter);
              // TRUE tells GTK that the key is used up, so no window sees it.
              return TRUE;
            },
            &letters)) {}
  ~ForeignInputMethod() { gtk_key_snooper_remove(snooper_); }
  // GTK holds the address of letters, so a copy would leave its keys with the original and remove
  // the same snooper twice.
  ForeignInputMethod(const ForeignInputMethod&) = delete;
  ForeignInputMethod& operator=(const ForeignInputMethod&) = delete;

  // Declared before snooper_, so that the text exists by the time GTK is given its address.
  std::string letters;

 private:
  const guint snooper_;
};

// The Return at the end would press the button if the question took it. Escape is no part of a
// text and closes the question at once.
TEST_F(TypingTest, wordsCloseNoQuestion) {
  clickIntoNote();
  run([&] { tell("First"); });
  type("so long\n");
  EXPECT_TRUE(shows("First"));
  press("Escape");
  EXPECT_FALSE(shows("First"));
}

TEST_F(TypingTest, whoLooksThroughAMenuIsBusy) {
  choose({"Edit"});
  const gint64 opened = g_get_monotonic_time();
  // Three seconds without a key are enough for ordinary typing to count as over. Only the open
  // menu can still make the person busy.
  ASSERT_TRUE(waitFor([&] { return g_get_monotonic_time() - opened > 3 * G_USEC_PER_SEC; }));
  EXPECT_TRUE(viewer::isSomebodyTyping(true));
  press("Escape");
  EXPECT_FALSE(viewer::isSomebodyTyping(true));
}

TEST_F(TypingTest, aKeyThatIsHeldDownAnswersNothing) {
  viewer::gTimeToSee = 2 * G_USEC_PER_SEC;
  clickIntoNote();
  run([&] { tell("First"); });
  // The second Return comes after the question has been up long enough to be answered. What then
  // rules it out is that the key has not been released since the first.
  const gint64 seen = g_get_monotonic_time() + viewer::gTimeToSee;
  const auto repeat = [&] {  // the driver's own keys do not
    GdkEvent* const event = gdk_event_new(GDK_KEY_PRESS);
    // Goes to whichever widget holds the grab, here the question. gdk_event_free gives up a
    // reference to the window, so the event needs one of its own.
    event->key.window = GDK_WINDOW(g_object_ref(gtk_widget_get_window(gtk_grab_get_current())));
    event->key.keyval = GDK_KEY_Return;
    event->key.hardware_keycode = 36;
    gtk_main_do_event(event);
    gdk_event_free(event);
  };
  repeat();
  ASSERT_TRUE(waitFor([&] { return g_get_monotonic_time() > seen; }));
  repeat();
  // A button pressed by key reports its click only after being drawn as pressed for a moment.
  // Checking earlier would miss a question that is about to close.
  const gint64 pressed = g_get_monotonic_time() + G_USEC_PER_SEC / 2;  // the button is drawn so for a while
  ASSERT_TRUE(waitFor([&] { return g_get_monotonic_time() > pressed; }));
  EXPECT_TRUE(shows("First"));
}

TEST_F(TypingTest, whatOneHasAskedForIsAnsweredByTheFirstKey) {
  // The file exists but is no document, so opening it brings up a message that the person has
  // caused.
  const std::string missing = path + ".txt";
  viewer::writeWholeFile(missing, "no document");
  // The default button, the focused button and its letter are the three ways to answer. The minute
  // set in SetUp must hold up none of them.
  for (const char* answer : {"Return", "space", "alt+o"}) {
    SCOPED_TRACE(answer);
    press("ctrl+o");
    type(missing);
    press("Return");
    ASSERT_TRUE(waitFor([&] { return shows("OK"); }));
    settle();
    press(answer);
    EXPECT_FALSE(shows("OK"));
    // After a failure this removes the message, so that the next answer is tried without it.
    if (shows("OK")) click("OK");
  }
}

TEST_F(TypingTest, whatOneTypesInAnotherWindowAnswersNoQuestion) {
  // With no waiting time, only the fact that the keys go to another window can keep them from
  // answering.
  viewer::gTimeToSee = 0;
  GtkWidget* const other = documentWindow();
  open({{}});
  const struct {
    const char* title;
    std::function<void()> ask;
  } questions[] = {{"Marqel Viewer",
                    [this] {
                      viewer::Alert alert{document, "", kAlertCaution, "Remove it?", "", {{1, "&OK"}, {2, "&Cancel"}}};
                      viewer::showAlert(alert);
                    }},
                   {"Save As", [this] { viewer::askFileToSave(document, path); }},
                   {"Open Address", &viewer::openAddressWithDialog}};
  for (const auto& [title, ask] : questions) {
    SCOPED_TRACE(title);
    run(ask);
    GtkWidget* const question = window(title);
    // Set only once the question is open, so that it applies to the keys typed into the other
    // window.
    viewer::gTimeToSee = 60 * G_USEC_PER_SEC;
    giveKeyboardTo(other);
    // Called once before typing, so that earlier bells are not in the count below.
    driver::countBells();
    type("yes please\n");
    press("Escape");
    EXPECT_TRUE(showsWindow(title));
    // Each refused key rings: "yes please" has 10 characters, and Return and Escape make 12.
    EXPECT_EQ(driver::countBells(), 12);
    // As soon as the time is over, a key in the blocked window brings the question to the front,
    // and Escape then closes it.
    viewer::gTimeToSee = 0;
    press("x");
    EXPECT_TRUE(waitFor([&] { return gtk_window_is_active(GTK_WINDOW(question)); })) << "nobody can tell why";
    press("Escape");
    EXPECT_FALSE(showsWindow(title));
  }
}

TEST_F(TypingTest, whoeverWritesWithAnInputMethodIsTyping) {
  ForeignInputMethod method;
  clickIntoNote();
  // The click into the note may itself count as activity, so the test waits until that has worn
  // off. What follows is due to the letter alone.
  ASSERT_TRUE(waitFor([] { return !viewer::isSomebodyTyping(); }));
  type("g");
  EXPECT_TRUE(viewer::isSomebodyTyping());
  GtkWidget* const other = documentWindow();
  open({{}});
  run([this] { viewer::askFileToSave(document, path); });
  giveKeyboardTo(other);
  type("rmf");
  // The three letters must be stopped before the input method gets them, so it still has just the
  // first one.
  EXPECT_EQ(method.letters, "g") << "it would write into the window behind the question";
  giveKeyboardTo(window("Save As"));
  press("Escape");
}

TEST_F(TypingTest, whatAnInputMethodHasBegunStaysWhereItWasTypedWhenOneClicksElsewhere) {
  // Each case tells how to start writing, where to click while the text is unfinished, and under
  // which key the text has to be saved.
  const struct {
    const char* what;
    std::function<void()> begin, clickElsewhere;
    const char* key;
  } cases[] = {
      {"a note", [this] { clickIntoNote(); }, [this] { click(at(400, 300)); }, "/Contents"},
      {"the comments list",
       [this] {
         choose({"Comments", "Show Comments List"});
         click("Expand All");
         click("Ann");
         press("F2");
       },
       [this] { click(at(400, 700)); }, "/Contents"},
      {"a field",
       [this] {
         click(at(110, 710));
         press("alt+Return");
         click("General");
         click(item("subj"));
       },
       [this] { click("Close"); }, "/Subj"},
  };
  // Every place is combined with every moment at which the input method may hand over its text.
  for (const PatientInputMethod::HandsOver when : PatientInputMethod::kAll)
    for (const auto& [what, begin, clickElsewhere, key] : cases) {
      SCOPED_TRACE(what);
      open({{"/Subtype /Text /Rect [100 700 120 720] /F 28 /T (Ann) /Popup A2",
             "/Subtype /Popup /Rect [250 600 430 720] /Parent A1 /Open true"}});
      // Has to exist before begin, so that the field gets its keys through it from the start.
      const PatientInputMethod method(when, 2);
      begin();
      // Selects the old text, so that the result is "abc" alone whatever the field held.
      press("ctrl+a");
      type("abc");
      clickElsewhere();
      EXPECT_EQ(saved(0, "/Text").at(0).getKey(key).getUTF8Value(), "abc");
      // The comments list would otherwise still be open in the next round, where its menu command
      // is chosen again.
      viewer::hidePanel(document);
    }
}

TEST_F(TypingTest, aQuestionThatAClickElsewhereBringsBackGetsNoneOfTheWords) {
  GtkWidget* const other = documentWindow();
  open({{}});
  // Measured before the dialog opens, and used later to click on the window that it blocks.
  const Spot besideDialog = at(10, 780);
  const std::string folder = viewer::temporaryFolder() + "/";
  run([&] { viewer::askFileToSave(document, folder + "new.pdf"); });
  GtkWidget* const field = focused();
  const std::string name = textOf(field);
  giveKeyboardTo(other);
  click(besideDialog);
  EXPECT_TRUE(gtk_window_is_active(GTK_WINDOW(window("Save As"))));
  // The person was looking at the other window, so the words and the Return are dropped: the
  // proposed name stays and nothing is saved.
  type("hello world\n");
  EXPECT_EQ(textOf(field), name);
  ASSERT_TRUE(showsWindow("Save As"));
  // A click into the field itself shows that the person means it, and from then on it takes keys.
  click(field);
  press("ctrl+a");
  type("b");
  EXPECT_EQ(textOf(field), "b");
}

TEST_F(TypingTest, whoTypesOnBeforeADialogIsThereMeansTheDialog) {
  for (const bool down : {true, false}) driver::setKeys("ctrl+shift+s", down);
  // Both letters are sent without waiting for the shortcut to take effect, so they arrive before
  // the dialog. They must be kept for it and replace the proposed name up to its extension.
  for (const char letter : {'a', 'b'}) driver::typeCharacter(char32_t(letter));
  settle();
  window("Save As");
  EXPECT_EQ(textOf(focused()), "ab.pdf");
}

}  // namespace

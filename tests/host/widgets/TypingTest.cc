#include <gdk/gdkkeysyms.h>
#include <gtest/gtest.h>

#include "host/core/files/Files.h"
#include "host/view/notes/NoteWindow.h"
#include "host/view/page/PageArea.h"
#include "host/widgets/Alerts.h"
#include "host/widgets/Typing.h"
#include "tests/support/WindowDriver.h"
#include "tests/support/driver/OnScreen.h"

namespace {

// Questions that come up by themselves while somebody types.
class TypingTest : public WindowDriver {
 protected:
  void SetUp() override {
    WindowDriver::SetUp();
    open({{"/Subtype /Text /Rect [100 700 120 720] /F 28 /Popup A2 /Contents (old)",
           "/Subtype /Popup /Rect [250 600 430 720] /Parent A1 /Open true",
           "/Subtype /Square /Rect [100 300 200 400]"}});
    viewer::gTimeToSee = 60 * G_USEC_PER_SEC;
  }
  void clickIntoNote() {
    const GdkRectangle place =
        driver::areaOnScreen(viewer::PageArea::of(view)->notes().find(annotation(0, 0))->widget());
    click({place.x + place.width - 30, place.y + place.height - 30});
  }
  std::string noteText() { return saved(0, "/Text").at(0).getKey("/Contents").getUTF8Value(); }
  void tell(const std::string& message) { viewer::showMessage({}, kAlertNote, message); }
};

TEST_F(TypingTest, wordsCloseNoQuestion) {
  clickIntoNote();
  run([&] { tell("First"); });
  type("so long\n");
  EXPECT_TRUE(shows("First"));
  press("Escape");
  EXPECT_FALSE(shows("First"));
}

TEST_F(TypingTest, aKeyThatIsHeldDownAnswersNothing) {
  viewer::gTimeToSee = 2 * G_USEC_PER_SEC;
  clickIntoNote();
  run([&] { tell("First"); });
  const gint64 seen = g_get_monotonic_time() + viewer::gTimeToSee;
  const auto repeat = [&] {  // the driver's own keys do not
    GdkEvent* const event = gdk_event_new(GDK_KEY_PRESS);
    event->key.window = GDK_WINDOW(g_object_ref(gtk_widget_get_window(gtk_grab_get_current())));
    event->key.keyval = GDK_KEY_Return;
    event->key.hardware_keycode = 36;
    gtk_main_do_event(event);
    gdk_event_free(event);
  };
  repeat();
  ASSERT_TRUE(waitFor([&] { return g_get_monotonic_time() > seen; }));
  repeat();
  const gint64 pressed = g_get_monotonic_time() + G_USEC_PER_SEC / 2;  // the button is drawn so for a while
  ASSERT_TRUE(waitFor([&] { return g_get_monotonic_time() > pressed; }));
  EXPECT_TRUE(shows("First"));
}

TEST_F(TypingTest, whatOneHasAskedForIsAnsweredByTheFirstKey) {
  const std::string missing = path + ".txt";
  viewer::writeWholeFile(missing, "no document");
  for (const char* answer : {"Return", "space", "alt+o"}) {
    SCOPED_TRACE(answer);
    press("ctrl+o");
    type(missing);
    press("Return");
    ASSERT_TRUE(waitFor([&] { return shows("OK"); }));
    settle();
    press(answer);
    EXPECT_FALSE(shows("OK"));
    if (shows("OK")) click("OK");
  }
}

}  // namespace

// The driver reaches the viewer in each of its loops.
#include "host/view/input/Input.h"
#include "host/view/page/PageView.h"
#include "host/widgets/Alerts.h"
#include "tests/support/WindowDriver.h"

namespace {

TEST_F(WindowDriver, goesThroughMenus) {
  open({{}});
  const double zoom = viewer::pageViewOf(view).zoom();
  choose({"View"});
  EXPECT_GT(std::ranges::count(menuItems(), "Zoom In"), 0);
  choose({"Zoom In"});
  EXPECT_GT(viewer::pageViewOf(view).zoom(), zoom);
  EXPECT_TRUE(menuItems().empty());
}

TEST_F(WindowDriver, answersAModalDialogAndGivesTheKeyboardBack) {
  open({{}, {}});
  int answer = -1;
  // showAlert() waits for an answer inside run(), which returns to the test with the dialog still
  // open; so answer is -1 until the click.
  run([&] {
    viewer::Alert alert;
    alert.message = "Really?";
    alert.buttons = {{1, "Yes"}, {2, "No"}};
    answer = viewer::showAlert(alert);
  });
  EXPECT_TRUE(shows("Really?"));
  EXPECT_EQ(answer, -1);
  click("No");
  // The number given with the button, not its place in the list.
  EXPECT_EQ(answer, 2);

  press("ctrl+f");
  type("Größe €2");
  EXPECT_EQ(textOf(focused()), "Größe €2");
}

TEST_F(WindowDriver, goesOnInsideADrag) {
  open({{"/Subtype /Square /Rect [100 600 200 700] /IC [1 0 0] /F 4"}});
  EXPECT_EQ(colorAt(150, 650), kRed);
  mouseDown(at(300, 650));
  int turns = 0;
  bool hasEnded = false;
  // Nothing but isMouseButtonHeld() is called in this loop, so that call has to let the mouse
  // events in, or the loop would not end.
  run([&] {
    while (viewer::isMouseButtonHeld()) ++turns;
    hasEnded = true;
  });
  dragTo(at(400, 650));
  EXPECT_FALSE(hasEnded);
  mouseUp();
  EXPECT_TRUE(hasEnded);
}

}  // namespace

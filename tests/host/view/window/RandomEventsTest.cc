// A hand without a plan at the window: tools, clicks, drags, menus, keys and Escape in any order, on good comments and
// on odd ones. For a longer search: MARQEL_RANDOM_SEED=7 MARQEL_RANDOM_EVENTS=5000 test_host_view
// --gtest_filter='Random*'
#include <cstdlib>
#include <random>
#include <set>

#include "host/core/Errors.h"
#include "host/pdf/documents/UndoHistory.h"
#include "host/view/menus/Toolbars.h"
#include "host/view/page/PageArea.h"
#include "tests/support/QueuedAnswers.h"
#include "tests/support/TextDocument.h"
#include "tests/support/WindowDriver.h"
#include "tests/support/driver/ViewerLoop.h"

namespace {

const std::vector<std::vector<std::string>> kPages = {
    {"/Subtype /Text /NM (note) /F 28 /Rect [100 700 120 720] /Contents (one)",
     "/Subtype /Text /NM (reply) /F 28 /Rect [100 700 120 720] /IRT A1",
     "/Subtype /Square /NM (square) /Rect [200 500 400 700] /IC [1 1 0] /C [1 0 0]",
     "/Subtype /Line /NM (line) /L [50 300 300 450] /Rect [45 295 305 455] /C [0 0 1]",
     "/Subtype /Polygon /NM (polygon) /Vertices [350 200 550 200 450 400] /Rect [345 195 555 405] /IC [0 1 0]",
     "/Subtype /FreeText /NM (box) /Rect [50 100 250 200] /DA (/Helv 12 Tf) /Contents (words)",
     "/Subtype /Circle /NM (without size) /Rect [500 600 500 600]",
     "/Subtype /Circle /NM (off the page) /Rect [-300 -300 -200 -200]",
     "/Subtype /Square /NM (huge) /Rect [-500000 20 500000 70] /IC [0 1 1]",
     "/Subtype /Odd /NM (unknown) /Rect [450 650 550 750]"},
    {"page /Rotate 90", "/Subtype /Stamp /NM (stamp) /Rect [100 100 300 200]",
     "/Subtype /Ink /NM (ink) /InkList [[100 400 200 500 300 400]] /Rect [95 395 305 505] /C [0 0 0]",
     "/Subtype /Square /NM (ring 1) /Rect [350 300 450 400] /IC [1 0 1] /RT /Group /IRT A14",
     "/Subtype /Square /NM (ring 2) /Rect [350 450 450 550] /IC [1 0 1] /RT /Group /IRT A13"}};

int numberFrom(const char* variable, int otherwise) {
  const char* const text = std::getenv(variable);
  return text ? std::atoi(text) : otherwise;
}

class RandomEventsTest : public WindowDriver {
 protected:
  ~RandomEventsTest() override { g_log_set_always_fatal(fatalBefore_); }

  int below(std::size_t limit) { return int(random_() % limit); }
  const char* oneOf(std::initializer_list<const char*> choices) { return choices.begin()[below(choices.size())]; }

  Spot anywhere() {
    int left = 0, top = 0;
    GdkWindow* const window = viewer::PageArea::of(view)->window();
    gdk_window_get_origin(window, &left, &top);
    return {left + 10 + below(gdk_window_get_width(window) - 20), top + 10 + below(gdk_window_get_height(window) - 20)};
  }

  // Mostly on a comment, and often at a corner, where its handle is.
  Spot somewhere() {
    const int page = below(kPages.size());
    const TestPage held(model, page);
    const int count = PDModel::countAnnotations(held);
    if (count == 0 || below(4) == 0 || driver::viewerIsInNestedLoop()) return anywhere();
    HSFixedRect rect;
    PDModel::annotationRect(annotation(page, below(count)), &rect);
    const auto between = [this](double from, double to, double limit) {
      return std::clamp((from + (to - from) * below(3) / 2) / kFixedOne, 0.0, limit);
    };
    return at(between(rect.left, rect.right, 612), between(rect.bottom, rect.top, 792), page);
  }

  void chooseTool() {
    const std::vector<HVToolButton> buttons = viewer::buttonsOf(HavrView::toolbarNamed("Commenting"));
    if (driver::viewerIsInNestedLoop()) return;
    if (below(3) == 0)
      run([name = oneOf({"Hand", "Hand", "Select"})] { viewer::pressToolButton(name); });
    else
      run([button = buttons.at(below(buttons.size()))] { viewer::pressButton(button); });
  }

  void dragAndPerhapsCancel() {
    mouseDown(somewhere());
    dragTo(anywhere());
    if (below(4) == 0) press(oneOf({"Escape", "Escape", "Delete", "ctrl+z"}));
    if (below(6) == 0) wheel(anywhere(), below(5) - 2);
    mouseUp();
  }

  void useContextMenu() {
    rightClick(somewhere());
    for (int depth = 0; depth < 3 && !menuItems().empty(); depth++) {
      press("Down", 1 + below(menuItems().size()));
      press(below(5) ? "Return" : "Escape");
    }
  }

  void doAnything() {
    const int choice = below(100);
    if (choice < 15) return chooseTool();
    if (choice < 35) return click(somewhere(), oneOf({"", "", "", "shift"}));
    if (choice < 40) return doubleClick(somewhere());
    if (choice < 65) return dragAndPerhapsCancel();
    if (choice < 75) return useContextMenu();
    if (choice < 80) return moveTo(somewhere());
    if (choice < 83) return wheel(anywhere(), below(2) ? 1 : -1, "ctrl");
    press(oneOf({"Escape", "Escape", "Delete", "Tab", "Return", "Left", "shift+Up", "x", "ctrl+z", "ctrl+shift+z",
                 "ctrl+c", "ctrl+v"}));
  }

  void closeMenusAndDialogs() {
    for (int tries = 0; tries < 5 && gtk_grab_get_current(); tries++) press("Escape");
  }

  // "0 /Square square" for each, without pop-ups: those are made when they are first needed.
  std::multiset<std::string> savedComments() {
    std::multiset<std::string> comments;
    for (int page = 0; page < int(kPages.size()); page++)
      for (QPDFObjectHandle one : saved(page))
        if (!one.getKey("/Subtype").isNameAndEquals("/Popup"))
          comments.insert(std::to_string(page) + " " + one.getKey("/Subtype").unparse() + " " +
                          one.getKey("/NM").unparse());
    return comments;
  }

  GLogLevelFlags fatalBefore_ = g_log_set_always_fatal(G_LOG_LEVEL_CRITICAL);  // GTK tells so when it is misused
  std::mt19937 random_{unsigned(numberFrom("MARQEL_RANDOM_SEED", 1))};
};

TEST_F(RandomEventsTest, nothingFailsAndAllCanBeUndone) {
  open(kPages);
  setZoom(0.5);
  const std::multiset<std::string> atFirst = savedComments();
  const int events = numberFrom("MARQEL_RANDOM_EVENTS", 150);
  viewer::UndoHistory& history = viewer::UndoHistory::of(document);
  bool hasChangedAnything = false;
  for (int event = 0; event < events; event++) {
    doAnything();
    for (const std::string& alert : viewer::takeAlertLog())  // tips may come, errors may not
      ASSERT_NE(alert, viewer::textOfError(viewer::lastErrorCode())) << "after event " << event;
    closeMenusAndDialogs();
    hasChangedAnything |= history.canUndo();
  }
  press("Escape", 3);
  ASSERT_FALSE(driver::viewerIsInNestedLoop());
  takePicture("random events");
  EXPECT_FALSE(savedFile().anyWarnings());

  EXPECT_TRUE(hasChangedAnything);
  while (history.canUndo()) history.undo();
  EXPECT_EQ(savedComments(), atFirst);
}

}  // namespace

/*
 * Checks that a document reported as a dynamic form takes no new comments, whether its alert still
 * shows or not. A replacement host table answers documentIsDynamicForm from isDynamic, while the
 * test works the menu and the mouse and looks at the alert log and the document.
 */
#include "host/api/Core.h"
#include "host/api/XFA.h"
#include "tests/support/QueuedAnswers.h"
#include "tests/support/WindowDriver.h"

namespace {

using DynamicDocAnnotTest = WindowDriver;

TEST_F(DynamicDocAnnotTest, aDynamicFormRefusesCommentsAlsoAfterItsAlertIsTurnedOff) {
  open({{}});
  // Static, because the lambda that reads it is a template argument and cannot capture.
  static bool isDynamic;
  HostTable forms("XFA", 2, nullptr);
  forms.provide<XFA::documentIsDynamicForm, [](PDDoc) { return isDynamic; }>();
  const auto tryToComment = [&] {
    choose({"Comments", "Add Sticky Note"});
    return viewer::takeAlertLog().size();
  };
  viewer::takeAlertLog();
  gXFAHFT = &forms;
  isDynamic = true;
  viewer::answerNextAlert(1);
  EXPECT_EQ(tryToComment(), 1u);
  // This answer also turns the alert off. It is still logged once here, and the next attempt logs
  // none.
  viewer::answerNextAlert(1, true);
  EXPECT_EQ(tryToComment(), 1u);
  EXPECT_EQ(tryToComment(), 0u);
  HavrView::setActiveTool(HavrView::toolOfType(Core::atomFromText("Square")), true);
  drag(at(100, 700), at(200, 600));
  EXPECT_FALSE(isModified());

  // The same drag now makes a square, which shows that the earlier one was refused because of the
  // form and not because of its coordinates.
  isDynamic = false;
  drag(at(100, 700), at(200, 600));
  EXPECT_EQ(saved(0, "/Square").size(), 1u);
  // The table is a local object, so the global pointer must be cleared before it is gone.
  gXFAHFT = nullptr;
}

}  // namespace

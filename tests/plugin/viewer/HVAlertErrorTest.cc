#include "plugin/viewer/HVAlertError.h"
#include "tests/support/QueuedAnswers.h"
#include "tests/support/WithPlugin.h"

TEST_F(WithPlugin, errorsAreToldUnlessTheyAreSilent) {
  // Taking the log empties it, which drops alerts of earlier tests here and lets the last check
  // see only the second error.
  viewer::takeAlertLog();
  viewer::answerNextAlert(1);
  HVAlertError({}, kErrorNoMemory);
  EXPECT_EQ(viewer::takeAlertLog().size(), 1u);
  HVAlertError({}, 0x30000001);
  EXPECT_TRUE(viewer::takeAlertLog().empty());
}

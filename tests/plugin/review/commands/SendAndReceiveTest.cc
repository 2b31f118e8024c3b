#include "plugin/review/commands/CollabMenus.h"
#include "tests/support/BrowserReviewDriver.h"

namespace {

using SendAndReceiveTest = BrowserReviewDriver;
constexpr const char* kButton = "Send and Receive Comments (O)";

TEST_F(SendAndReceiveTest, aRefusedUploadCanStillSilenceTheWarning) {
  openOnline();
  click(kButton);  // nothing to send, nothing to ask
  EXPECT_TRUE(viewer::takeAlertLog().empty());
  EXPECT_TRUE(shows("No new comments were added."));

  addOwnComment("mine")->setParam(subject_K, "changed", kUserEdit);
  settle();
  takePicture("browser-review");
  viewer::answerNextAlert(2, true);
  click(kButton);
  EXPECT_EQ(viewer::takeAlertLog().size(), 1u);
  EXPECT_TRUE(gCHVCollabMgr->isDirty(document));

  const HVToolButton button = HavrView::toolbarButtonNamed(HavrView::toolbarNamed("Commenting"),
                                                           Core::atomFromText("Marqel:Tool:SynchronizeComments"));
  const HVIconBundle atRest = HavrView::buttonIcon(button);
  AnimateSyncButtonIcon(true);
  EXPECT_TRUE(waitFor([&] { return HavrView::buttonIcon(button) != atRest; }));
  click(kButton);
  EXPECT_TRUE(waitFor([&] { return !gCHVCollabMgr->isDirty(document); }));
  EXPECT_TRUE(viewer::takeAlertLog().empty());
  EXPECT_TRUE(shows("Your comments were sent. No new comments were added."));
  EXPECT_EQ(HavrView::buttonIcon(button), atRest);
}

}  // namespace

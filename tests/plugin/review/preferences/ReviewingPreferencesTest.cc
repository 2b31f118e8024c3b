#include <filesystem>

#include "host/api/viewer/HowTo.h"
#include "plugin/collab/CHVCollabMgr.h"
#include "plugin/collab/records/ReviewServers.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/sync/CResourceManager.h"
#include "tests/support/QueuedAnswers.h"
#include "tests/support/WindowDriver.h"

namespace {

using viewer::answerNextAlert;
using viewer::takeAlertLog;

class ReviewingPreferencesTest : public WindowDriver {
 protected:
  void SetUp() override {
    WindowDriver::SetUp();
    open({{}});
  }

  void showPage() {
    press("ctrl+comma");
    click("Reviewing");
  }
  void chooseType(const char* name) {
    click(item("type"));
    choose({name});
  }
  static int32_t minutes(const char* key) { return HavrView::integerPreference("Tracker", key, -1); }
  static std::string defaultStore() {
    const HSAtom type = gCHVCollabMgr->getDefaultAnnotStore();
    return Core::atomText(type) + (" " + gCHVCollabMgr->getAnnotStore(type)->utf8());
  }
};

TEST_F(ReviewingPreferencesTest, slidersTellWhereTheyAreAndOnlyMovedOnesAreWritten) {
  HavrViewUserInterface::setIntegerPreference("Tracker", "SharedReviewCommentCheck", 7);
  showPage();
  takePicture("reviewing-preferences");
  EXPECT_EQ(textOf(item("olbl")), "Every 5 minutes when the document is open");
  EXPECT_EQ(textOf(item("blbl")), "Every 2 hours in the background");
  press("alt+e");
  press("End");
  press("Left");
  EXPECT_EQ(textOf(item("blbl")), "Every week in the background");
  press("alt+w");
  press("Home");
  EXPECT_EQ(textOf(item("alwl")), "Never");
  press("Right", 2);
  EXPECT_EQ(textOf(item("alwl")), "Over a rolling window of 60 minutes");
  EXPECT_EQ(minutes("DefaultFeedTTL"), -1);
  click("OK");
  EXPECT_EQ(minutes("SharedReviewCommentCheck"), 7);
  EXPECT_EQ(minutes("DefaultFeedTTL"), 10080);
  EXPECT_EQ(CResourceManager::sm_instance->getAlertWindow(), 3600);
}

TEST_F(ReviewingPreferencesTest, aWebDAVAddressIsCheckedAndStoredAsAFolderWithoutLogIn) {
  showPage();
  chooseType("WebDAV");
  for (const char* address : {"", "server/dav", "ftp://server/", "https:///dav"}) {
    click(item("sset"));
    press("ctrl+a");
    press("BackSpace");
    type(address);
    answerNextAlert(1);
    click("OK");
    ASSERT_TRUE(showsWindow("Preferences")) << address;
    EXPECT_EQ(takeAlertLog().size(), 1u);
  }
  click(item("sset"));
  press("ctrl+a");
  type(" https://ann:s3cret@server/my reviews ");
  click("OK");
  EXPECT_EQ(defaultStore(), "DAVFDF https://server/my%20reviews/");
}

TEST_F(ReviewingPreferencesTest, aFolderIsChosenAndChangesFromElsewhereShowAtOnce) {
  const std::string folder = std::string(getenv("HOME")) + "/comments";
  std::filesystem::create_directory(folder);
  showPage();
  EXPECT_FALSE(gtk_widget_is_sensitive(item("brws")));
  chooseType("Network Folder");
  viewer::answerNextFileDialog({folder});
  click("Browse...");
  click("OK");
  EXPECT_TRUE(takeAlertLog().empty());
  EXPECT_EQ(defaultStore(), "FSFDF " + folder + "/");

  showPage();
  takePicture("reviewing-preferences-folder");
  answerNextAlert(1);
  gCHVCollabMgr->setAnnotStoreSettings(Core::atomFromText("FSFDF"), "/not/there/");
  EXPECT_EQ(takeAlertLog(),
            std::vector<std::string>{"The location of your online comments folder is currently unreachable"});
  gCHVCollabMgr->setAnnotStoreSettings(Core::atomFromText("DAVFDF"), "https://server/");
  gCHVCollabMgr->setDefaultAnnotStore(Core::atomFromText("DAVFDF"));
  EXPECT_EQ(textOf(item("sset")), "https://server/");
}

TEST_F(ReviewingPreferencesTest, serversAreRemovedAfterAQuestionAndHelpShowsAgain) {
  ChangeReviewServers([](CAgg::Vector& servers) {
    servers = {CAgg::Map{{"UI", "Team"}, {"URL", "https://a/"}}, CAgg::Map{{"UI", "Home"}, {"URL", "file:///b/"}}};
  });
  HavrViewUserInterface::setBooleanPreference("HowToAutoShow", "Review05.html", false);
  showPage();
  constexpr int kYes = 1, kNo = 2;
  for (const auto& [answer, left] : {std::pair(kNo, 2u), {kYes, 1u}, {kYes, 0u}}) {
    answerNextAlert(answer);
    click("Remove Location");
    EXPECT_EQ(ReadReviewServers().size(), left);
  }
  EXPECT_EQ(takeAlertLog().back(), "Are you sure you want to remove the Shared Review Server \"Home\"?");
  EXPECT_FALSE(gtk_widget_is_sensitive(item("rmvs")));

  click("Reset Automatic How To Pages");
  HavrViewUserInterface::showHowToPage(document, ParticipateInEmailReview_K);
  EXPECT_TRUE(HavrViewUserInterface::howToPanelIsShown(document));
}

}  // namespace

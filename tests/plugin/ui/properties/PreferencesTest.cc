/*
 * Works the preferences window by keyboard and mouse and checks what reaches the stored
 * preferences and the user's files. Cancelling, or OK without a change, must leave the files as
 * they were; OK after changes must store them and affect new comments. A page of the test's own
 * shows how one invalid page holds up the saving of the others.
 */
#include <filesystem>
#include <fstream>

#include "plugin/model/CHVPrefMgr.h"
#include "plugin/ui/framework/dialogs/CHavrTDMPrefsPanel.h"
#include "tests/support/QueuedAnswers.h"
#include "tests/support/WindowDriver.h"

namespace {

class PreferencesTest : public WindowDriver {
 protected:
  void SetUp() override {
    WindowDriver::SetUp();
    open({{}});
  }

  // All that a new start of the viewer would read.
  static std::map<std::string, std::string> filesOfUser() {
    std::map<std::string, std::string> files;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(getenv("HOME")))
      if (entry.is_regular_file() && entry.path().string().find("marqel-viewer") != std::string::npos)
        files[entry.path()] = (std::ostringstream() << std::ifstream(entry.path()).rdbuf()).str();
    return files;
  }

  // Changes an opacity, a tick box and the name, and leaves the window open: the caller decides
  // with Escape or Return.
  void changeThreeThings() {
    press("ctrl+comma");
    press("alt+o");
    type("60");
    press("alt+a");
    takePicture("preferences");
    click("Identity");
    press("alt+n");
    type("Ada");
    takePicture("preferences-identity");
  }
};

TEST_F(PreferencesTest, cancelAndAnIdleOKChangeNothing) {
  // Neither 0.333 as a percentage nor 10.5 is a whole number, so a page that wrote back a rounded
  // field would alter the files.
  gCHVPrefMgr->setPref(133, 0.333);
  HavrViewUserInterface::setPopupFont(CHSText("Times").get(), 10.5);
  HavrViewUserInterface::setBooleanPreference("HVGeneral", "ScaleToFitPopups", true);
  const auto before = filesOfUser();
  changeThreeThings();
  press("Escape");
  EXPECT_EQ(filesOfUser(), before);

  press("ctrl+comma");
  click("Identity");
  click("OK");
  EXPECT_FALSE(showsWindow("Preferences"));
  EXPECT_EQ(filesOfUser(), before);
}

TEST_F(PreferencesTest, okKeepsTheChangesAndANewCommentBearsTheName) {
  changeThreeThings();
  press("Return");
  EXPECT_NEAR(CHVPrefMgr::getPref(133).todouble(), 0.6, 1e-4);
  EXPECT_FALSE(CHVPrefMgr().getPref("alwaysUseIdent").toHSBool());

  ASSERT_TRUE(viewer::pressToolButton("Marqel:Tool:Square"));
  drag(at(100, 700), at(200, 650));
  ASSERT_EQ(saved(0, "/Square").size(), 1u);
  EXPECT_EQ(saved(0, "/Square")[0].getKey("/T").getUTF8Value(), "Ada");

  press("ctrl+comma");
  EXPECT_TRUE(shows("60%"));
}

// A page that is invalid until told otherwise and counts its saves. Only the one named Broken
// loads its layout, which does not exist.
class Page : public CHavrTDMPrefsPanel {
 public:
  Page(const char* name, const char* layout) : CHavrTDMPrefsPanel(name, layout, Core::atomFromText(name)) {}
  void Load(UITItem parent, HVRect* bounds) override {
    if (GetName() == "Broken") CHavrTDMPrefsPanel::Load(parent, bounds);
  }
  void InitSelf() override {}
  bool Validate() override { return isValid; }
  void Save() override { ++saves; }
  void DestroySelf() override {}

  bool isValid = false;
  int saves = 0;
};

TEST_F(PreferencesTest, anInvalidPageHoldsAllBackAndABrokenOneSaysSo) {
  Page strict("Strict", ""), broken("Broken", "Missing");
  run([] { HavrViewUserInterface::openPreferences(Core::atomFromText("Strict")); });
  click("Broken");
  EXPECT_TRUE(shows("This page cannot be shown: there is no layout Missing"));
  click("Commenting");
  press("alt+h");
  click("OK");
  EXPECT_TRUE(showsWindow("Preferences"));
  // The window has left the Commenting page.
  EXPECT_FALSE(shows("Viewing Comments"));
  EXPECT_TRUE(HavrView::booleanPreference("HVGeneral", "HidePopupIfShowSummary", true));
  strict.isValid = true;
  click("OK");
  EXPECT_FALSE(HavrView::booleanPreference("HVGeneral", "HidePopupIfShowSummary", true));
  EXPECT_EQ(strict.saves, 1);
  // The broken page's isValid is still false, yet it neither stopped the OK nor was saved.
  EXPECT_EQ(broken.saves, 0);
}

}  // namespace

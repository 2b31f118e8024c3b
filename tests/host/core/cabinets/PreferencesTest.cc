/*
 * Checks that preferences reach their file at once, are merged with those of another viewer, and
 * fall back sensibly. Values are set through the host's interface, while a StoredCabinet opened on
 * the same file plays the next run or a second viewer. The files lie under HOME, so tests that use
 * one section share its file.
 */
#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <string>

#include "host/api/HSExtra.h"
#include "host/api/HavrView.h"
#include "host/api/HavrViewUserInterface.h"
#include "host/core/cabinets/StoredCabinets.h"
#include "host/core/files/Files.h"

namespace {

std::string home() { return std::getenv("HOME"); }  // of this test program alone

std::string fileOf(const char* section) { return home() + "/.config/marqel-viewer/preferences/" + section; }

TEST(Preferences, areOnDiskAsSoonAsTheyAreSet) {
  HavrViewUserInterface::setBooleanPreference("Marqel", "ClosedCaret", false);
  HavrViewUserInterface::setTextPreference("Marqel", "Author", viewer::newText("Ann"));
  // The defaults given here differ from what was stored, so a lost entry cannot pass for the right
  // one.
  EXPECT_FALSE(HavrView::booleanPreference("Marqel", "ClosedCaret", true));
  EXPECT_EQ(HavrView::integerPreference("Marqel", "ClosedCaret", 5), 5) << "of another kind";

  viewer::StoredCabinet nextRun(fileOf("Marqel"));
  EXPECT_FALSE(nextRun.contents().valueOr("ClosedCaret", true));
  EXPECT_EQ(viewer::utf8Of(nextRun.contents().text("Author")), "Ann");
}

TEST(Preferences, ofTwoViewersDoNotWriteOverEachOther) {
  HavrViewUserInterface::setIntegerPreference("Tracker", "DefaultFeedTTL", 60);
  // This one has seen 60 and not the later 90. Its own write may add only PanelSplitter, and the
  // write of 90 in turn must keep the 300 that it was not told of.
  viewer::StoredCabinet other(fileOf("Tracker"));
  other.contents().put("PanelSplitter", 300);
  other.write();
  HavrViewUserInterface::setIntegerPreference("Tracker", "DefaultFeedTTL", 90);
  other.refresh();
  EXPECT_EQ(other.contents().valueOr("PanelSplitter", 0), 300);
  EXPECT_EQ(other.contents().valueOr("DefaultFeedTTL", 0), 90);
}

TEST(Preferences, fromBeforeThisRunSurviveAPowerCut) {
  const std::string path = home() + "/section";
  // The first run leaves 12. The second writes 20, 21 and 22, but what it keeps beside the file is
  // the state it began with.
  for (int run = 1; run <= 2; ++run) {
    viewer::StoredCabinet stored(path);
    for (int change = 0; change < 3; ++change) {
      stored.contents().put("run", run * 10 + change);
      stored.write();
    }
  }
  // Only the first 20 bytes remain, so the file can no longer be read and 12 comes back, not 22.
  // The next write makes the file whole again and keeps the damaged one under its own name.
  std::filesystem::resize_file(path, 20);
  viewer::StoredCabinet stored(path);
  EXPECT_EQ(stored.contents().valueOr("run", 0), 12);
  stored.write();
  EXPECT_EQ(viewer::StoredCabinet(path).contents().valueOr("run", 0), 12);
  EXPECT_TRUE(std::filesystem::exists(path + ".damaged"));
}

TEST(Preferences, haveTheViewersDefaultsBeforeTheCallers) {
  // The caller's default is false, so true can only come from the viewer's own default, which is
  // not counted as stored.
  EXPECT_TRUE(HavrView::booleanPreference("CommonFontPrefs", "UseNonEmbeddable", false));
  EXPECT_FALSE(HavrView::preferenceIsStored("CommonFontPrefs", "UseNonEmbeddable"));
}

TEST(Preferences, withNumbersKeepTheirType) {
  // The value has one member for each type and the number decides which one counts, so each is
  // read back through the member it was set by.
  const PDColorValue red{kColorRGB, {kFixedOne, 0, 0, 0}};
  HavrView::setPreferenceByNumber(kPopupOpacity, {.fixed = kFixedOne / 2});
  HavrView::setPreferenceByNumber(kOpenPopupsOnRollover, {.boolean = true});
  HavrView::setPreferenceByNumber(19, {.color = &red});
  HavrView::setPreferenceByNumber(20, {.string = "Helvetica"});
  EXPECT_EQ(HavrView::preferenceByNumber(kPopupOpacity).fixed, kFixedOne / 2);
  EXPECT_TRUE(HavrView::preferenceByNumber(kOpenPopupsOnRollover).boolean);
  EXPECT_EQ(HavrView::preferenceByNumber(19).color->value[0], kFixedOne);
  EXPECT_STREQ(HavrView::preferenceByNumber(20).string, "Helvetica");
}

TEST(Identity, aNameMayBeEnteredInPartsAndFallsBackToTheLogInName) {
  setenv("USER", "ann", 1);
  // Sets one field, then reads the full name and the user name. Fields stay set between calls, so
  // the order of the checks matters: the first name joins the last name already there, and a full
  // name replaces both parts. The Japanese name keeps the last name in front.
  const auto after = [](HVIdentityField field, const char16_t* entered) {
    HSTextRec text(entered), name, user;
    HavrView::setIdentityText(field, &text);
    HavrView::identityText(kName, &name);
    HavrView::userName(&user);
    return viewer::utf8Of(&name) + "|" + viewer::utf8Of(&user);
  };
  EXPECT_EQ(after(kName, u""), "|ann");
  EXPECT_EQ(after(kLastName, u"山田"), "山田|山田");
  EXPECT_EQ(after(kFirstName, u"花子"), "山田 花子|山田 花子");
  EXPECT_EQ(after(kName, u"Ann Lee"), "Ann Lee|Ann Lee");
}

}  // namespace

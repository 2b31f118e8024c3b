// Dates, texts and places.
#include "plugin/platform/unix/Clock.h"
#include "plugin/platform/unix/CommandLine.h"
#include "plugin/platform/unix/LocalizedStrings.h"
#include "plugin/platform/unix/PluginLocation.h"
#include "resources/strings/stamps.h"
#include "tests/support/WithPlugin.h"

TEST(Clock, dates) {
  // Noon to noon over the end of a month is 86400 seconds; the 500 in the seventh field changes
  // neither result.
  const HSTimeRec january{2008, 1, 31, 12, 0, 0, 0, 0, 0}, february{2008, 2, 1, 12, 0, 0, 500, 0, 5};
  EXPECT_EQ(mdDiffTime(february, january), 86400);
  EXPECT_EQ(mdDiffTime(january, february), -86400);
}

TEST(CommandLine, signsWithAMeaning) {
  for (const char* safe : {"", "/home/me/My File-1_2,3.pdf", "\xC3\xA9t\xC3\xA9"})
    EXPECT_TRUE(mdIsCommandLineSafe(safe));
  // The last one is broken UTF-8: \xC3 announces a second byte, which "(" cannot be.
  for (const char* unsafe : {"a;b", "it's", "a\"b", "$(x)", "a\nb", "a\\b", "\xC3("})
    EXPECT_FALSE(mdIsCommandLineSafe(unsafe)) << unsafe;
}

TEST_F(WithPlugin, aButtonShowsNoSignBeforeItsKey) {
  // In the stored text the & marks the letter that serves as key; a button gets the text without
  // it.
  EXPECT_EQ(mdGetString(IDS_STAMP_SELECT), "&Select");
  EXPECT_EQ(mdGetButtonString(IDS_STAMP_SELECT), "Select");
}

TEST_F(WithPlugin, itsFileIsFound) {
  EXPECT_TRUE(miCreatePathNameOfPluginBinary().isExistingFile());
  EXPECT_EQ(miCreatePathNameOfPluginBinary().getParent().platformPath(), mdGetAppDir());
}

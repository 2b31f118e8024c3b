/*
 * Tries shortcuts under several keyboard layouts. The layout belongs to the whole display, so the
 * fixture writes it to a temporary file before each test and loads it again afterwards.
 */
#include <cstdlib>
#include <filesystem>

#include "host/core/files/Files.h"
#include "host/view/page/ShownDocuments.h"
#include "tests/support/WindowDriver.h"

namespace {

// Afterwards the keyboard is as it was.
class KeysTest : public WindowDriver {
 protected:
  void SetUp() override {
    WindowDriver::SetUp();
    runProgram("xkbcomp -w0 $DISPLAY " + keyboard_);
  }
  void TearDown() override {
    // Comes before the base class is taken down, while the display is still there to be restored.
    runProgram("xkbcomp -w0 " + keyboard_ + " $DISPLAY");
    std::filesystem::remove(keyboard_);
    WindowDriver::TearDown();
  }
  static void runProgram(const std::string& line) {
    // A failed command ends only this helper, but the failure is recorded for the test.
    ASSERT_EQ(std::system((line + " 2>/dev/null").c_str()), 0) << line;
  }

 private:
  const std::string keyboard_ = viewer::temporaryPlatformPath("xkb");
};

}  // namespace

// The Hebrew keyboard has an apostrophe on the key that is W on a Latin one.
TEST_F(KeysTest, shortcutsWorkOnKeyboardsForOtherScripts) {
  // The first layout of a pair is active, so the keys give letters of another script and the Latin
  // ones must be found through the second. "us" alone is the comparison.
  for (const char* layouts : {"ru,us", "gr,us", "il,us", "us"}) {
    SCOPED_TRACE(layouts);
    // The previous round has closed its document with ctrl+w.
    open({{}});
    runProgram(std::string("setxkbmap ") + layouts);
    settle();
    press("ctrl+f");
    EXPECT_TRUE(shows("Find:"));
    press("Escape");
    press("s");
    EXPECT_TRUE(waitFor([&] { return shows("Sticky Note Tool Properties"); })) << "a letter alone chooses a tool";
    press("Escape");
    press("ctrl+w");
    EXPECT_TRUE(viewer::shownDocuments().empty());
  }
}

/*
 * Follows a local cabinet through acquire, release, discard and idle work, and checks what each
 * step leaves in its file. The fixture acquires the cabinet utilities before each test, then
 * releases them and deletes the folder, so no test finds the file of the one before.
 */
#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

#include "host/core/IdleCalls.h"
#include "plugin/core/files/CHSPathName.h"
#include "plugin/core/values/HSCabLocal.h"

namespace {

class HSCabLocal : public testing::Test {
 protected:
  HSCabLocal() { HSCabUtilsAcquire(); }
  ~HSCabLocal() override {
    HSCabUtilsRelease();
    std::filesystem::remove_all(std::filesystem::path(file()).parent_path());
  }

  static std::string file() {
    CHSPathName path;
    path.initSpecialFolder(CHSPathName::kUser, CHSPathName::kCabinets, true);
    return path.platformPath() + "/Test_002eCab/Two_0020words";
  }
  static HSCabinet acquire() { return HSCabAcquireLocal("Test.Cab", "Two words"); }
  // Looks at the stored state through a temporary cabinet, where -1 stands for a missing n.
  static int32_t stored() {
    return HSExtra::integerEntry(HSCabAcquireLocalTemp("Test.Cab", "Two words").get(), "n", -1);
  }
};

}  // namespace

TEST_F(HSCabLocal, LastsOverRuns) {
  const HSCabinet cabinet = acquire();
  EXPECT_EQ(acquire(), cabinet);
  HSExtra::putInteger(cabinet, "n", 1);
  HSCabReleaseLocal(cabinet);
  EXPECT_EQ(stored(), -1);  // somebody still has it
  HSCabReleaseLocal(cabinet);
  EXPECT_EQ(stored(), 1);

  EXPECT_EQ(acquire(), cabinet);  // it waited for the idle time
  HSExtra::putInteger(cabinet, "n", 2);
  HSCabDiscardLocal(cabinet);
  viewer::runIdleWork();
  // Discarding drops the 2, so the 1 written by the earlier release remains.
  EXPECT_EQ(stored(), 1);

  const HSCabinet again = acquire();
  EXPECT_EQ(HSExtra::integerEntry(again, "n", 0), 1);
  HSExtra::makeCabinetEmpty(again);
  HSCabReleaseLocal(again);
  EXPECT_EQ(stored(), -1);
}

TEST_F(HSCabLocal, IsWrittenAtTheEndEvenIfStillInUse) {
  HSExtra::putInteger(acquire(), "n", 3);
  // Ending the utilities has to write the cabinet acquired above, which nobody released. Acquiring
  // them again balances the release in the destructor.
  HSCabUtilsRelease();
  HSCabUtilsAcquire();
  EXPECT_EQ(stored(), 3);
  viewer::runIdleWork();  // nothing is left that waits for it
}

TEST_F(HSCabLocal, ADamagedFileIsKeptAside) {
  const HSCabinet first = acquire();
  HSExtra::putInteger(first, "n", 4);
  HSCabReleaseLocal(first);
  // Otherwise the next acquire would get the waiting cabinet from memory, as in LastsOverRuns, and
  // would not read the damaged file.
  HSCabCancelIdleReleaseLocal(first);
  std::ofstream(file(), std::ios::trunc) << "no cabinet";

  const HSCabinet second = acquire();
  EXPECT_EQ(HSExtra::countEntries(second), 0);
  HSExtra::putInteger(second, "n", 5);
  HSCabReleaseLocal(second);
  EXPECT_EQ(stored(), 5);
  std::string rescued;
  std::getline(std::ifstream(file() + ".damaged"), rescued);
  EXPECT_EQ(rescued, "no cabinet");
}

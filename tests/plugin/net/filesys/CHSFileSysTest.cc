/*
 * Checks two kinds of file below the host's file interface. A block of memory is opened and then
 * used through the ordinary HavrSupport calls. For CHSFileSys the test calls the entries of its
 * function record directly, with a class beneath it that raises errors.
 */
#include "plugin/net/filesys/CHSFileSys.h"
#include "plugin/net/filesys/CRdOnlyMemFileSysImpl.h"
#include "plugin/net/filesys/CTempFileBasedFileSysImpl.h"
#include "tests/support/WithPlugin.h"

namespace {

using CHSFileSysTest = WithPlugin;

TEST_F(CHSFileSysTest, aBlockOfMemoryIsAFileThatCanOnlyBeRead) {
  HSFile file = nullptr;
  ASSERT_EQ(HSFileOpenFromMem("0123456789", 10, &file), 0);
  char bytes[16] = "";
  EXPECT_EQ(HavrSupport::fileEnd(file), 10);
  // The end itself, 10, is already refused as a position.
  EXPECT_EQ(HavrSupport::setFilePosition(file, 10), -1);
  EXPECT_EQ(HavrSupport::setFilePosition(file, 6), 0);
  // From position 6 of 10 only 4 bytes are left of the 15 asked for.
  EXPECT_EQ(HavrSupport::readFile(bytes, 15, file), 4);
  EXPECT_STREQ(bytes, "6789");
  EXPECT_EQ(HavrSupport::readFile(bytes, 15, file), 0);
  EXPECT_LT(HavrSupport::writeFile("x", 1, file), 0);
  EXPECT_EQ(HavrSupport::closeFile(file), 0);
}

// Raises from three operations, so the test can see what the record's entries make of an
// exception.
struct Failing : CTempFileBasedFileSysImpl {
  int32_t remove(HSPath) override { raiseHostError(kErrorFileAccess); }
  HSPath getParent(HSPath) override { raiseHostError(kErrorFileAccess); }
  HSClientFile reopen(HSClientFile, int16_t, int32_t*) override { raiseHostError(kErrorFileFull); }
};

TEST_F(CHSFileSysTest, onlyWholeItemsMoveAndNoRaiseReachesTheHost) {
  CHSFileSys<Failing> fileSys;
  const HSFileSystemRec& record = *fileSys.getHSFileSys();
  Failing::TempFileRec file;
  file.local.write("0123456789");
  file.local.setPos(0);
  char bytes[12];
  int32_t error = 7;
  EXPECT_EQ(record.write("x", 1, 1, &file, &error), -1);
  EXPECT_FALSE(file.changed);
  EXPECT_EQ(record.read(bytes, 0, 3, &file, &error), 0);
  // Ten bytes hold two whole items of 4, so the third is not begun: the position stays at 8 and
  // the last 2 bytes remain unread.
  EXPECT_EQ(record.read(bytes, 4, 3, &file, &error), 2);
  EXPECT_EQ(file.local.getPos(), 8);

  EXPECT_EQ(record.remove(nullptr), kErrorFileAccess);
  EXPECT_EQ(record.getParent(nullptr), nullptr);
  EXPECT_EQ(record.reopen(&file, kFileRead, &error), nullptr);
  EXPECT_EQ(error, kErrorFileFull);
}

}  // namespace

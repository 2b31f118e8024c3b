/*
 * Takes one document through creation, page changes, saving, closing and reopening. The second
 * half depends on the first: the page count and file name are checked against what was saved.
 */
#include <gtest/gtest.h>

#include "host/api/Mox.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/core/CPDDoc.h"

TEST(CPDDoc, WritesAFileAndReadsItAgain) {
  const CHSPathName path = GetTempPathNameForPDForFDF('p');
  CPDDoc document;
  EXPECT_FALSE(document.isValid());
  document.create();
  PDModel::releasePage(document.createPage(-1, {.left = 0, .top = 792 << 16, .right = 612 << 16, .bottom = 0}));
  PDModel::releasePage(document.createPage(0, {.left = 0, .top = 792 << 16, .right = 612 << 16, .bottom = 0}));
  // Two pages went in, so one must remain after reopening.
  document.deletePages(0, 0);
  document.setInfo("Title", "\xD0\x96");
  EXPECT_EQ(document.getFile(), nullptr);
  document.save(path, kSaveFull);
  // The raw handle outlives close(), and a wrapper made from it must then report itself invalid.
  const PDDoc handle = document;
  EXPECT_TRUE(document.isValid());
  document.close();
  EXPECT_FALSE(CPDDoc(handle).isValid());
  EXPECT_TRUE(path.isPDF(true));

  document.open(path, false);
  EXPECT_EQ(document.getNumPages(), 1);
  EXPECT_EQ(CHSPathName(document.getFile()), path);
  EXPECT_FALSE(document.getHVDoc());
  document.close();
  EXPECT_TRUE(path.rmFile());
}

/*
 * Names 5000 comments of equal contents in page order and checks that the first gets the plain
 * name and the later ones a number from 2 up. The plain name is computed beforehand, so the third
 * comment must read first + "-3".
 */
#include <gtest/gtest.h>

#include "plugin/model/CPDAnnotMgr.h"
#include "plugin/model/NameOfContents.h"
#include "tests/support/ShownComments.h"

using NameOfContentsTest = WithPlugin;

// Some programs write thousands of them.
TEST_F(NameOfContentsTest, equalCommentsAreNumbered) {
  constexpr int kCount = 5000;
  const ShownComments document{ShownComments::Page(kCount, "/Subtype /Text /Contents (x)")};
  const CSmartPDPage page(document, 0);
  const std::string first = NameOfContents(PDModel::annotationAt(page, 0));
  for (int i = 0; i < kCount; i++) {
    const PDAnnot comment = PDModel::annotationAt(page, i);
    NameAfterContents(0, comment);
    ASSERT_EQ(CPDAnnotMgr::getName(comment).utf8(), i == 0 ? first : first + "-" + std::to_string(i + 1));
  }
}

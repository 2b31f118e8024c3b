/*
 * Opens PDFs with damaged or hostile page trees, written object by object as text, and checks how
 * many pages the host finds. The first test also edits and saves each document, then has qpdf
 * parse the result as an independent judge. The others bound what a tree may cost: a page repeated
 * in bulk, and nesting too deep to walk.
 */
#include <gtest/gtest.h>

#include <qpdf/QPDF.hh>

#include "host/core/Errors.h"
#include "host/core/HostStart.h"
#include "host/core/files/Files.h"
#include "host/pdf/documents/Documents.h"
#include "tests/support/TextDocument.h"

namespace {

// Whatever a file says of its pages, each of them can be used and the saved file tells the truth.
TEST(PageTree, whatIsNoPageGoesAndTheCountsBecomeTrue) {
  const char* const page = "<< /Type /Page /Parent 2 0 R /MediaBox [0 0 200 200] >>";
  // Objects are numbered in the order added: 1 catalog, 2 root, 3 branch, 4 and 5 pages. In the
  // second case the branch lists the root and itself, so only 5 and the root's own 4 count.
  const struct {
    const char* root;
    const char* branch;
    int32_t pages;
  } cases[] = {
      {"<< /Type /Pages /Kids [4 0 R 99 0 R (text) 4 0 R] /Count 4 >>", "null", 2},
      {"<< /Type /Pages /Kids [3 0 R 4 0 R] /Count -1 >>", "<< /Type /Pages /Kids [2 0 R 3 0 R 5 0 R] >>", 2},
      {"<< /Type /Pages /Kids [3 0 R] /Parent 3 0 R >>", "<< /Type /Pages /Kids [4 0 R << /Kids [5 0 R] >>] >>", 2},
      {"<< /Type /Pages /Kids /Many /Count 7 >>", "null", 0},
  };
  for (const auto& [root, branch, pages] : cases) {
    PdfText text;
    for (const char* object : {"<< /Type /Catalog /Pages 2 0 R >>", root, branch, page, page}) text.add(object);
    const TextDocument document(text, 1);
    ASSERT_EQ(PDModel::countPages(document), pages) << root;
    const HSFixedRect box{0, 100 * kFixedOne, 100 * kFixedOne, 0};
    for (int32_t number = 0; number < pages; ++number)
      PDModel::addNewAnnotation(TestPage(document, number), PDModel::kAtEnd, viewer::atom("Square"), &box);
    // The new page goes after the last one; with no pages the index is -1.
    PDModel::releasePage(PDModel::newPage(document, pages - 1, &box));

    PDSaveParameters parameters;
    PDModel::saveDocumentWithParameters(document, &parameters);
    const std::string bytes = viewer::readWholeFile(PDModel::documentFile(document));
    QPDF saved;
    // qpdf reads from this buffer without copying it, so bytes must outlive saved.
    saved.processMemoryFile("saved", bytes.data(), bytes.size());
    // The stored /Count is compared first, then the pages found by walking the tree.
    EXPECT_EQ(saved.getRoot().getKey("/Pages").getKey("/Count").getIntValue(), pages + 1) << root;
    EXPECT_EQ(saved.getAllPages().size(), size_t(pages) + 1) << root;
  }
}

TEST(PageTree, aPageIsNotRepeatedWithoutEnd) {
  std::string kids;
  for (int i = 0; i < 100'000; ++i) kids += " 3 0 R";
  PdfText text;
  text.add("<< /Type /Catalog /Pages 2 0 R >>");
  text.add("<< /Type /Pages /Count 100000 /Kids [" + kids + " 4 0 R] >>");
  for (int i = 0; i < 2; ++i) text.add("<< /Type /Page /Parent 2 0 R /MediaBox [0 0 200 200] >>");
  const TextDocument document(text, 1);
  const int32_t pages = PDModel::countPages(document);
  EXPECT_LT(pages, 2000);
  // Object 4 comes after all the repeats and must still be reached.
  EXPECT_EQ(viewer::objectOf(PDModel::pageObject(TestPage(document, pages - 1))).getObjectID(), 4);
}

TEST(PageTree, oneDeeperThanTheStackIsRefused) {
  constexpr int kLevels = 50'000;
  PdfText text;
  text.add("<< /Type /Catalog /Pages 2 0 R >>");
  // Level 0 is object 2 and points to 3; the last level, object 50001, points to the page, 50002.
  for (int level = 0; level < kLevels; ++level)
    text.add("<< /Type /Pages /Count 1 /Kids [" + std::to_string(level + 3) + " 0 R] >>");
  text.add("<< /Type /Page /MediaBox [0 0 200 200] >>");
  viewer::Frame frame;
  // Opening itself must throw, before any page is asked for.
  EXPECT_THROW(TextDocument(text, 1), viewer::HostError);
}

}  // namespace

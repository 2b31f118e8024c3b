/*
 * Runs the scanner over small documents, in idle time or in one go, and compares its reports with
 * short strings. The fixture observes the factory: an opening bracket and page number mark the
 * start of a page, subjects follow, and a bracket closes it. A comment with the subject "!" calls
 * atMark from within the report, so documents can be changed while the scanner is in the middle of
 * a page.
 */
#include "host/core/IdleCalls.h"
#include "plugin/model/scanner/CAnnotScannerMgr.h"
#include "tests/support/ShownComments.h"

namespace {

std::string note(const std::string& subject) { return "/Subtype /Text /Rect [0 0 20 20] /Subj (" + subject + ")"; }

// Writes down what the factory tells, and runs a piece of work at one of the comments.
class CAnnotScannerTest : public WithPlugin, public CPDAnnotFactoryObserver {
 protected:
  void SetUp() override { gCPDAnnotFactory->addObserver(this); }
  void TearDown() override { gCPDAnnotFactory->removeObserver(this); }

  void willInternPage(PDDoc, int32_t page) override { told += "(" + std::to_string(page); }
  void didInternPage(PDDoc, int32_t) override { told += ")"; }
  void didInternAnnot(CPDAnnot* annot) override {
    const std::string subject = annot->getParam(subject_K).toEStr().utf8();
    told += subject;
    if (subject == "!") atMark();
  }

  static void scanInIdleTime(PDDoc document) {
    while (CAnnotScannerScanningPDDoc(document)) viewer::runIdleWork();
  }

  std::string told;
  std::function<void()> atMark;
};

TEST_F(CAnnotScannerTest, readsEveryPageOnceAndChangesNothing) {
  const ShownComments document{{note("a"), note("b")}, {}, {"/Subtype /Link /Rect [0 0 9 9]", note("c")}};
  EXPECT_TRUE(CAnnotScannerScanningPDDoc(document));
  scanInIdleTime(document);
  EXPECT_EQ(told, "(0ab)(1)(2c)");
  EXPECT_FALSE(document.isModified());
  // A scan after the end finds nothing left to do and reports nothing.
  CAnnotScannerSyncScanPDDoc(document);
  EXPECT_EQ(told, "(0ab)(1)(2c)");
}

TEST_F(CAnnotScannerTest, longWorkCanStopItAnywhere) {
  const ShownComments document{{note("a"), note("!"), note("b")}};
  atMark = [] { g_usleep(20'000); };  // longer than a slice
  // The page has no closing bracket yet, so the scanner stopped inside it. The second call goes on
  // with b and does not report a again.
  CAnnotScannerSyncScanPDDoc(document, [&] { return !told.ends_with("!"); });
  EXPECT_EQ(told, "(0a!");
  CAnnotScannerSyncScanPDDoc(document, [] { return true; });
  EXPECT_EQ(told, "(0a!b)");
}

TEST_F(CAnnotScannerTest, passesNothingOverWhenACommentBeforeItIsRemoved) {
  const ShownComments document{{note("a"), note("!"), note("c"), note("d")}};
  // Once a is gone, c moves from index 2 to 1. A scanner that simply counted on to 2 would pass it
  // over.
  atMark = [&] { document.comment(0, 0)->destroy(false); };
  CAnnotScannerSyncScanPDDoc(document);
  EXPECT_EQ(told, "(0a!cd)");
}

TEST_F(CAnnotScannerTest, goesBackWhenPagesBeforeItAreDeleted) {
  const ShownComments document{{note("a")}, {note("!")}, {note("c")}};
  // The page being read turns from 1 into 0. It is gone through again without a second report of
  // "!", and c follows as page 1.
  atMark = [&] { PDModel::deletePages(document, 0, 0, nullptr, nullptr); };
  scanInIdleTime(document);
  EXPECT_TRUE(told.ends_with(")(0)(1c)")) << told;
}

TEST_F(CAnnotScannerTest, endsWithADocumentThatClosesUnderIt) {
  const ShownComments document{{note("!"), note("b")}};
  // The document goes away during the callback. The scan must end without reading b, yet still
  // report the end of the page.
  atMark = [&] { HavrView::closeDocument(document.shown(), true); };
  scanInIdleTime(document);
  EXPECT_EQ(told, "(0!)");
}

}  // namespace

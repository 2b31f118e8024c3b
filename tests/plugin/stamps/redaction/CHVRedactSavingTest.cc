// The question before a document with marks is saved.
#include "plugin/model/scanner/CAnnotScannerMgr.h"
#include "tests/plugin/stamps/redaction/RedactionDriver.h"

namespace {

// These tests edit a PDF that still holds an unapplied redaction mark, then try to save or close
// it and read back the alerts. Answers to alerts and file dialogs are queued beforehand, since the
// dialog appears inside the call under test. Comparing the bytes on disk with a copy taken after
// opening shows whether anything was written.
class CHVRedactSavingTest : public RedactionDriver {
 protected:
  void openChanged() {
    open(pagesOfText({{{"Dear Ann"}}, {{"Dear Ann"}, {markOver(5, 3)}}}));
    PDModel::setDocumentInfo(model, "Title", "New", 3);
    before_ = viewer::readWholeFile(path);
  }
  bool isSaved() const { return viewer::readWholeFile(path) != before_; }

  std::string before_;
};

TEST_F(CHVRedactSavingTest, everyWayOfSavingAsksOnce) {
  openChanged();
  PDSaveParameters parameters;
  const std::function<bool()> ways[] = {[&] { return HavrView::saveDocument(document); },
                                        [&] { return HavrView::saveDocumentAs(document); },
                                        [&] { return HavrView::saveDocumentWithParameters(document, &parameters); }};
  for (const auto& save : ways) {
    viewer::answerNextAlert(kCancel);
    EXPECT_FALSE(save());
    EXPECT_TRUE(says(viewer::takeAlertLog().at(0), "redaction marks that have not yet been applied"));
  }
  EXPECT_FALSE(isSaved());

  // Two stages run here, yet the log must hold a single alert: the question may not be repeated
  // when the save changes course.
  PDModel::setDocumentFlags(model, kDocRedacted);  // "Save" goes on to "Save As"
  viewer::answerNextAlert(kOK);
  saveUnderNewName();
  EXPECT_EQ(viewer::takeAlertLog().size(), 1u);

  marks().at(0)->destroy(true);
  EXPECT_TRUE(viewer::saveShown(document));
  EXPECT_EQ(viewer::takeAlertLog(), Texts{});
}

TEST_F(CHVRedactSavingTest, afterANoOrAFailureTheDocumentStaysOpen) {
  openChanged();
  viewer::answerNextAlert(kCancel);
  HavrView::closeDocument(document, false);
  ASSERT_TRUE(HavrView::documentIsLive(document));
  // Empties the log of the cancelled question, so that the three alerts counted below all belong
  // to the second close.
  viewer::takeAlertLog();

  PDModel::setDocumentFlags(model, kDocRedacted);
  viewer::answerNextFileDialog({"/no/such/folder/file.pdf"});
  for (int alert = 0; alert < 3; ++alert) viewer::answerNextAlert(kOK);  // the changes, the marks, the failure
  choose({"File", "Close"});
  EXPECT_TRUE(HavrView::documentIsLive(document));
  const Texts alerts = viewer::takeAlertLog();
  ASSERT_EQ(alerts.size(), 3u);
  EXPECT_EQ(alerts[2], "The document could not be saved.");
}

TEST_F(CHVRedactSavingTest, theQuestionDoesNotReadTheCommentsAgain) {
  openChanged();
  // Comments must all be read before the observer starts counting, or the scanner's own reading
  // would be counted too.
  ASSERT_TRUE(waitFor([&] { return CAnnotScannerFinishedPDDoc(model); }));
  struct : CPDAnnotFactoryObserver {
    void willInternPage(PDDoc, int32_t) override { ++pages; }
    int pages = 0;
  } read;
  gCPDAnnotFactory->addObserver(&read);
  viewer::answerNextAlert(kCancel);
  EXPECT_FALSE(HavrView::saveDocument(document));
  // The observer lives on the stack, so it has to be unregistered before the test returns; the
  // check above is an EXPECT so that a failure still gets here.
  gCPDAnnotFactory->removeObserver(&read);
  EXPECT_EQ(read.pages, 0);
}

}  // namespace

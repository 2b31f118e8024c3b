#include "host/api/Mox.h"
#include "plugin/collab/records/SentComments.h"
#include "tests/plugin/collab/records/ReviewFolder.h"
#include "tests/plugin/collab/stores/Notes.h"

namespace {

class SentCommentsTest : public WithPlugin {
 protected:
  static CPDAnnot* noteWithText(PDDoc document, const char* text) {
    gCPDAnnotFactory->internPDDoc(document);
    for (CPDAnnot* note : gCPDAnnotFactory->getAnnotVector(document))
      if (note->getParam(contents_K).toEStr() == text) return note;
    return nullptr;
  }
  const ReviewFolder folder;
};

TEST_F(SentCommentsTest, anAnswerBringsBackNothingThatWasDeletedUnlessItsReviewerHasChangedIt) {
  const auto note = [](const std::string& text, const std::string& rest,
                       const std::string& date = "D:20260102120000Z") {
    return "/Subtype /Text /F 4 /Rect [10 10 30 30] /Contents (" + text + ") /M (" + date + ") " + rest;
  };
  const std::string undated = "/Subtype /Text /F 4 /Rect [10 10 30 30] /NM (1) /Contents (kept without a date)";
  const ShownComments::Page kept{undated, note("kept", "/NM (a)"), note("kept without a name", "")};
  ShownComments::Page sent{note("without a date", "/NM (0)", "yesterday"), note("deleted", "/NM (b)"),
                           note("changed by Bob", "/NM (c)"), note("without a name", "")};
  sent.insert(sent.end(), kept.begin(), kept.end());
  const PDDoc document = modelOf(folder.open("plan.pdf", folder.pdf("(P) (1)", sent)));
  CWorkflowInfo& review = *folder.begin(HavrView::documentShowing(document));
  NoteSentComments(review, document);
  EXPECT_FALSE(PDModel::documentFlags(document) & kDocNeedsSave);
  CPDDoc(document).save(folder.pathName("answer.pdf"), kSaveFull | kSaveCopy);

  const PDDoc answer = modelOf(viewer::openShown(folder.path("answer.pdf")));
  noteWithText(answer, "changed by Bob")->setParam(strokeColor_K, CAgg::Vector{1.0, 0.0, 0.0}, kUserEdit);
  addNote(answer, "new", "Bob");
  const PDDoc justOpened = modelOf(folder.open("later.pdf", folder.pdf("(Q) (1)", kept)));
  folder.begin(HavrView::documentShowing(justOpened))->setSentComments(review.getSentComments());
  std::vector<std::string> returned;
  for (const MoxObj comment : ReturnedInVain(justOpened, answer))
    returned.push_back(CHSText(Mox::entryValue(comment, Contents_K)).utf8());
  EXPECT_EQ(inOneLine(returned), "deleted without a date without a name");
}

}  // namespace

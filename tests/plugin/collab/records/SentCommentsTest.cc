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
  const auto note = [](const std::string& text, const std::string& name) {
    return "/Subtype /Text /F 4 /Rect [10 10 30 30] /M (D:20260102120000Z) /Contents (" + text + ") " + name;
  };
  const PDDoc document = modelOf(
      folder.open("plan.pdf", folder.pdf("(P) (1)", {note("kept", "/NM (a)"), note("deleted", "/NM (b)"),
                                                     note("changed by Bob", "/NM (c)"), note("without a name", "")})));
  CWorkflowInfo& review = *folder.begin(HavrView::documentShowing(document));
  NoteSentComments(review, document);
  EXPECT_FALSE(PDModel::documentFlags(document) & kDocNeedsSave);
  CPDDoc(document).save(folder.pathName("answer.pdf"), kSaveFull | kSaveCopy);
  for (const char* text : {"deleted", "changed by Bob", "without a name"}) noteWithText(document, text)->destroy(true);

  const PDDoc answer = modelOf(viewer::openShown(folder.path("answer.pdf")));
  noteWithText(answer, "changed by Bob")->setParam(strokeColor_K, CAgg::Vector{1.0, 0.0, 0.0}, kUserEdit);
  addNote(answer, "new", "Bob");
  std::vector<std::string> returned;
  for (const MoxObj comment : ReturnedInVain(review.getSentComments(), document, answer))
    returned.push_back(CHSText(Mox::entryValue(comment, Contents_K)).utf8());
  EXPECT_EQ(inOneLine(returned), "deleted without a name");
}

}  // namespace

/*
 * Asks one question for a whole set of comments and, after a Yes, makes this person the author of
 * each in a single undoable step. The public function holds the alert and the loop, and makeOwn
 * changes one comment at a time.
 */
#include "plugin/collab/shared/ReviewerIdentity.h"

#include "host/api/HavrView.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/model/CommentWords.h"
#include "plugin/ui/comments/MQFancyAlert.h"
#include "resources/strings/buttons.h"
#include "resources/strings/shared-review.h"
#include "synchronizer/shared/LostTexts.h"

namespace {

void makeOwn(CPDAnnot& annot, const CEStr& author, const CEStr& loginName) {
  CAgg params = annot.getParams({author_K, richContents_K});
  const bool isNoted = !MarksOf(annot.getAnnot()).isEmpty();
  const Mark mark = HistoryOfWords(annot.getAnnot(), annot.getParam(contents_K).toEStr()).present();
  const CEStr former = params[author_K].toEStr();
  // Words with marks but no signature keep their text, and the subject names the former and the
  // new author instead. Other comments get the line in front, unless their author is this person's
  // own login name: then only the author changes.
  if (isNoted && mark.kind == Mark::kUnsigned) {
    params[subject_K] = SubjectNaming(kSubjectOfReturnedText, former, author);
  } else if (former != loginName) {
    const CEStr text = CEStr(miGetZString(IDS_SHARED_REVIEW_ON_BEHALF_OF)).replace("{cUserName}", former);
    CAgg::Vector& runs = params[richContents_K].toVector();
    runs.insert(runs.begin(), CAgg::Map{{"text", text}, {"fontStyle", cssItalic_K}});
  }
  params[author_K] = author;
  annot.setParams(std::move(params), kUserEdit);
}

}  // namespace

bool HVDocSharedReviewTakeOwnership(HVDoc document, const std::vector<CPDAnnot*>& annots, StrIDS message,
                                    StrIDS harmlessAnswer) {
  std::vector<PDAnnot> asked;  // comments may go while the alert is open
  for (const CPDAnnot* annot : annots) asked.push_back(annot->getAnnot());
  // No keeps the second place. Yes takes the first when it is the harmless answer, else the third,
  // which leaves No in front.
  MQFancyAlertParamsRec alert{.title = IDS_PRODUCT_NAME_HAVRELA,
                              .entries = {{.iconName = "A_TakeOwnership_XL_N.png", .text = message}},
                              .button2 = IDS_NO};
  (harmlessAnswer == IDS_YES ? alert.button1 : alert.button3) = IDS_YES;  // Return presses the first that there is
  if (MQFancyAlert(alert) == kFancyAlertCancelled) return false;

  const CEStr author = HVDocSharedReviewGetIdentity(), loginName = IdentityText(kLoginName);
  const CPDUndoableBlock step(HavrView::modelDocumentOf(document));
  // A comment that went in the meantime gives null here and is passed over.
  for (const PDAnnot annot : asked)
    if (CPDAnnot* comment = knownComment(annot)) makeOwn(*comment, author, loginName);
  return true;
}

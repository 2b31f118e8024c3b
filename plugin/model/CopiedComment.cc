/*
 * Takes the properties of a comment out of its document and makes a new comment of them on any
 * page. The constructor drops what belongs to the original alone; pasteOnto adds the page, has the
 * factory adjust the rest, and only then creates, turns and places the comment.
 */
#include "plugin/model/CopiedComment.h"

#include "host/api/viewer/LongDrawings.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/model/MoveComment.h"

bool CopiedComment::isPossible(const CPDAnnot& comment) {
  return comment.canCopy() && PDModel::hasRoomForDrawing(comment.getAnnot()) &&
         PDModel::requestPermission(comment.getDoc(), kPermAnnotations, kPermCopy, nullptr) == kPermGranted;
}

CopiedComment::CopiedComment(const CPDAnnot& comment)
    : params_(comment.getParams()), pageRotation_(PDModel::pageRotation(comment.getPDPage())) {
  for (const CLazyAtom* key : {&name_K, &inReplyTo_K, &refType_K, &popupRect_K, &creationDate_K, &modDate_K})
    params_.remove(*key);
  params_.makeIndependent();
}

CPDAnnot* CopiedComment::pasteOnto(PDPage page, const CFPPoint& middle) const {
  const PDDoc document = PDModel::pageDocument(page);
  // A copy, so that the same clipboard can be pasted again.
  CAgg params = params_;
  params[page_K] = PDModel::pageNumber(page);
  gCPDAnnotFactory->adjustParamsForPaste(document, params);

  // Spans the creation and the turn, so that one undo takes back both.
  const CPDUndoableBlock oneStep(document);
  CPDAnnot* const annot = gCPDAnnotFactory->newAnnot(document, std::move(params), kUserEdit);
  if (!annot) return nullptr;
  const CFPPoint present = annot->getParam(rect_K).toCFPRect().center();
  // The difference keeps the look on the screen: from a page turned by 90 to an unturned one it is
  // -90.
  TurnComment(*annot, PDModel::pageRotation(page) - pageRotation_, present, middle);
  annot->heelPopup();
  return annot;
}

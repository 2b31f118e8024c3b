/*
 * Reads at which indexes a comment and its pop-up stand in the list of their page, and later takes
 * both out and inserts them there again. While putBack() does so, a flag is set that others can
 * ask for through isChanging().
 */
#include "plugin/model/PlaceOnPage.h"

#include "host/api/PDModel.h"
#include "plugin/core/CSmartPDPage.h"
#include "plugin/core/Temporarily.h"
#include "plugin/model/CPDAnnot.h"

namespace {

bool gIsChanging = false;

int32_t indexOf(PDDoc document, PDAnnot annot) {
  const int32_t page = annot ? PDModel::annotationPageNumber(annot) : -1;
  return page < 0 ? -1 : PDModel::annotationIndex(CSmartPDPage(document, page), annot);
}

void insert(PDPage page, int32_t index, PDAnnot annot) {
  // The list may have become shorter meanwhile, so an index past its end also means the end.
  const bool isPlace = index >= 0 && index < PDModel::countAnnotations(page);
  PDModel::addAnnotation(page, isPlace ? index : PDModel::kAtEnd, annot);
}

}  // namespace

PlaceOnPage PlaceOnPage::of(const CPDAnnot& annot) {
  return {indexOf(annot.getDoc(), annot.getAnnot()), indexOf(annot.getDoc(), annot.getPresentPopup())};
}

void PlaceOnPage::putBack(CPDAnnot& comment) const {
  const PlaceOnPage now = of(comment);
  if (now.annot < 0 || now == *this) return;
  const Temporarily changing(gIsChanging, true);
  const CSmartPDPage page = comment.getPDPage();
  const PDAnnot annotation = comment.getAnnot(), present = now.popup < 0 ? PDAnnot() : comment.getPresentPopup();
  for (const PDAnnot one : {annotation, present})
    if (one) PDModel::removeAnnotation(page, PDModel::annotationIndex(page, one));
  // The lower one first: it moves the other up to its place.
  const bool popupIsLower = present && popup >= 0 && popup < annot;
  // With the pop-up at 2 and the comment at 5, inserting the comment first would leave it at 6.
  if (popupIsLower) insert(page, popup, present);
  insert(page, annot, annotation);
  if (present && !popupIsLower) insert(page, popup, present);
}

bool PlaceOnPage::isChanging() { return gIsChanging; }

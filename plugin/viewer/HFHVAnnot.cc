/*
 * Finds the page of an annotation among those shown, scrolls an annotation into view and computes
 * its device rectangle. Pages acquired during a search are collected in one shared list and
 * released together at idle time, so callers get a page without having to release it.
 */
#include "plugin/viewer/HFHVAnnot.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "host/api/HavrSupport.h"
#include "host/api/HavrViewUserInterface.h"
#include "host/api/Mox.h"
#include "host/api/PDModel.h"
#include "plugin/appearance/objects/CKeepPDDocFlags.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/core/HostExceptions.h"
#include "plugin/core/miRound.h"
#include "plugin/viewer/HVPageViewRects.h"
#include "plugin/viewer/HVRect.h"

namespace {

std::vector<PDPage> gBorrowedPages;

void releaseBorrowedPages(void* clientData) {
  // Unregistering makes this run once for each batch; the next search registers it again. The list
  // is emptied before the releases start.
  HavrView::unregisterIdle(&releaseBorrowedPages, clientData);
  for (const PDPage page : std::exchange(gBorrowedPages, {}))
    guarded([page] { PDModel::releasePage(page); });  // its document may have closed
}

bool isOnPage(PDAnnot annot, PDPage page) {
  const MoxObj object = PDModel::annotationObject(annot);
  const MoxObj named = Mox::entryValue(object, PageFromAnnot_K), pageObject = PDModel::pageObject(page);
  if (Mox::isSameObject(named, pageObject)) return true;
  // An annotation that already names another page is not on this one. Only when the entry is no
  // dictionary is the page's own list searched.
  if (Mox::objectType(named) == kMoxDictionary || PDModel::annotationIndex(page, annot) < 0) return false;
  const CKeepPDDocFlags keepFlags(PDModel::pageDocument(page), ~0U);
  // Fills in the missing entry, so that the next search succeeds at the comparison of objects
  // above.
  Mox::putEntry(object, PageFromAnnot_K, pageObject);
  return true;
}

int32_t pageNamedBy(PDAnnot annot) {
  // Stays -1 when the lookup raises, which the caller takes as page unknown.
  int32_t page = -1;
  guarded([&] {
    page = PDModel::pageNumberFromObject(Mox::entryValue(PDModel::annotationObject(annot), PageFromAnnot_K));
  });
  return page;
}

struct Span {
  int32_t start, end;
  int32_t length() const { return end - start; }
};

// Answers where the view has to begin for the annotation to lie in its middle; a little before one that is too long.
int32_t startForMiddle(Span annot, Span view) {
  constexpr int32_t kMargin = 10;
  // For an annotation from 300 to 350 in a view 200 long, this gives 300 - 75 = 225. One 250 long
  // would start at 290.
  return annot.start - (annot.length() >= view.length() ? kMargin : (view.length() - annot.length()) / 2);
}

}  // namespace

PDPage HFHVPageViewGetPDPageFromAnnot(HVPageView pageView, PDAnnot annot) {
  if (!pageView) return {};
  const PDDoc document = HavrView::modelDocumentOf(HavrView::documentOfPageView(pageView));
  const int32_t last = HavrView::lastShownPage(pageView);
  for (int32_t number = std::max(0, HavrView::firstShownPage(pageView)); number <= last; ++number) {
    const PDPage page = PDModel::acquirePage(document, number);
    // An empty list means that no release is pending, so the idle call is registered once for each
    // batch. Pages that do not match are kept in the list as well, since they too were acquired.
    if (gBorrowedPages.empty()) HavrView::registerIdle(&releaseBorrowedPages, nullptr, 0);
    gBorrowedPages.push_back(page);
    if (isOnPage(annot, page)) return page;
  }
  return {};
}

void HFHVAnnotScrollIntoView(HVPageView pageView, int32_t page, PDAnnot annot) {
  if (page < 0) page = pageNamedBy(annot);
  // The page must change before anything is measured, because the device rectangles below depend
  // on the page shown.
  if (page >= 0 && page != HavrView::pageNumberOfPageView(pageView)) HavrView::goToPage(pageView, page);

  HVRect view, rect, seen;
  HavrView::visibleArea(pageView, &view);
  HavrView::annotationToDevice(pageView, annot, &rect);
  const bool isPartlySeen = HVRectIntersect(view, rect, &seen);
  // The common part equals the annotation's rectangle when it is wholly visible, and then nothing
  // moves.
  if (seen == rect) return;
  const Span rows{rect.top, rect.bottom}, viewRows{view.top, view.bottom};
  HavrView::scrollToPoint(pageView, startForMiddle({rect.left, rect.right}, {view.left, view.right}),
                          isPartlySeen ? view.top : startForMiddle(rows, viewRows));
}

bool HFHVPageViewGetAnnotRect(HVPageView pageView, PDAnnot annot, HVRect& deviceRect, HSFixedMatrix* matrix) {
  const uint32_t flags = PDModel::annotationFlags(annot);
  HSFixedRect rect;
  PDModel::annotationRect(annot, &rect);
  float edges[4];
  HavrViewUserInterface::rectToDeviceForFlags(pageView, flags, &rect, nullptr, edges);
  // Rounds outwards so that the whole annotation is covered: edges at 10.3 and 20.7 become 10 and
  // 21.
  deviceRect = {miFloor(edges[0]), miFloor(edges[1]), miCeil(edges[2]), miCeil(edges[3])};
  // The rectangle is already set here, so it is filled in even if the matrix fails. Without a
  // matrix to fill, the answer is true.
  return !matrix || guarded([&] {
    const MoxObj appearances = Mox::entryValue(PDModel::annotationObject(annot), AP_K);
    HavrView::appearanceMatrix(pageView, flags, Mox::entryValue(appearances, N_K), &rect, matrix);
  });
}

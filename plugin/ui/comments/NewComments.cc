#include "plugin/ui/comments/NewComments.h"

#include <algorithm>

#include "host/api/CoreTool.h"
#include "host/api/HavrViewUserInterface.h"
#include "host/api/viewer/CommentsOnPage.h"
#include "plugin/appearance/geometry/HFFixedMatrix.h"
#include "plugin/appearance/geometry/HFFixedRect.h"
#include "plugin/appearance/layout/CLayout.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/core/CSmartPDPage.h"
#include "plugin/core/HostStream.h"
#include "plugin/core/geometry/HFFixedNumber.h"
#include "plugin/model/CHVPrefMgr.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/model/PrepNewAnnotParams.h"
#include "plugin/platform/unix/ClipboardImage.h"
#include "plugin/ui/comments/PopupNotes.h"
#include "plugin/viewer/CHVPageViewPageSwitch.h"

CPDAnnot* HVAddCommentWith(HVDoc document, CAgg params, uint32_t trace, const CHSText* subject) {
  if (!HavrView::documentPermits(document, kPermAnnotations, kPermCreate)) return nullptr;
  // Whoever draws means the new comment from now on: no key shall reach others together with it, or in its place.
  HavrViewUserInterface::clearAnnotationSelection(document);
  prepNewAnnotParams(document, params, subject);
  CPDAnnot* const annot = gCPDAnnotFactory->newAnnot(HavrView::modelDocumentOf(document), std::move(params), trace);
  if (annot && annot->getPage() >= 0 && !gCHVPrefMgr->getPref("sideNotes").toHSBool())
    HVMakePopupInView(document, annot);
  return annot;
}

CPDAnnot* HVAddComment(HVPageView pageView) {
  HVRect area;
  HavrView::visibleArea(pageView, &area);
  int32_t middleX = (area.left + area.right) / 2, middleY = (area.top + area.bottom) / 2;
  {  // a page may be smaller than the window
    const int32_t number = HavrViewUserInterface::pageUnderPoint(pageView, &middleX, &middleY);
    const CHVPageViewPageSwitch onThatPage(pageView, number);
    HSFixedRect box;
    PDModel::pageCropBox(CSmartPDPage(HavrView::modelDocumentOf(HavrView::documentOfPageView(pageView)), number), &box);
    HVRect page;
    HavrView::rectToDevice(pageView, &box, &page);
    area = {std::max(area.left, page.left), std::max(area.top, page.top), std::min(area.right, page.right),
            std::min(area.bottom, page.bottom)};
  }
  middleX = (area.left + area.right) / 2, middleY = (area.top + area.bottom) / 2;
  // A note that was made in the same way would be hidden: the new one goes below it, or beside all of them.
  constexpr int32_t kStep = 10;  // pixels; about half an icon
  for (int32_t x = middleX; x < area.right - 2 * kStep; x += kStep)
    for (int32_t y = middleY; y < area.bottom - 2 * kStep; y += kStep)
      if (!HavrView::subtypeIsAtPoint(pageView, x + kStep, y + kStep, Text_K)) return HVAddCommentAt(pageView, x, y);
  return HVAddCommentAt(pageView, middleX, middleY);
}

CPDAnnot* HVAddCommentAt(HVPageView pageView, int32_t x, int32_t y) {
  // With several pages in view, the point need not lie on the current one.
  const int32_t page = HavrViewUserInterface::pageUnderPoint(pageView, &x, &y);
  HSFixedPoint point;
  {
    const CHVPageViewPageSwitch onThatPage(pageView, page);
    HavrView::pointToPage(pageView, x, y, &point);
  }
  return HVAddCommentWith(HavrView::documentOfPageView(pageView),
                          CAgg::HSAtomMap{{type_K, Text_K}, {page_K, page}, {point_K, point}, {popupOpen_K, true}});
}

// The name comes first: once on its page, a comment without one is named after its contents, and all empty replies to
// a comment are alike, whoever writes them. Then comes the link, because the handler takes the subject of a reply from
// its parent.
PDAnnot AddReplyAnnot(HVPageView pageView, PDPage page, PDAnnot parent) {
  HSFixedRect rect;  // from now on it goes where the parent goes: see Replies.h
  PDModel::annotationRect(parent, &rect);
  const PDAnnot reply = PDModel::newAnnotation(page, Text_K, &rect);
  gCPDAnnotFactory->setUniqueName(PDModel::pageNumber(page), reply);
  PDModel::addAnnotation(page, PDModel::kAtEnd, reply);
  CoreTool::linkReply(page, parent, reply);
  HVAnnotHandler* const handler = HavrView::annotationHandlerOfSubtype(Text_K);
  if (handler && handler->newAnnotation) {
    const CHVPageViewPageSwitch onItsPage(pageView, PDModel::annotationPageNumber(reply));
    handler->newAnnotation(handler, reply, pageView);
  }
  return reply;
}

MoxObj createAppearanceFromClipboard(MoxDoc document, int16_t rotation) {
  int32_t columns = 0, rows = 0;
  const HostStream pixels(mdBitmapOnClipboardToStream(columns, rows));
  if (!pixels) raiseHostError(kErrorBadState);
  CLayout layout;
  layout.addXObjectResource(Icon_K, Icon_K, CLayout::createARGBImageXObject(document, columns, rows, pixels.get()));

  const bool isSideways = rotation % 180 != 0;
  const HSFixed width = toFixed(isSideways ? rows : columns), height = toFixed(isSideways ? columns : rows);
  HSFixedMatrix matrix;
  HFFixedMatrixTranslate(matrix, -kFixedOne / 2, -kFixedOne / 2);
  HFFixedMatrixRotate(matrix, rotation);
  HFFixedMatrixScale(matrix, width, height);
  HFFixedMatrixTranslate(matrix, width / 2, height / 2);
  layout.concatMatrix(matrix);
  layout.doForm(Icon_K, false);
  layout.setBBox(HFFixedRectSet(0, 0, width, height));
  return layout.createStream(document);
}

/*
 * Finds, makes, places and opens the pop-up that belongs to a comment. The link is kept in both
 * dictionaries, and getPopup checks it on the way in, so the other methods work with a pop-up that
 * is really this comment's or with none. Reading goes through getPopup(false) and makes nothing;
 * opening, placing and heeling may make one. Its place comes from the heel point, which is the
 * comment's top right corner or, with side notes on, a point moved to the edge of the page.
 */
#include <algorithm>

#include "host/api/Mox.h"
#include "host/api/PDModel.h"
#include "plugin/appearance/geometry/HFFixedRect.h"
#include "plugin/appearance/objects/CKeepPDDocFlags.h"
#include "plugin/core/CSmartPDPage.h"
#include "plugin/core/HostExceptions.h"
#include "plugin/core/geometry/HFFixedNumber.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/model/CPDAnnotImpl.h"

namespace {

constexpr HSFixed kWidth = 180 * kFixedOne;
constexpr HSFixed kNewHeight = 120 * kFixedOne;
constexpr HSFixed kUsualHeight = 180 * kFixedOne;  // of one that lost its size

// The pop-up stays within reach, also when the comment is not: it may lie anywhere on the page.
HSFixedRect hungFrom(HSFixedPoint corner, HSFixed width, HSFixed height) {
  // Clamping the corner before the size is added keeps the sums within reach too. A corner at 500,
  // 700 with a width of 180 and a height of 120 gives a rectangle from 500 to 680 and from 580 to
  // 700.
  constexpr HSFixed kFurthest = 30000 * kFixedOne;
  corner = {std::clamp(corner.h, -kFurthest, kFurthest), std::clamp(corner.v, -kFurthest, kFurthest)};
  return {.left = corner.h,
          .top = corner.v,
          .right = HFFixedSum(corner.h, width),
          .bottom = HFFixedDifference(corner.v, height)};
}

// Files may name anything as a comment's pop-up, also another comment or that of another.
bool isPopupOf(MoxObj comment, PDAnnot popup) {
  if (!PDModel::isAnnotationValid(popup) || PDModel::annotationSubtype(popup) != Popup_K) return false;
  const MoxObj parent = Mox::entryValue(PDModel::annotationObject(popup), Parent_K);
  // A pop-up that names no parent is accepted, one that names another comment is not.
  return !parent || parent == comment;
}

HSFixedRect rectOf(PDAnnot popup) {
  HSFixedRect rect;
  PDModel::annotationRect(popup, &rect);
  return rect;
}

}  // namespace

// Null when this kind of comment has no pop-up, when none exists and none may be made, or when the
// comment's dictionary is direct, since the new pop-up's Parent entry has to refer to it.
PDAnnot CPDAnnotImpl::getPopup(bool create) {
  if (!hasPopup()) return {};
  const PDAnnot present = PDModel::annotationFromObject(Mox::entryValue(getDictionary(), Popup_K));
  if (isPopupOf(getDictionary(), present)) return present;
  if (!create || !Mox::isIndirect(getDictionary())) return {};

  const CKeepPDDocFlags keepFlags(document_);
  const int32_t page = getPage();
  // A comment on no page gives -1. The pop-up is then created with the help of page 0 but not
  // added to it.
  const CSmartPDPage onPage(document_, std::max(page, 0));
  const HSFixedRect rect = newPopupRect();
  const PDAnnot popup = PDModel::newAnnotation(onPage, Popup_K, &rect);
  // Both entries are needed: Popup is how the next call finds it, and Parent is how isPopupOf
  // tells it from another's.
  Mox::putEntry(PDModel::annotationObject(popup), Parent_K, getDictionary());
  Mox::putEntry(getDictionary(), Popup_K, PDModel::annotationObject(popup));
  if (page >= 0) PDModel::addAnnotation(onPage, PDModel::kAtEnd, popup);
  return popup;
}

HSFixedRect CPDAnnotImpl::newPopupRect() {
  HSFixedPoint corner;
  // When the heel point raises an error, the top left corner of the comment serves instead, so a
  // pop-up can still be placed.
  if (!guarded([&] { corner = getPopupHeelPoint(); })) {  // the comment's own place for it makes no sense
    const HSFixedRect rect = getFixedRect();
    corner = {rect.left, rect.top};
  }
  return hungFrom(corner, kWidth, kNewHeight);
}

// A pop-up that does not exist yet reads as it would be made: looking at a comment makes none.
void CPDAnnotImpl::fillPopupParams(CPDParamsRequest& request) {
  if (!hasPopup() || !request.asksForAny({popupOpen_K, popupRect_K})) return;
  const PDAnnot popup = getPopup(false);
  request.fill(popupOpen_K, [&] { return popup && PDModel::isPopupOpen(popup); });
  request.fill(popupRect_K, [&] { return popup ? rectOf(popup) : newPopupRect(); });
}

bool CPDAnnotImpl::popupIsOpen() {
  const PDAnnot popup = getPopup(false);
  return popup && PDModel::isPopupOpen(popup);
}

void CPDAnnotImpl::setPopupOpen(bool open) {
  // A missing pop-up counts as closed, so closing it ends here and makes none.
  if (open == popupIsOpen()) return;
  const PDAnnot popup = getPopup(true);
  if (!popup) return;
  // A hidden pop-up would stay out of sight even when open, so that flag goes first.
  if (const uint32_t flags = PDModel::annotationFlags(popup); flags & kAnnotHidden)
    PDModel::setAnnotationFlags(popup, flags & ~kAnnotHidden);
  PDModel::setPopupOpen(popup, open);
}

void CPDAnnotImpl::setPopupRect(const HSFixedRect& rect) {
  const PDAnnot popup = getPopup(true);
  // The present rectangle is compared with the upright form of the new one, so the same area given
  // with swapped sides causes no write.
  if (popup && rectOf(popup) != HSFixedRectUpright(rect)) PDModel::setAnnotationRect(popup, &rect);
}

// The result tells only whether the comment's own flags changed. The pop-up gets the same flags
// plus two that keep it from zooming and turning with the page.
bool CPDAnnotImpl::setFlags(uint32_t flags) {
  const bool changed = setInt(F_K, int32_t(flags));
  const uint32_t popupFlags = flags | kAnnotNoZoom | kAnnotNoRotate;
  const PDAnnot popup = getPopup(false);
  if (popup && PDModel::annotationFlags(popup) != popupFlags) {
    const CKeepPDDocFlags keepFlags(document_);  // when they alone differ, nobody did anything
    PDModel::setAnnotationFlags(popup, popupFlags);
  }
  return changed;
}

// Moves the pop-up to the heel point and keeps its size. A width or height of 0 is replaced by the
// usual one, as a pop-up without area could not be seen.
void CPDAnnotImpl::heelPopup() {
  const PDAnnot popup = getPopup(true);
  if (!popup) return;
  const HSFixedRect old = rectOf(popup);
  const HSFixed width = HFFixedDifference(old.right, old.left), height = HFFixedDifference(old.top, old.bottom);
  const HSFixedRect rect = hungFrom(getPopupHeelPoint(), width ? width : kWidth, height ? height : kUsualHeight);
  if (rect != old) PDModel::setAnnotationRect(popup, &rect);
}

HSFixedPoint CPDAnnotImpl::getOwnHeelPoint() {
  const HSFixedRect rect = getFixedRect();
  return {rect.right, rect.top};
}

HSFixedPoint CPDAnnotImpl::getPopupHeelPoint(bool noTweak) {
  HSFixedPoint point = getOwnHeelPoint();
  if (!noTweak && gCPDAnnotFactory->getSideNotesOn()) tweakPopupHeelPoint(point);
  return point;
}

// Moves the point into the margin where the lines of the page end.
void CPDAnnotImpl::tweakPopupHeelPoint(HSFixedPoint& point) const {
  // For a comment on no page a letter page of 612 by 792 points, unturned, stands in.
  HSFixedRect box{.left = 0, .top = 792 * kFixedOne, .right = 612 * kFixedOne, .bottom = 0};
  int32_t rotation = 0;
  if (const int32_t page = getPage(); page >= 0) {
    const CSmartPDPage onPage(document_, page);
    PDModel::pageCropBox(onPage, &box);
    rotation = PDModel::pageRotation(onPage);
  }
  // The side wanted is the right one as the reader sees it. Pages turn clockwise, so at 90 the top
  // edge of the crop box is on the right, at 180 the left edge and at 270 the bottom one. Only one
  // coordinate changes, which keeps the note level with its comment.
  switch (rotation) {
    case 90:
      point.v = box.top;
      break;
    case 180:
      point.h = box.left;
      break;
    case 270:
      point.v = box.bottom;
      break;
    default:
      point.h = box.right;
  }
}

#include "plugin/stamps/tools/CHVStampToolBase.h"

#include "host/api/viewer/Tools.h"
#include "plugin/appearance/geometry/HFFixedRect.h"
#include "plugin/appearance/layout/HFPDFormFromPage.h"
#include "plugin/core/Temporarily.h"
#include "plugin/core/geometry/CFPRect.h"
#include "plugin/interaction/drivers/AnnotDriverTable.h"
#include "plugin/platform/unix/ClipboardImage.h"
#include "plugin/platform/unix/Cursors.h"
#include "plugin/platform/unix/ZStrings.h"
#include "plugin/stamps/store/CStamps.h"
#include "plugin/ui/comments/CAlert.h"
#include "plugin/ui/comments/NewComments.h"
#include "resources/strings/stamps.h"

namespace {

// A rectangle without a size has the stamp take its own round that point. One that the page has no room for is fitted
// into the page.
HSFixedRect placeOf(HSFixedRect dragged, const HVRect& size, PDPage page) {
  if (dragged.right - dragged.left >= kFixedOne && dragged.top - dragged.bottom >= kFixedOne) return dragged;
  HSFixedRect shown;
  PDModel::pageShownBox(page, &shown);
  if (const CFPRect room = CFPRect::fromFixed(shown); size.right <= room.width() && size.bottom <= room.height())
    return {dragged.left, dragged.top, dragged.left, dragged.top};
  PDModel::pageCropBox(page, &dragged);
  return dragged;
}

}  // namespace

CHVStampToolBase::CHVStampToolBase() { ghost_.SetOpacity(kFixedOne / 2); }

CHVStampToolBase::~CHVStampToolBase() {
  guarded([this] { hideGhost(); });
}

// The stamp is calculated anew, so that it shows the time of now.
void CHVStampToolBase::activate(bool persistent) {
  CHVAnnotTool::activate(persistent);
  if (const CStamp* const stamp = CStamps()->getStampDefault()) CStamps()->renewPreview(*stamp);
  ghostIsStale_ = true;
}

// --- Placing -----------------------------------------------------------------------------------------------

CHVStampToolBase::Size CHVStampToolBase::getDefStampSize() const {
  if (int32_t width = 0, height = 0; useClipboard() && mdBitmapOnClipboardGetSize(width, height))
    return {{0, 0, width, height}, true};
  const CStamp* const stamp = getToolType() == Stamp_K ? CStamps()->getStampDefault() : nullptr;
  if (!stamp) return {};
  const CFPRect box = CFPRect::fromFixed(stamp->getBBox());
  return {{0, 0, int32_t(std::ceil(box.width())), int32_t(std::ceil(box.height()))}};
}

MoxObj CHVStampToolBase::appFromClipboard(MoxDoc objects, int16_t rotation) {
  const MoxObj form = createAppearanceFromClipboard(objects, 0);
  HFPDFormMakeStampAppearance(form, int16_t(-rotation));
  return form;
}

CHSText CHVStampToolBase::getSubject() {
  if (placesClipboard_) return miGetZString(IDS_STAMP_PLACED_IMAGE);
  const CStamp* const stamp = CStamps()->getStampDefault();
  return stamp ? stamp->getDisplayName() : CHSText(nullptr);
}

bool CHVStampToolBase::doClick(HVPageView pageView, int32_t x, int32_t y, int16_t modifiers, int16_t clicks) {
  hideGhost();
  if (shouldDeferDoClickToAnnot(pageView, x, y, modifiers, clicks)) return true;
  const HVDoc document = HavrView::documentOfPageView(pageView);
  const Size size = getDefStampSize();
  if (!size.isClipboard && getToolType() != Stamp_K) return true;
  HVRect dragged = size.rect;
  if (!doClickAux2(pageView, x, y, dragged, dragged.right > 0 && dragged.bottom > 0)) return true;

  const PDPage page = HavrView::pageOfPageView(pageView);
  const auto rotation = int16_t(PDModel::pageRotation(page));
  HSFixedRect rect;
  HavrView::rectToPage(pageView, &dragged, &rect);
  CAgg params = CAgg::HSAtomMap{{type_K, Stamp_K},
                                {page_K, HavrView::pageNumberOfPageView(pageView)},
                                {rect_K, placeOf(rect, size.rect, page)},
                                {rotate_K, int32_t(rotation)}};
  if (size.isClipboard) {
    params[AP_K] = "#clipboard";
    params[APMoxObj_K] = appFromClipboard(PDModel::objectStore(HavrView::modelDocumentOf(document)), rotation);
  } else if (const CStamp* const stamp = CStamps()->getStampDefault()) {
    if (!stamp->getPreview(HavrView::modelDocumentOf(document))) {
      CAlert::Message(document, IDS_STAMP_NOT_DRAWN, nullptr, kAlertWrong);
      return true;
    }
    params[AP_K] = stamp->getNameAtom();  // the defaults may name that of any comment that was made the default
  }
  const Temporarily placing(placesClipboard_, size.isClipboard);
  if (const CPDAnnot* const stamp = newAnnot(document, std::move(params))) maybeSelect(document, *stamp);
  return true;
}

// --- Under the pointer -------------------------------------------------------------------------------------

void CHVStampToolBase::setOwnCursor() const {
  constexpr int32_t kCursorForDrivers = -3;
  DriverSetCursor(getDriver(), {}, kCursorForDrivers, mdGetCursor(kPlaceStampCursor));
}

bool CHVStampToolBase::adjustCursor(HVPageView pageView, int32_t x, int32_t y) {
  const HVDoc document = HavrView::documentOfPageView(pageView);
  if (!HavrViewUserInterface::permitsQuietly(document, kPermAnnotations, kPermCreate) ||
      !gCHVReviewRules->should(document, CPDFilterCategory::kFilterModify))
    return false;
  if (shouldDeferAdjustCursorToAnnot(pageView, x, y)) {
    hideGhost();
    return true;
  }
  if (std::exchange(ghostIsStale_, false)) {
    const CStamp* const stamp = CStamps()->getStampDefault();
    hideGhost();
    ghost_.UpdateAppearanceToDraw(stamp ? stamp->getOwnPreview(HavrView::modelDocumentOf(document)) : MoxObj());
  }
  setOwnCursor();
  if (ghost_.HaveValidAppearance()) showGhost(pageView, x, y);
  return true;
}

void CHVStampToolBase::showGhost(HVPageView pageView, int32_t x, int32_t y) {
  HavrView::snapDevicePoint(pageView, &x, &y, 0);
  if (ghost_.GetHVPageView() == pageView && ghost_.GetMidPoint() == CHVPoint(x, y)) return;
  ghost_.SetMidPoint({x, y});
  if (ghost_.GetHVPageView() == pageView) return ghost_.RedrawOnPageView(pageView);
  hideGhost();
  ghost_.RegisterWithPageView(pageView);
  HavrView::registerMouseProcedure(&HandleMouseUpMessage, this);
}

void CHVStampToolBase::hideGhost() {
  ghost_.UnregisterWithPageView(ghost_.GetHVPageView());
  HavrView::unregisterMouseProcedure(&HandleMouseUpMessage, this);
}

// A stamp that was pressed in the palette is let go over a page.
bool CHVStampToolBase::HandleMouseUpMessage(const HVMouseMessage* message, void* data) {
  auto& tool = *static_cast<CHVStampToolBase*>(data);
  return message->kind == HavrViewUserInterface::kMouseRelease && message->pageView == tool.ghost_.GetHVPageView() &&
         tool.isActive() && tool.runClick(message->pageView, message->x, message->y, message->modifiers, 1);
}

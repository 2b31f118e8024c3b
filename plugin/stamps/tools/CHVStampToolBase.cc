/*
 * Places a stamp by click or drag, and until then shows a ghost of it under the pointer.
 * Activation and the store's notices only mark the ghost as stale; the next adjustCursor fetches
 * the appearance and shows or hides it. doClick takes the ghost off, settles the rectangle and
 * hands newAnnot parameters that name either a stamp of the store or the clipboard's picture. The
 * ghost and a plain click both get their place from placeRound, so that they follow the same rules
 * for grid and page edge. While the ghost is up, a mouse procedure also turns a release over its
 * page into a click.
 */
#include "plugin/stamps/tools/CHVStampToolBase.h"

#include "host/api/viewer/Tools.h"
#include "plugin/appearance/geometry/HFFixedRect.h"
#include "plugin/appearance/layout/HFPDFormFromPage.h"
#include "plugin/core/Temporarily.h"
#include "plugin/core/geometry/CFPRect.h"
#include "plugin/interaction/drivers/AnnotDriverTable.h"
#include "plugin/model/types/shapes/ShapeTools.h"
#include "plugin/platform/unix/ClipboardImage.h"
#include "plugin/platform/unix/Cursors.h"
#include "plugin/platform/unix/ZStrings.h"
#include "plugin/stamps/store/CStamps.h"
#include "plugin/ui/comments/CAlert.h"
#include "plugin/ui/comments/NewComments.h"
#include "resources/strings/stamps.h"

namespace {

constexpr HSFixed kSmallestDrag = 8 * kFixedOne;  // a shorter one is a click

// The place of a stamp round that point: its corner lies on the grid, when the user wants that, and all of it on the
// page. One that the page has no room for shrinks until it fits.
CFPRect placeRound(HVPageView pageView, CFPPoint middle, const CFPRect& box) {
  middle.maybeSnapToGrid(pageView);
  const PDPage page = HavrView::pageOfPageView(pageView);
  HSFixedRect shown;
  PDModel::pageShownBox(page, &shown);
  const CFPRect room = CFPRect::fromFixed(shown);
  // The 1 keeps a small stamp from growing. A box of 400 by 200 in a room of 300 by 600 gets
  // min(1, 0.75, 3) = 0.75 and becomes 300 by 150.
  const double scale = std::min({1.0, room.width() / box.width(), room.height() / box.height()});
  // The place is in the page's own coordinates, so on a page turned by 90 or 270 degrees the sides
  // change places: a box of 200 by 100 at scale 1 reaches 50 to the left and 100 to the top.
  const bool isOnItsSide = PDModel::pageRotation(page) % 180 != 0;
  const double toLeft = scale * (isOnItsSide ? box.height() : box.width()) / 2;
  const double toTop = scale * (isOnItsSide ? box.width() : box.height()) / 2;
  // Goes from the middle to the upper left corner, snaps that, and comes back by the same
  // distance. Snapping the middle alone would leave the corner off the grid whenever half the size
  // is no multiple of its step.
  middle.offset(-toLeft, toTop).maybeSnapToGrid(pageView).offset(toLeft, -toTop);
  CFPRect place = CFPRect{middle.v, middle.h, middle.h, middle.v}.outset(toLeft, toTop);
  // Comes after the snapping, so at the edge of the page the stamp may leave the grid again.
  moveOntoPage(page, place);
  return place;
}

HSFixedRect placeOf(HVPageView pageView, const HSFixedRect& dragged, const CFPRect& box) {
  const HSFixed width = dragged.right - dragged.left, height = dragged.top - dragged.bottom;
  // A drag needs one unit on its shorter side and eight on its longer: 8 by 1 is a drag, 7 by 7
  // and 20 by 0.5 are clicks. For a click the upper left corner of the rectangle becomes the
  // middle of the stamp.
  if (std::min(width, height) >= kFixedOne && std::max(width, height) >= kSmallestDrag) return dragged;
  return placeRound(pageView, CFPPoint::fromFixed({dragged.left, dragged.top}), box).toFixedRect();
}

}  // namespace

CHVStampToolBase::CHVStampToolBase() { ghost_.SetOpacity(kFixedOne / 2); }

CHVStampToolBase::~CHVStampToolBase() {
  // This also unregisters the mouse procedure, which has this object as its data and must not be
  // called after its end.
  guarded([this] { hideGhost(); });
}

// The stamp is calculated anew, so that it shows the time of now.
void CHVStampToolBase::activate(bool persistent) {
  CHVAnnotTool::activate(persistent);
  if (const CStamp* const stamp = CStamps()->getStampDefault()) CStamps()->renewPreview(*stamp);
  // The ghost itself waits for adjustCursor, which knows the document that the appearance is to be
  // made for.
  ghostIsStale_ = true;
}

// --- Placing -----------------------------------------------------------------------------------------------

CHVStampToolBase::Size CHVStampToolBase::getDefStampSize() const {
  // The clipboard comes first when the tool wants it. Each pixel of the picture counts as one unit
  // of the box.
  if (int32_t width = 0, height = 0; useClipboard() && mdBitmapOnClipboardGetSize(width, height))
    return {{.right = double(width), .top = double(height)}, true};
  const CStamp* const stamp = getToolType() == Stamp_K ? CStamps()->getStampDefault() : nullptr;
  if (!stamp) return {};
  return {CFPRect::fromFixed(stamp->getBBox())};
}

MoxObj CHVStampToolBase::appFromClipboard(MoxDoc objects, int16_t rotation) {
  const MoxObj form = createAppearanceFromClipboard(objects, 0);
  // The form is turned against the page, by -90 on a page turned by 90, so that the picture stands
  // upright there.
  HFPDFormMakeStampAppearance(form, int16_t(-rotation));
  return form;
}

CHSText CHVStampToolBase::getSubject() {
  // Set only while doClick runs newAnnot; at other times the subject is the name of the default
  // stamp.
  if (placesClipboard_) return miGetZString(IDS_STAMP_PLACED_IMAGE);
  const CStamp* const stamp = CStamps()->getStampDefault();
  return stamp ? stamp->getDisplayName() : CHSText(nullptr);
}

bool CHVStampToolBase::doClick(HVPageView pageView, int32_t x, int32_t y, int16_t modifiers, int16_t clicks) {
  hideGhost();
  if (shouldDeferDoClickToAnnot(pageView, x, y, modifiers, clicks)) return true;
  if (!isPointOnPage(pageView, x, y)) return false;
  const HVDoc document = HavrView::documentOfPageView(pageView);
  const Size size = getDefStampSize();
  // Without a picture on the clipboard, a tool other than the Stamp tool has nothing to place, and
  // the click ends here as handled.
  if (!size.isClipboard && getToolType() != Stamp_K) return true;
  // Goes in with the stamp's size and comes back as the dragged rectangle, in the coordinates of
  // the view. Rounding up keeps a box that is narrower than one unit from counting as empty in the
  // call below.
  HVRect dragged{0, 0, int32_t(std::ceil(size.box.width())), int32_t(std::ceil(size.box.height()))};
  if (!doClickAux2(pageView, x, y, dragged, dragged.right > 0 && dragged.bottom > 0)) return true;

  const PDPage page = HavrView::pageOfPageView(pageView);
  const auto rotation = int16_t(PDModel::pageRotation(page));
  HSFixedRect rect;
  HavrView::rectToPage(pageView, &dragged, &rect);
  CAgg params = CAgg::HSAtomMap{{rect_K, placeOf(pageView, rect, size.box)}, {rotate_K, int32_t(rotation)}};
  if (size.isClipboard) {
    params[AP_K] = "#clipboard";
    params[APMoxObj_K] = appFromClipboard(PDModel::objectStore(HavrView::modelDocumentOf(document)), rotation);
  } else if (const CStamp* const stamp = CStamps()->getStampDefault()) {
    // Asked for before anything is created: a stamp that cannot be drawn for this document gives a
    // message and no annotation.
    if (!stamp->getPreview(HavrView::modelDocumentOf(document))) {
      CAlert::Message(document, IDS_STAMP_NOT_DRAWN, nullptr, kAlertWrong);
      return true;
    }
    params[AP_K] = stamp->getNameAtom();  // the defaults may name that of any comment that was made the default
  }
  const Temporarily placing(placesClipboard_, size.isClipboard);
  newAnnot(pageView, std::move(params));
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
  // The flag is cleared as it is read, so the appearance is fetched once per change and not on
  // every move of the pointer.
  if (std::exchange(ghostIsStale_, false)) {
    const CStamp* const stamp = CStamps()->getStampDefault();
    // The ghost leaves the page before its appearance changes; showGhost then registers it anew.
    hideGhost();
    ghost_.UpdateAppearanceToDraw(stamp ? stamp->getOwnPreview(HavrView::modelDocumentOf(document)) : MoxObj());
  }
  setOwnCursor();
  if (!isPointOnPage(pageView, x, y))
    hideGhost();
  else if (ghost_.HaveValidAppearance())
    showGhost(pageView, x, y);
  return true;
}

void CHVStampToolBase::showGhost(HVPageView pageView, int32_t x, int32_t y) {
  const CStamp* const stamp = CStamps()->getStampDefault();
  const CFPRect box = stamp ? CFPRect::fromFixed(stamp->getBBox()) : CFPRect();
  const CHVPoint middle(pageView, placeRound(pageView, CHVPoint(x, y).toUserSpace(pageView), box).center());
  // With the grid on, many moves of the pointer lead to the same place, and these end here without
  // a redraw.
  if (ghost_.GetHVPageView() == pageView && ghost_.GetMidPoint() == middle) return;
  ghost_.SetMidPoint(middle);
  if (ghost_.GetHVPageView() == pageView) return ghost_.RedrawOnPageView(pageView);
  // Must precede the registration, because it unregisters whatever page view the ghost has, and
  // the mouse procedure as well.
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
  // The release has to be over the page view that shows the ghost, so a release elsewhere is left
  // to others. The click itself stands last in the chain and runs only when all the other
  // conditions hold; its result tells the host whether the message was used.
  return message->kind == HavrViewUserInterface::kMouseRelease && message->pageView == tool.ghost_.GetHVPageView() &&
         tool.isActive() && tool.runClick(message->pageView, message->x, message->y, message->modifiers, 1);
}

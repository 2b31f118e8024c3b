/*
 * Shows a form over a page view by way of the host's floating effects. The base class hands the
 * host a table of functions that lead back to the object; the derived class answers them with a
 * position and a picture. A new form, size or zoom just sets a flag, and the next request for the
 * position measures again and discards the kept drawing. Drawing then blends from an offscreen,
 * which is filled anew when it lacks a part that can be seen.
 */
#include "plugin/interaction/dragging/CHVAPFloatingEffect.h"

#include "host/api/Mox.h"
#include "host/api/Notifications.h"
#include "host/api/PDModel.h"
#include "plugin/core/HostExceptions.h"
#include "plugin/core/PluginIdentity.h"
#include "plugin/viewer/CHVRect.h"
#include "plugin/viewer/HFHVDraw.h"
#include "plugin/viewer/HVRect.h"

using namespace HavrViewUserInterface;

namespace {

constexpr int32_t kPicturesChangedSize = 0x02 | 0x08;
constexpr int32_t kMargin = 200;  // pixels of a picture beyond the edge of the view that are kept for its next moves

}  // namespace

// The host gets the object as a plain pointer to this base class, and the table casts it back to
// the same type, so the virtual calls reach the derived class. The table is static and thus
// outlasts each effect.
CHVFloatingEffect::CHVFloatingEffect() {
  static constexpr auto self = [](void* effect) { return static_cast<CHVFloatingEffect*>(effect); };
  static const HVFloatingEffectProcedures sCHVFloatingEffectFTab{
      .destroy = [](void* effect) { self(effect)->effect_ = nullptr; },
      .draw = [](void* effect, HVCanvas canvas, const HVRect* position) { self(effect)->DoDraw(canvas, *position); },
      .getPosition = [](void* effect) { return self(effect)->DoGetPosition(); }};
  newFloatingEffect(this, &sCHVFloatingEffectFTab, &effect_, &operations_);
}

CHVFloatingEffect::~CHVFloatingEffect() {
  // Null once the host has ended the effect itself, so it is not destroyed a second time.
  if (effect_) operations_->destroy(effect_);
}

void CHVFloatingEffect::RegisterWithPageView(HVPageView pageView) {
  if (effect_) operations_->attach(effect_, pageView);
}

void CHVFloatingEffect::UnregisterWithPageView(HVPageView pageView) {
  if (effect_) operations_->detach(effect_, pageView);
}

void CHVFloatingEffect::RedrawOnPageView(HVPageView pageView) {
  if (effect_) operations_->redraw(effect_, pageView);
}

// --- A form ------------------------------------------------------------------------------------------------

CHVAPFloatingEffect::CHVAPFloatingEffect(bool turnWithPage) : turnsWithPage_(turnWithPage) {
  Notifications::pageViewDidChange.listen(gExtensionID, &MaybeFlagReMeasure, this);
  Notifications::documentWillClose.listen(gExtensionID, &HVDocWillCloseCallback, this);
}

CHVAPFloatingEffect::~CHVAPFloatingEffect() {
  freeOffscreen();
  // Must name the same function and data as the constructor did, else a later notification would
  // reach a dead object.
  Notifications::pageViewDidChange.stopListening(gExtensionID, &MaybeFlagReMeasure, this);
  Notifications::documentWillClose.stopListening(gExtensionID, &HVDocWillCloseCallback, this);
}

// Draws nothing by itself: the caller asks for a redraw with RedrawOnPageView.
void CHVAPFloatingEffect::UpdateAppearanceToDraw(MoxObj form) {
  form_ = form;
  needsMeasure_ = true;
}

bool CHVAPFloatingEffect::HaveValidAppearance() const { return Mox::objectType(form_) == kMoxStream; }

void CHVAPFloatingEffect::ForceDimensions(int32_t width, int32_t height) {
  // Adds to the flag, so that a measurement still due for a new form is not lost when the size
  // stays the same.
  needsMeasure_ |= width != width_ || height != height_;
  sizeIsForced_ = true;
  width_ = width;
  height_ = height;
}

void CHVAPFloatingEffect::RegisterWithPageView(HVPageView pageView) {
  if (pageView_) return;
  pageView_ = pageView;
  CHVFloatingEffect::RegisterWithPageView(pageView);
}

void CHVAPFloatingEffect::UnregisterWithPageView(HVPageView pageView) {
  if (!pageView_ || pageView_ != pageView) return;
  CHVFloatingEffect::UnregisterWithPageView(pageView);
  pageView_ = {};
  // The next page view may have another zoom or rotation.
  needsMeasure_ = true;
}

void CHVAPFloatingEffect::measure() {
  needsMeasure_ = false;
  // Happens for a forced size too, since the form may have changed while its size did not.
  drawnPart_.reset();
  const int32_t pageRotation = PDModel::pageRotation(HavrView::pageOfPageView(pageView_));
  rotation_ = turnsWithPage_ ? pageRotation : 0;
  if (sizeIsForced_) return;
  const HSFixedRect box = HaveValidAppearance() ? GetMatrixTransformedBBox(form_) : HSFixedRect();
  const CHVRect onPage(pageView_, CFPRect::fromFixed(box));  // turned with the page
  width_ = onPage.width();
  height_ = onPage.height();
  // An upright form on a page turned sideways was measured lying down: 30 by 80 pixels become 80
  // by 30. A form that turns with the page has a difference of 0 and keeps its size.
  if ((pageRotation - rotation_) % 180 != 0) std::swap(width_, height_);
}

HVRect CHVAPFloatingEffect::DoGetPosition() {
  if (needsMeasure_ && pageView_) measure();
  // The far edges are added to the near ones rather than halved too, so an odd width keeps all its
  // pixels: 5 pixels round 100 run from 98 to 103.
  const int32_t left = middle_.x - width_ / 2, top = middle_.y - height_ / 2;
  return {left, top, left + width_, top + height_};
}

void CHVAPFloatingEffect::DoDraw(HVCanvas canvas, const HVRect& position) {
  HVRect view, seen;
  HavrView::visibleArea(pageView_, &view);
  // From here on the view is in the coordinates of the picture. A picture at -300 in a view from 0
  // to 800 sees it from 300 to 1100.
  HVRectOffset(view, -position.left, -position.top);
  const HVRect picture{0, 0, width_, height_};
  if (!HaveValidAppearance() || !HVRectIntersect(picture, view, &seen)) return;
  if (!drawnPart_ || !RectInHVRect(seen, *drawnPart_)) {
    // A negative inset enlarges. In that example a picture 1000 wide is kept from 100 to 1000, so
    // small moves need no new drawing.
    HVRectInset(view, -kMargin, -kMargin);
    HVRectIntersect(picture, view, &seen);
    drawPart(canvas, seen);
  }
  // The offscreen holds the part at its own origin, while the target is moved back to the place of
  // the picture in the view.
  HVRect source = *drawnPart_, target = *drawnPart_;
  HVRectOffset(source, -source.left, -source.top);
  HVRectOffset(target, position.left, position.top);
  // The opacity is applied here and not in the offscreen, so a change of it keeps the drawing.
  blendOffscreen(offscreenCanvas_, &source, opacity_, canvas, &target);
}

void CHVAPFloatingEffect::drawPart(HVCanvas target, const HVRect& part) {
  const HVRect needed{0, 0, part.right - part.left, part.bottom - part.top};
  HVRect bounds;
  if (offscreen_) offscreenBounds(offscreen_, &bounds);
  // An offscreen that is large enough is used again; a smaller one makes way for one of the needed
  // size.
  if (!RectInHVRect(needed, bounds)) freeOffscreen();
  if (!offscreen_) offscreen_ = newOffscreen(&needed);
  if (!offscreenCanvas_) offscreenCanvas_ = newOffscreenCanvas(offscreen_);
  prepareOffscreen(target, &part, offscreenCanvas_, &needed);
  // The form is laid over its full size but shifted, so that the wanted part falls on the
  // offscreen: with a part from 100 on, a width of 1000 runs from -100 to 900.
  const HVRect whole{-part.left, -part.top, width_ - part.left, height_ - part.top};
  drawForm(offscreenCanvas_, form_, &whole, rotation_, 0);
  drawnPart_ = part;
}

void CHVAPFloatingEffect::freeOffscreen() {
  drawnPart_.reset();
  // The canvas goes before the offscreen that it draws on. Both pointers are cleared, so calling
  // this twice does no harm.
  if (offscreenCanvas_) freeOffscreenCanvas(std::exchange(offscreenCanvas_, nullptr));
  if (offscreen_) HavrViewUserInterface::freeOffscreen(std::exchange(offscreen_, nullptr));
}

void CHVAPFloatingEffect::MaybeFlagReMeasure(HVPageView pageView, int32_t flags, void* data) {
  CHVAPFloatingEffect& effect = *static_cast<CHVAPFloatingEffect*>(data);
  if (!(flags & kPicturesChangedSize) || pageView != effect.pageView_) return;
  effect.needsMeasure_ = true;
  effect.RedrawOnPageView(pageView);
}

void CHVAPFloatingEffect::HVDocWillCloseCallback(HVDoc document, void* data) {
  CHVAPFloatingEffect& effect = *static_cast<CHVAPFloatingEffect*>(data);
  // Lets go of the page view while it can still be asked for its document.
  if (effect.pageView_ && HavrView::documentOfPageView(effect.pageView_) == document)
    effect.UnregisterWithPageView(effect.pageView_);
}

#include "plugin/interaction/dragging/DragGhost.h"

#include "plugin/appearance/layout/CLayout.h"
#include "plugin/core/HostExceptions.h"
#include "plugin/viewer/CHVRect.h"

namespace {

constexpr int kFormsInScratch = 200;  // then it makes way for a new one: a drag may go on for any time
constexpr int32_t kPadding = 2;       // pixels, so that the thinnest line along the edge is not cut off

}  // namespace

DragGhost::DragGhost(HVPageView pageView, HSFixed opacity) : pageView_(pageView) { effect_.SetOpacity(opacity); }

DragGhost::~DragGhost() {
  guarded([this] {
    effect_.UnregisterWithPageView(pageView_);
    closeScratch();
  });
}

void DragGhost::closeScratch() {
  effect_.UpdateAppearanceToDraw({});
  if (scratch_) PDModel::closeDocument(std::exchange(scratch_, {}));
}

// The box of the form is made of whole pixels, so that the ghost lies exactly where the comment will.
void DragGhost::show(CLayout& layout, CFPPoint offset) {
  CHVRect pixels(pageView_, CFPRect::fromFixed(layout.getAdjustedBBox()));
  pixels = HVRect{pixels.left - kPadding, pixels.top - kPadding, pixels.right + kPadding, pixels.bottom + kPadding};
  box_ = pixels.toUserSpace(pageView_);
  layout.setBBox(box_.toFixedRect());

  if (++forms_ % kFormsInScratch == 0) closeScratch();
  if (!scratch_) scratch_ = PDModel::newDocument();
  effect_.UpdateAppearanceToDraw(layout.createStream(PDModel::objectStore(scratch_)));
  effect_.ForceDimensions(pixels.width(), pixels.height());
  moveTo(offset);
}

void DragGhost::moveTo(CFPPoint offset) {
  const CHVRect place(pageView_, CFPRect(box_).offset(offset.h, offset.v));
  effect_.SetMidPoint({place.left + place.width() / 2, place.top + place.height() / 2});
  effect_.RegisterWithPageView(pageView_);
  effect_.RedrawOnPageView(pageView_);
}

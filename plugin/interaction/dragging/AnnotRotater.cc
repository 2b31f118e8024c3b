/*
 * Turns a mouse drag into a rotation, which is written once, after the button is released. Each
 * step works out the angle between press and pointer, has the comment lay itself out at that angle
 * and shows the layout as a ghost. Until the loop ends the comment keeps its stored rotation, so a
 * cancelled drag has nothing to take back.
 */
#include "plugin/interaction/dragging/AnnotRotater.h"

#include <array>

#include "plugin/appearance/geometry/HFFixedMatrix.h"
#include "plugin/appearance/layout/CLayout.h"
#include "plugin/core/geometry/HFFixedNumber.h"
#include "plugin/interaction/dragging/DragGhost.h"
#include "plugin/interaction/dragging/DragTracking.h"
#include "plugin/model/CPDAnnot.h"
#include "plugin/ui/comments/AnnotConstrain.h"
#include "plugin/viewer/CHVRect.h"

namespace {

// The centre goes to the origin before the turn and back after it, else the box would swing round
// the origin of the page.
HSFixedQuad outlineOf(const CPDRectRotatePair& place) {
  const CFPRect rect = CFPRect::fromFixed(place.rect);
  const HSFixedPoint centre = rect.center().toFixedPoint();
  HSFixedMatrix matrix;
  HFFixedMatrixTranslate(matrix, HFFixedDifference(0, centre.h), HFFixedDifference(0, centre.v));
  HFFixedMatrixRotate(matrix, place.rotation);
  HFFixedMatrixTranslate(matrix, centre.h, centre.v);
  return HFFixedMatrixTransformQuad(matrix, rect.toFixedQuad());
}

// Answers the angle of a drag: how far up and to the left the pointer has gone on the screen, on a turned page, too.
// With Shift, it makes the whole rotation a multiple of 45 degrees; that is rounded towards zero.
double getDegrees(const CFPPoint& point, const CFPPoint& start, int32_t rotation, int32_t pageRotation) {
  const double h = point.h - start.h, v = point.v - start.v;
  const double degrees = std::array{v - h, -h - v, h - v, h + v}[std::size_t(pageRotation / 90 % 4)];
  // A comment at 10 degrees that is dragged by 30 gives 62 / 45 * 45 - 10 = 35, so it ends at 45.
  return isShiftHeld() ? int32_t(degrees + rotation + 22.5) / 45 * 45 - rotation : degrees;
}

}  // namespace

bool AnnotRotater::run() {
  CPDRectRotatePair place = annot_->getRectRotatePair();
  const HSFixedQuad outline = outlineOf(place);
  const CFPPoint start = press_.toUserSpace(pageView_);
  const int32_t pageRotation = PDModel::pageRotation(HavrView::pageOfPageView(pageView_));
  double degrees = 0;
  {
    const DragInfoPanel info(pageView_);
    info.show(CHVRect(pageView_, CFPRect::fromFixed(place.rect)));
    DragGhost ghost(pageView_);
    const bool isReleased = followDrag(pageView_, press_, [&](CHVPoint pointer) {
      // Back on the pixel of the press nothing turns, even with Shift, which would take a comment
      // at 10 degrees to 0.
      const bool isBack = pointer == CHVPoint(pageView_, start);
      degrees = isBack ? 0 : getDegrees(pointer.toUserSpace(pageView_), start, place.rotation, pageRotation);
      CLayout layout;
      annot_->doInRotateLayout(layout, degrees, &outline);
      ghost.show(layout);
    });
    if (!isReleased || int32_t(degrees) == 0) return false;
  }
  // Full turns drop out: a drag of 400.7 degrees adds 40.
  place.rotation = int16_t(place.rotation + int32_t(degrees) % 360);
  annot_->setRectRotatePair(place);
  return true;
}

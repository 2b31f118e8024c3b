// Where a dragged point may go: it stays on the page view's current page, follows straight lines or squares from the
// anchor of the drag while Shift is held, and snaps to the grid when the user wants that.
//
// All points are in device space. One that lies on the anchor is left as it is.
#pragma once

#include <cstdint>

#include "plugin/core/geometry/CFPRect.h"
#include "plugin/viewer/CHVPoint.h"

enum ShiftKeyConstraintPolicy : int32_t {
  ShiftConstrainNone = 0,
  ShiftConstrain45 = 1,
  ShiftConstrain90 = 2,
  ShiftConstrainSquare = 3,
};

bool isShiftHeld();

void AnnotConstrain(HVPageView pageView, int32_t& x, int32_t& y);
// With Shift, the point goes onto the nearest of eight directions.
void AnnotConstrain45(HVPageView pageView, int32_t anchorX, int32_t anchorY, int32_t& x, int32_t& y);
// The point goes horizontally or vertically from the anchor, and off the grid; with Shift as in AnnotConstrain45.
void AnnotConstrain90(HVPageView pageView, int32_t anchorX, int32_t anchorY, int32_t& x, int32_t& y);
// With Shift the longer side is cut to the shorter one.
void AnnotConstrainSquare(HVPageView pageView, int32_t anchorX, int32_t anchorY, int32_t& x, int32_t& y);

// The point as it is after that one of the four functions which the policy names.
CHVPoint AnnotConstrainBy(ShiftKeyConstraintPolicy policy, HVPageView pageView, CHVPoint anchor, CHVPoint point);

CFPRect cropBoxOfCurrentPage(HVPageView pageView);

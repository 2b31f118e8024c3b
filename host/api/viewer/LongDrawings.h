// Comments that are not drawn here: they have too many points, or lie further out on their page than fixed-point
// numbers reach.
#pragma once

#include "host/api/PDModel.h"

namespace PDModel {

// Whoever looks at all points of a comment asks first: to draw it, and to find it under the pointer. Without room it
// can be read, answered and deleted, but nobody moves it, gives it another look or copies it.
HOST_OPERATION(gPDModelHFT, 1936, hasRoomForDrawing, bool(PDAnnot annotation));

// Call this for what a person or a script here has made or changed: that is drawn in any case, unless it lies too far
// out.
HOST_OPERATION(gPDModelHFT, 1939, makeRoomForDrawing, void(PDAnnot annotation));

}  // namespace PDModel

// This is raised by whatever would write a place that is only the furthest that can be told.
inline constexpr int32_t kErrorOutOfReach = 0x4003007B;

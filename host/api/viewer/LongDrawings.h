// Comments that have too many points to be drawn.
#pragma once

#include "host/api/PDModel.h"

namespace PDModel {

// Whoever looks at all points of a comment asks first: to draw it, and to find it under the pointer. Without room it
// can be read, answered and deleted, but nobody moves it, gives it another look or copies it.
inline constexpr HostOperation<&gPDModelHFT, 1936, bool(PDAnnot annotation)> hasRoomForDrawing{"hasRoomForDrawing"};

// For what a person or a script here has made or changed: that is drawn in any case.
inline constexpr HostOperation<&gPDModelHFT, 1939, void(PDAnnot annotation)> makeRoomForDrawing{"makeRoomForDrawing"};

}  // namespace PDModel

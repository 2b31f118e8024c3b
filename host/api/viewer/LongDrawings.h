// Comments that have too many points to be drawn.
#pragma once

#include "host/api/PDModel.h"

namespace PDModel {

// Whoever looks at all points of a comment asks first: to draw it for a file that has no appearance for it, and to find
// it under the pointer. What a person changes is drawn in any case.
inline constexpr HostOperation<&gPDModelHFT, 1936, bool(PDAnnot annotation)> hasRoomForDrawing{"hasRoomForDrawing"};

}  // namespace PDModel

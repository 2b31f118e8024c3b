// Outlines and handles that show that a comment is selected, given in user space of a page. The host draws them over
// the comments, at the same size whatever the zoom, and tells which of them lies under a point.
#pragma once

#include "host/api/HavrViewUserInterface.h"

using HVSelectionVisual = struct HVSelectionVisualRec*;

// The effect of dragging a handle. Top and bottom are those of user space.
enum HVDragHandleType : int32_t {
  kHVDragTopLeft = 0,
  kHVDragTopRight = 1,
  kHVDragBottomLeft = 2,
  kHVDragBottomRight = 3,
  kHVDragLeft = 4,
  kHVDragRight = 5,
  kHVDragTop = 6,
  kHVDragBottom = 7,
  kHVDragVertex = 8,
  kHVDragBody = 9,
  kHVDragRotate = 10,
  kHVDragNone = 0x7FFFFFFF,
};

namespace HavrViewUserInterface {

// Makes a visual for a comment on its page. Where the comment keeps its size or stays upright on the screen, so does
// the visual.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 703, newSelectionVisual, HVSelectionVisual(PDAnnot annotation));
// This may be called also after the document has closed.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 704, destroySelectionVisual, void(HVSelectionVisual visual));
// Shows what was given until now.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 706, completeVisual, void(HVSelectionVisual visual));
// Adds a line through the points to those that the visual has already.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 707, setVisualOutline,
               void(HVSelectionVisual visual, int32_t count, const double* x, const double* y));
// Answers its id, never 0. The handle is neither seen nor hit until it is shown.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 708, addVisualHandle,
               int32_t(HVSelectionVisual visual, HVDragHandleType type, double x, double y));
HOST_OPERATION(gHavrViewUserInterfaceHFT, 710, showVisualHandle,
               void(HVSelectionVisual visual, int32_t handle, bool show));
// Answers the id of the nearest handle under the device point, or 0.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 713, visualHandleAtPoint,
               int32_t(HVSelectionVisual visual, HVPageView pageView, int32_t x, int32_t y));
// Tests the lines of setVisualOutline; quadrilaterals are never hit.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 714, visualOutlineIsHit,
               bool(HVSelectionVisual visual, HVPageView pageView, int32_t x, int32_t y, int32_t tolerance));
// Sets the outlines of marked text, in place of those given before.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 716, setVisualQuads,
               void(HVSelectionVisual visual, int32_t count, const HSFixedQuad* quads));

}  // namespace HavrViewUserInterface

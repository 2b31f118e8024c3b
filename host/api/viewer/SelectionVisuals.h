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
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 703, HVSelectionVisual(PDAnnot annotation)>
    newSelectionVisual{"newSelectionVisual"};
// This may be called also after the document has closed.
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 704, void(HVSelectionVisual visual)> destroySelectionVisual{
    "destroySelectionVisual"};
// Shows what was given until now.
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 706, void(HVSelectionVisual visual)> completeVisual{
    "completeVisual"};
// Adds a line through the points to those that the visual has already.
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 707,
                               void(HVSelectionVisual visual, int32_t count, const double* x, const double* y)>
    setVisualOutline{"setVisualOutline"};
// Answers its id, never 0. The handle is neither seen nor hit until it is shown.
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 708,
                               int32_t(HVSelectionVisual visual, HVDragHandleType type, double x, double y)>
    addVisualHandle{"addVisualHandle"};
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 710,
                               void(HVSelectionVisual visual, int32_t handle, bool show)>
    showVisualHandle{"showVisualHandle"};
// Answers the id of the nearest handle under the device point, or 0.
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 713,
                               int32_t(HVSelectionVisual visual, HVPageView pageView, int32_t x, int32_t y)>
    visualHandleAtPoint{"visualHandleAtPoint"};
// Tests the lines of setVisualOutline; quadrilaterals are never hit.
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 714,
                               bool(HVSelectionVisual visual, HVPageView pageView, int32_t x, int32_t y,
                                    int32_t tolerance)>
    visualOutlineIsHit{"visualOutlineIsHit"};
// Sets the outlines of marked text, in place of those given before.
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 716,
                               void(HVSelectionVisual visual, int32_t count, const HSFixedQuad* quads)>
    setVisualQuads{"setVisualQuads"};

}  // namespace HavrViewUserInterface

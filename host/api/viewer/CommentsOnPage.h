// Comments on a page view: which one lies under a point, who gets a click there, and tool tips.
//
// The host finds a comment from the top layer down, by the view box and the hit test of its handler (HVAnnotHandler.h).
#pragma once

#include "host/api/HavrViewUserInterface.h"

// Numbers for HavrView::standardCursor that belong to comments.
enum HVCommentCursor : int32_t {
  kCursorLeftRight = 33,
  kCursorUpDown = 35,
  kCursorCross = 1000,
  kCursorNotHere = 1118,
  kCursorFallingDiagonal = 1204,
  kCursorRisingDiagonal = 1205,
  kCursorPointAtComment = 1206,
  kCursorKneeSideways = 1214,  // of a callout
  kCursorKneeUpDown = 1215,
  kCursorMoveComment = 1217,
  kCursorLeader = 1303,  // of a dimension line
};

namespace HavrView {

// Draws an appearance in a handler's drawEx. The matrix maps the form to the device; nothing is drawn outside the
// rectangle.
inline constexpr HostOperation<
    &gHavrViewHFT, 417, void(HVPageView pageView, MoxObj form, const HVRect* rectangle, const HSFixedMatrix* matrix)>
    drawAppearance{"drawAppearance"};
// Finds the topmost comment. It asks for no appearance, so that it may be called while one is asked for.
inline constexpr HostOperation<&gHavrViewHFT, 426, bool(HVPageView pageView, int32_t x, int32_t y, PDAnnot* annotation)>
    annotationAtPoint{"annotationAtPoint"};
// Finds annotations of the subtype also below others, and also when the subtype is no comment, such as "Widget".
inline constexpr HostOperation<&gHavrViewHFT, 440, bool(HVPageView pageView, int32_t x, int32_t y, HSAtom subtype)>
    subtypeIsAtPoint{"subtypeIsAtPoint"};
inline constexpr int32_t kCommentMarginMetric = 24;  // pixels round a comment in which its handles lie
inline constexpr HostOperation<&gHavrViewHFT, 560, int32_t(int32_t number)> metric{"metric"};

}  // namespace HavrView

namespace HavrViewUserInterface {

// This is harmless when no tool tip is shown, and when the page view is gone.
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 383, void(HVPageView pageView)> hideTooltip{"hideTooltip"};
// Shows a tool tip at the pointer, once it has rested: the header, a line, the body. Both are runs of rich text
// (HavrTextServices.h), may be empty, and stay the caller's.
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 561,
                               void(HVPageView pageView, HSCabinet header, HSCabinet body)>
    showTooltip{"showTooltip"};

// Lets the comment under the point set the cursor. False when there is none, or it does not answer to that tool.
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 542,
                               bool(HVPageView pageView, HSAtom toolType, int32_t x, int32_t y)>
    commentTakesCursor{"commentTakesCursor"};
// Hands the click to the comment under the point; when this returns, a drag of the comment is over. False when there is
// none, or it does not answer to that tool.
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 543,
                               bool(HVPageView pageView, HSAtom toolType, int32_t x, int32_t y, int32_t modifiers,
                                    int32_t clicks)>
    commentTakesClick{"commentTakesClick"};

// A drawing tool draws over a comment once the pointer has stayed on it for three delays. Hovering is tracked while the
// pointer is on a comment that is not selected; the value is the time since it came there.
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 566, bool(HVPageView pageView)> hoverIsTracked{
    "hoverIsTracked"};
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 622, uint32_t(HVPageView pageView)> hoverValue{"hoverValue"};
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 623, uint32_t()> hoverDelay{"hoverDelay"};  // in 1/60 s
// Asks the tool and the comment under the pointer for the cursor again.
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 624, void()> readjustCursor{"readjustCursor"};

// Answers 1 to 4 for the corners, clockwise from the top left; 5 to 8 for the middles of the edges, clockwise from the
// top; 0 for none.
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 606,
                               int32_t(const HVRect* rectangle, int32_t x, int32_t y, int32_t threshold)>
    rectHandleAtPoint{"rectHandleAtPoint"};
// True when the point lies in the annotation's rectangle, or at most so many pixels beside it.
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 702,
                               bool(HVPageView pageView, PDAnnot annotation, int32_t x, int32_t y, int32_t tolerance)>
    shapeIsHit{"shapeIsHit"};

}  // namespace HavrViewUserInterface

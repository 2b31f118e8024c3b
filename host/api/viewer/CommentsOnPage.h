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
HOST_OPERATION(gHavrViewHFT, 417, drawAppearance,
               void(HVPageView pageView, MoxObj form, const HVRect* rectangle, const HSFixedMatrix* matrix));
// Finds the topmost comment. It asks for no appearance, so that it may be called while one is asked for.
HOST_OPERATION(gHavrViewHFT, 426, annotationAtPoint,
               bool(HVPageView pageView, int32_t x, int32_t y, PDAnnot* annotation));
// Finds annotations of the subtype also below others, and also when the subtype is no comment, such as "Widget".
HOST_OPERATION(gHavrViewHFT, 440, subtypeIsAtPoint, bool(HVPageView pageView, int32_t x, int32_t y, HSAtom subtype));
inline constexpr int32_t kCommentMarginMetric = 24;  // pixels round a comment in which its handles lie
HOST_OPERATION(gHavrViewHFT, 560, metric, int32_t(int32_t number));

}  // namespace HavrView

namespace HavrViewUserInterface {

// This is harmless when no tool tip is shown, and when the page view is gone.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 383, hideTooltip, void(HVPageView pageView));
// Shows a tool tip at the pointer, once it has rested: the header, a line, the body. Both are runs of rich text
// (HavrTextServices.h), may be empty, and stay the caller's.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 561, showTooltip,
               void(HVPageView pageView, HSCabinet header, HSCabinet body));

// Lets the comment under the point set the cursor. False when there is none, or it does not answer to that tool.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 542, commentTakesCursor,
               bool(HVPageView pageView, HSAtom toolType, int32_t x, int32_t y));
// Hands the click to the comment under the point; when this returns, a drag of the comment is over. False when there is
// none, or it does not answer to that tool.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 543, commentTakesClick,
               bool(HVPageView pageView, HSAtom toolType, int32_t x, int32_t y, int32_t modifiers, int32_t clicks));

// A drawing tool draws over a comment once the pointer has stayed on it for three delays. Hovering is tracked while the
// pointer is on a comment that is not selected; the value is the time since it came there.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 566, hoverIsTracked, bool(HVPageView pageView));
HOST_OPERATION(gHavrViewUserInterfaceHFT, 622, hoverValue, uint32_t(HVPageView pageView));
HOST_OPERATION(gHavrViewUserInterfaceHFT, 623, hoverDelay, uint32_t());  // in 1/60 s
// Asks the tool and the comment under the pointer for the cursor again.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 624, readjustCursor, void());

// Answers 1 to 4 for the corners, clockwise from the top left; 5 to 8 for the middles of the edges, clockwise from the
// top; 0 for none.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 606, rectHandleAtPoint,
               int32_t(const HVRect* rectangle, int32_t x, int32_t y, int32_t threshold));
// True when the point lies in the annotation's rectangle, or at most so many pixels beside it.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 702, shapeIsHit,
               bool(HVPageView pageView, PDAnnot annotation, int32_t x, int32_t y, int32_t tolerance));

}  // namespace HavrViewUserInterface

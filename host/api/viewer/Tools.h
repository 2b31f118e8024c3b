// Services of the viewer for tools that follow a drag.
//
// A drag runs inside the tool's doClick, in a loop over HavrView::mouseButtonHeld or
// HavrViewUserInterface::nextMouseEvent. The pointer and the modifier keys that such a loop reads follow the events in
// their order, however late the loop comes to read them: it sees the place of the release before it hears of the
// release. What the loop leaves unread is handled afterwards.
//
// While a floating effect is attached or the info panel is locked, the page scrolls when the pointer is at its edge or
// the wheel turns. Such loops keep their points in user space. The page view's current page stays the same.
#pragma once

#include "host/api/HavrViewUserInterface.h"

enum HVInfoPanelMode : int32_t { kInfoPanelLock = 0, kInfoPanelUnlock = 1, kInfoPanelShowRect = 2 };

namespace HavrView {

// Between lock and unlock, the place and size of the device rectangle show below the pages.
HOST_OPERATION(gHavrViewHFT, 382, updateInfoPanel, void(HVPageView pageView, int32_t mode, const HVRect* rectangle));
// Does the same as snapToGrid, for a point in device space.
HOST_OPERATION(gHavrViewHFT, 433, snapDevicePoint, void(HVPageView pageView, int32_t* x, int32_t* y, int32_t mode));
// Answers the rectangle from the start towards the point, inside the clip. With Shift among the modifiers it has the
// proportions of `startRectangle`.
HOST_OPERATION(gHavrViewHFT, 437, draggedRect,
               HVRect(HVPageView pageView, int32_t startX, int32_t startY, int32_t x, int32_t y,
                      const HVRect* startRectangle, int32_t modifiers, const HVRect* clip));

}  // namespace HavrView

namespace HavrViewUserInterface {

// nextMouseEvent answers this between two clicks, when somebody pressed beside the pages, wants to save or close the
// document, or opens another one. The loop is to end, and then that event counts.
inline constexpr HVMouseEvent kPressElsewhere{6};

// Draws one line of text in the font of the interface; (x, y) is its top left corner, the size is in points.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 134, drawText,
               void(HVCanvas canvas, HSText text, int32_t size, int32_t x, int32_t y));
HOST_OPERATION(gHavrViewUserInterfaceHFT, 138, measureText,
               void(HVCanvas canvas, HSText text, int32_t size, int32_t* width, int32_t* height));
// True when tools outline the word or structure element that a new comment would be tied to. It is the preference
// "HVGeneral"/"ShowMigrationAnchor", off at first.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 582, showsMigrationAnchor, bool());

}  // namespace HavrViewUserInterface

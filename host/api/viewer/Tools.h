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
inline constexpr HostOperation<&gHavrViewHFT, 382, void(HVPageView pageView, int32_t mode, const HVRect* rectangle)>
    updateInfoPanel{"updateInfoPanel"};
// Does the same as snapToGrid, for a point in device space.
inline constexpr HostOperation<&gHavrViewHFT, 433, void(HVPageView pageView, int32_t* x, int32_t* y, int32_t mode)>
    snapDevicePoint{"snapDevicePoint"};
// Answers the rectangle from the start towards the point, inside the clip. With Shift among the modifiers it has the
// proportions of `startRectangle`.
inline constexpr HostOperation<&gHavrViewHFT, 437,
                               HVRect(HVPageView pageView, int32_t startX, int32_t startY, int32_t x, int32_t y,
                                      const HVRect* startRectangle, int32_t modifiers, const HVRect* clip)>
    draggedRect{"draggedRect"};

}  // namespace HavrView

namespace HavrViewUserInterface {

// nextMouseEvent answers this between two clicks, when somebody pressed beside the pages, wants to save or close the
// document, or opens another one. The loop is to end, and then that event counts.
inline constexpr HVMouseEvent kPressElsewhere{6};

// Draws one line of text in the font of the interface; (x, y) is its top left corner, the size is in points.
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 134,
                               void(HVCanvas canvas, HSText text, int32_t size, int32_t x, int32_t y)>
    drawText{"drawText"};
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 138,
                               void(HVCanvas canvas, HSText text, int32_t size, int32_t* width, int32_t* height)>
    measureText{"measureText"};
// True when tools outline the word or structure element that a new comment would be tied to. It is the preference
// "HVGeneral"/"ShowMigrationAnchor", off at first.
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 582, bool()> showsMigrationAnchor{"showsMigrationAnchor"};

}  // namespace HavrViewUserInterface

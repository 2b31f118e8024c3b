// More about toolbars and their buttons than HavrView.h has: their places, buttons that draw themselves or hold
// views, and their menus.
#pragma once

#include "host/api/HavrViewUserInterface.h"
#include "host/api/views/HVView.h"

// The places where documents are shown.
enum HVToolbarMode : int32_t { kToolbarInViewer = 0, kToolbarInBrowser = 1 };

struct HVToolbarLayout {
  uint32_t size = sizeof(HVToolbarLayout);
  int32_t row = 1;  // the main toolbar is in row 0; the rows go downwards
};

namespace HavrView {

// A toolbar with a layout for one mode only does not show in the other.
inline constexpr HostOperation<&gHavrViewHFT, 534, void(const char* name, int32_t mode, const HVToolbarLayout* layout)>
    setToolbarLayout{"setToolbarLayout"};
// Answers the icon of the toolbar's first button; null when there is none.
inline constexpr HostOperation<&gHavrViewHFT, 1135, HVIconBundle(HVToolbar toolbar)> toolbarIcon{"toolbarIcon"};
// Answers a new item that shows and hides the toolbar.
inline constexpr HostOperation<&gHavrViewHFT, 1136, HVMenuItem(HVToolbar toolbar)> toolbarMenuItem{"toolbarMenuItem"};
// Answers a new item that acts as the button. It opens a submenu for a button with a menu, and, when wanted, with a
// flyout.
inline constexpr HostOperation<&gHavrViewHFT, 1142, HVMenuItem(HVToolButton button, bool withFlyout)>
    newMenuItemOfButton{"newMenuItemOfButton"};

}  // namespace HavrView

namespace HavrViewUserInterface {

// State 1 is the normal icon, any other the disabled one. The colour, if any, fills the icon's swatch.
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 323,
                               void(HVCanvas canvas, HVIconBundle icon, int32_t state, int32_t x, int32_t y,
                                    const PDColorValue* color)>
    drawIcon{"drawIcon"};
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 341,
                               void(HVCanvas canvas, HVIconBundle icon, int32_t* width, int32_t* height)>
    measureIcon{"measureIcon"};

// The procedure draws the button's picture in place of the icon. The picture is kept until redrawButton. The state is
// that of drawIcon.
using DrawButtonProcedure = void(HVCanvas canvas, int32_t width, int32_t height, int32_t left, int32_t top,
                                 int32_t state, void* clientData);
using MeasureButtonProcedure = void(HVCanvas canvas, int32_t* width, int32_t* height, void* clientData);
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 340,
                               void(HVToolButton button, DrawButtonProcedure* draw, MeasureButtonProcedure* measure,
                                    void* clientData)>
    setButtonDrawing{"setButtonDrawing"};
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 603, void(HVToolButton button)> redrawButton{"redrawButton"};
// Sets the icon that stands for the button in menus.
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 757, void(HVToolButton button, HVIconBundle icon)>
    setButtonSmallIcon{"setButtonSmallIcon"};

// Lists the toolbar in View > Toolbars, lower numbers first. The viewer remembers whether such a toolbar is shown.
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 378, void(HVToolbar toolbar, int32_t order)>
    setToolbarMenuOrder{"setToolbarMenuOrder"};
// While the procedure answers false, the toolbar is hidden.
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 587,
                               void(HVToolbar toolbar, HavrView::ConditionProcedure* procedure, void* clientData)>
    setToolbarEnabled{"setToolbarEnabled"};
// The toolbar of that name, made if need be, shows the buttons of both from now on, and is shown unless the user has
// hidden it. The title stays the caller's.
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 722,
                               void(const char* name, HSText title, HVToolbar first, HVToolbar second)>
    joinToolbars{"joinToolbars"};

// Does the same as HavrView::addButton, for a button that fewer people need. This viewer shows it like any other.
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 721,
                               void(HVToolbar toolbar, HVToolButton button, bool before, HVToolButton neighbour)>
    addOptionalButton{"addOptionalButton"};
// A button that holds views. The procedure makes them in the parent, once for each window that shows the toolbar; they
// die with it.
using CreateButtonViewProcedure = HVView(HVView parent, void* clientData);
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 570,
                               HVToolButton(HSAtom name, CreateButtonViewProcedure* create, void* clientData)>
    newViewButton{"newViewButton"};

// The procedure adds to the menu that a right click on the button opens.
using ButtonContextMenuProcedure = void(int32_t menuKind, HVMenu menu, void* clientData);
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 690,
                               void(HVToolButton button, ButtonContextMenuProcedure* procedure, void* clientData)>
    registerButtonContextMenu{"registerButtonContextMenu"};
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 691,
                               void(HVToolButton button, ButtonContextMenuProcedure* procedure, void* clientData)>
    unregisterButtonContextMenu{"unregisterButtonContextMenu"};

}  // namespace HavrViewUserInterface

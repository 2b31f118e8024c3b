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
HOST_OPERATION(gHavrViewHFT, 534, setToolbarLayout,
               void(const char* name, int32_t mode, const HVToolbarLayout* layout));
// Answers the icon of the toolbar's first button; null when there is none.
HOST_OPERATION(gHavrViewHFT, 1135, toolbarIcon, HVIconBundle(HVToolbar toolbar));
// Answers a new item that shows and hides the toolbar.
HOST_OPERATION(gHavrViewHFT, 1136, toolbarMenuItem, HVMenuItem(HVToolbar toolbar));
// Answers a new item that acts as the button. It opens a submenu for a button with a menu, and, when wanted, with a
// flyout.
HOST_OPERATION(gHavrViewHFT, 1142, newMenuItemOfButton, HVMenuItem(HVToolButton button, bool withFlyout));

}  // namespace HavrView

namespace HavrViewUserInterface {

// State 1 is the normal icon, any other the disabled one. The colour, if any, fills the icon's swatch.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 323, drawIcon,
               void(HVCanvas canvas, HVIconBundle icon, int32_t state, int32_t x, int32_t y,
                    const PDColorValue* color));
HOST_OPERATION(gHavrViewUserInterfaceHFT, 341, measureIcon,
               void(HVCanvas canvas, HVIconBundle icon, int32_t* width, int32_t* height));

// The procedure draws the button's picture in place of the icon. The picture is kept until redrawButton. The state is
// that of drawIcon.
using DrawButtonProcedure = void(HVCanvas canvas, int32_t width, int32_t height, int32_t left, int32_t top,
                                 int32_t state, void* clientData);
using MeasureButtonProcedure = void(HVCanvas canvas, int32_t* width, int32_t* height, void* clientData);
HOST_OPERATION(gHavrViewUserInterfaceHFT, 340, setButtonDrawing,
               void(HVToolButton button, DrawButtonProcedure* draw, MeasureButtonProcedure* measure, void* clientData));
HOST_OPERATION(gHavrViewUserInterfaceHFT, 603, redrawButton, void(HVToolButton button));
// Sets the icon that stands for the button in menus.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 757, setButtonSmallIcon, void(HVToolButton button, HVIconBundle icon));

// Lists the toolbar in View > Toolbars, lower numbers first. The viewer remembers whether such a toolbar is shown.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 378, setToolbarMenuOrder, void(HVToolbar toolbar, int32_t order));
// While the procedure answers false, the toolbar is hidden.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 587, setToolbarEnabled,
               void(HVToolbar toolbar, HavrView::ConditionProcedure* procedure, void* clientData));
// The toolbar of that name, made if need be, shows the buttons of both from now on, and is shown unless the user has
// hidden it. The title stays the caller's.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 722, joinToolbars,
               void(const char* name, HSText title, HVToolbar first, HVToolbar second));

// Does the same as HavrView::addButton, for a button that fewer people need. This viewer shows it like any other.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 721, addOptionalButton,
               void(HVToolbar toolbar, HVToolButton button, bool before, HVToolButton neighbour));
// A button that holds views. The procedure makes them in the parent, once for each window that shows the toolbar; they
// die with it.
using CreateButtonViewProcedure = HVView(HVView parent, void* clientData);
HOST_OPERATION(gHavrViewUserInterfaceHFT, 570, newViewButton,
               HVToolButton(HSAtom name, CreateButtonViewProcedure* create, void* clientData));

// The procedure adds to the menu that a right click on the button opens.
using ButtonContextMenuProcedure = void(int32_t menuKind, HVMenu menu, void* clientData);
HOST_OPERATION(gHavrViewUserInterfaceHFT, 690, registerButtonContextMenu,
               void(HVToolButton button, ButtonContextMenuProcedure* procedure, void* clientData));
HOST_OPERATION(gHavrViewUserInterfaceHFT, 691, unregisterButtonContextMenu,
               void(HVToolButton button, ButtonContextMenuProcedure* procedure, void* clientData));

}  // namespace HavrViewUserInterface

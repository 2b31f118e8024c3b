// Buttons with a picture in their tool tip, or with a menu item of their own making.
#pragma once

#include "host/api/viewer/FloatingEffects.h"

namespace HavrView {

// The host asks this for a new item whenever the button with its flyout needs one; the button's plain item then has no
// submenu.
using ButtonMenuItemMaker = HVMenuItem(HVToolButton button, void* clientData);
HOST_OPERATION(gHavrViewHFT, 1143, setButtonMenuItemMaker,
               void(HVToolButton button, ButtonMenuItemMaker* make, void* clientData));
// Shows the picture above the help text. The buffer may be freed afterwards; null takes the picture away.
HOST_OPERATION(gHavrViewHFT, 1145, setButtonTooltipPicture, void(HVToolButton button, HVOffscreen picture));
using ButtonTooltipProcedure = void(HVToolButton button, void* clientData);
HOST_OPERATION(gHavrViewHFT, 1147, setButtonWillShowTooltip,
               void(HVToolButton button, ButtonTooltipProcedure* procedure, void* clientData));

}  // namespace HavrView

// Buttons with a picture in their tool tip, or with a menu item of their own making.
#pragma once

#include "host/api/viewer/FloatingEffects.h"

namespace HavrView {

// The host asks this for a new item whenever the button with its flyout needs one; the button's plain item then has no
// submenu.
using ButtonMenuItemMaker = HVMenuItem(HVToolButton button, void* clientData);
inline constexpr HostOperation<&gHavrViewHFT, 1143,
                               void(HVToolButton button, ButtonMenuItemMaker* make, void* clientData)>
    setButtonMenuItemMaker{"setButtonMenuItemMaker"};
// Shows the picture above the help text. The buffer may be freed afterwards; null takes the picture away.
inline constexpr HostOperation<&gHavrViewHFT, 1145, void(HVToolButton button, HVOffscreen picture)>
    setButtonTooltipPicture{"setButtonTooltipPicture"};
using ButtonTooltipProcedure = void(HVToolButton button, void* clientData);
inline constexpr HostOperation<&gHavrViewHFT, 1147,
                               void(HVToolButton button, ButtonTooltipProcedure* procedure, void* clientData)>
    setButtonWillShowTooltip{"setButtonWillShowTooltip"};

}  // namespace HavrView

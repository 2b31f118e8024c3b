// The menu from which stamps are chosen: the favourites, a submenu of pictures for each category, and the commands for
// stamps of one's own. Menu and submenus are filled from the store each time they open.
#pragma once

#include "plugin/viewer/HFHVMenu.h"

class CHVToolButton;

// Makes the menu of all stamps, which are enabled while the button is.
HVMenuReference newStampsMenu(CHVToolButton& button);

// Menus on the screen, made from the menus of Menus.h each time they open.
#pragma once

#include <gtk/gtk.h>

#include "host/view/menus/Menus.h"

namespace viewer {

// Makes a bar with the menus that there are now; when these change, a window makes a new one.
GtkWidget* newMenuBarWidget();

GtkWidget* newMenuItemWidget(HVMenuItem item);  // as it looks now
GtkWidget* newMenuWidget(HVMenu menu);          // for a caller that pops it up; filled each time it opens

// Answers the item of the menu bar that this key chooses; null when there is none.
HVMenuItem shortcutFor(const GdkEventKey& event);

struct MenuPlace {
  int x = 0, y = 0;  // on the screen
  guint button = 0;  // that was pressed for it
  int above = 0;     // the height of what lies above the place and is not to be covered
};
MenuPlace placeBelow(GtkWidget* widget);  // of a button
// Returns when the menu is closed and the chosen item has run. Answers null when none was chosen.
HVMenuItem runMenu(HVMenu menu, const MenuPlace& place);

}  // namespace viewer

// Menus and their items, without a widget: what the host and plug-ins put into them.
//
// There is one menu bar, itself a menu whose items open the others; every window shows it through
// MenuWidgets. What an item looks like (its title, visible, enabled, marked) is asked anew each time.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "host/api/views/Pickers.h"
#include "host/core/Callback.h"
#include "host/core/Reference.h"

struct HVMenuRec : viewer::Counted {
  ~HVMenuRec();
  std::string title;
  HSAtom name = kNoAtom;
  std::vector<viewer::Reference<HVMenuItemRec>> items;
  viewer::Callback<HavrView::MenuProcedure> willShow;
};

struct HVMenuItemRec : viewer::Counted {
  std::string title;  // "-" for a separator; "&" before the access key
  HSAtom name = kNoAtom;
  char shortcut = 0;
  uint16_t modifiers = 0;
  HVIconBundle icon = nullptr;
  viewer::Reference<HVMenuRec> submenu;
  HVMenu menu = nullptr;  // the one that holds it
  viewer::Command execute;
  viewer::Condition enabled;
  viewer::Condition marked;
  viewer::Condition visible;
  // These are for an item that a plug-in draws.
  viewer::Callback<HavrViewUserInterface::MenuItemDrawProcedure> draw;
  viewer::Callback<HavrViewUserInterface::MenuItemMeasureProcedure> measure;

  bool isSeparator() const { return title == "-"; }
};

namespace viewer {

enum KeyModifiers : uint16_t { kShiftKey = 1, kControlKey = 2, kAltKey = 8 };
inline constexpr char kSpellingKey = 0x07, kHelpKey = 0x01;  // as shortcuts: F7, F1

HVMenu menuBar();

// Makes one of the host's own menus, at the end of the menu bar.
HVMenu addMenu(const char* title, const char* name);
struct MenuItemParts {
  const char* title;
  const char* name;
  HavrView::ExecuteProcedure* execute = nullptr;
  HavrView::ConditionProcedure* enabled = nullptr;
  HavrView::ConditionProcedure* marked = nullptr;
  char shortcut = 0;
  uint16_t modifiers = kControlKey;
};
HVMenuItem addMenuItem(HVMenu menu, const MenuItemParts& parts);
void addSeparator(HVMenu menu, const char* name = "Separator");

// Answers the menu for a click with the right button, with all that plug-ins add to that of this name.
Reference<HVMenuRec> newContextMenu(const char* name);

// Searches submenus, too; null when there is none.
HVMenuItem findMenuItem(HVMenu menu, HSAtom name);
HVMenuItem findShortcut(HVMenu menu, char key, uint16_t modifiers);

// Calls the procedure that may refill the menu.
void prepareMenu(HVMenu menu);
bool isEnabled(const HVMenuItemRec& item);
// Does what a choice of the item does: nothing when it is disabled.
void chooseMenuItem(HVMenuItem item);

}  // namespace viewer

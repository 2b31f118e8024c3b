/*
 * Keeps the tree of menus and offers it to plug-ins. A menu holds counted references to its items
 * and an item one to its submenu, while the way back from an item to its menu is a plain pointer.
 * insert() and takeOut() change the lists and keep that pointer in step with them, and both report
 * the change so that the interface is refreshed. Names are compared as atoms. provideMenus()
 * enters these functions, with small adapters, into the tables through which plug-ins call the
 * host.
 */
#include "host/view/menus/Menus.h"

#include <algorithm>

#include "host/api/HavrViewUserInterface.h"
#include "host/api/viewer/Mnemonics.h"
#include "host/core/HostStart.h"
#include "host/core/InterfaceState.h"
#include "host/core/Texts.h"
#include "host/view/input/Tools.h"
#include "host/widgets/Labels.h"

HVMenuRec::~HVMenuRec() {
  // Items may outlive the menu when others hold references to them. Without this, takeOut() would
  // later follow a pointer to a menu that is gone.
  for (auto& item : items) item->menu = nullptr;
}

namespace viewer {
namespace {

using MenuReference = Reference<HVMenuRec>;
using ItemReference = Reference<HVMenuItemRec>;

MenuReference newMenu(std::string_view title, std::string_view name) {
  MenuReference menu(new HVMenuRec);
  menu->title = title;
  menu->name = atom(name);
  return menu;
}

ItemReference newItem(std::string_view title, std::string_view name, HVMenu submenu, char shortcut, uint16_t modifiers,
                      HVIconBundle icon) {
  ItemReference item(new HVMenuItemRec);
  item->title = title;
  item->name = atom(name);
  item->submenu = submenu;
  item->shortcut = shortcut;
  item->modifiers = modifiers;
  item->icon = icon;
  return item;
}

// Compares the items themselves, not their names; -1 when the menu does not hold this one.
int32_t indexIn(const HVMenuRec& menu, const HVMenuItemRec* item) {
  auto found = std::find_if(menu.items.begin(), menu.items.end(), [&](auto& one) { return one.get() == item; });
  return found == menu.items.end() ? -1 : int32_t(found - menu.items.begin());
}

// Does nothing for an item that is in no menu. Otherwise item->menu has to be the menu whose list
// holds the item, because the index is used for erasing without a further test.
void takeOut(HVMenuItem item) {
  if (!item->menu) return;
  // The list may hold the last reference, and the item must survive its removal from there.
  const ItemReference kept(item);
  HVMenuRec& menu = *std::exchange(item->menu, nullptr);
  menu.items.erase(menu.items.begin() + indexIn(menu, item));
  interfaceChanged();
}

// An item is in one menu at most, so it leaves its old one first. The index therefore counts
// places in the list without the item: moving A to 2 in "A, B, C" gives "B, C, A". An index below
// 0 means the front, one past the end the end.
void insert(HVMenu menu, HVMenuItem item, int32_t index) {
  const ItemReference kept(item);
  takeOut(item);
  const auto place = std::clamp<ptrdiff_t>(index, 0, ptrdiff_t(menu->items.size()));
  menu->items.insert(menu->items.begin() + place, kept);
  item->menu = menu;
  interfaceChanged();
}

using ContextMenuProcedure = Callback<HavrView::ContextMenuProcedure>;
// Allocated on first use and never destroyed, so it can be used at any time until the program
// ends.
std::vector<std::pair<HSAtom, ContextMenuProcedure>>& contextMenuProcedures() {
  static auto& procedures = *new std::vector<std::pair<HSAtom, ContextMenuProcedure>>;
  return procedures;
}

// Walks the menu and all below it, until the visitor answers true; that item is the result.
template <class Visitor>
HVMenuItem findItem(HVMenu menu, Visitor&& visit) {
  // Visits an item before its submenu and the submenu before the next item, so among several that
  // match the first in this order wins. No menu is prepared on the way: items that a willShow
  // procedure has yet to add are not found. The result is a plain pointer, valid while something
  // holds the item.
  for (const ItemReference& item : std::vector(menu->items)) {
    if (visit(*item)) return item.get();
    if (item->submenu)
      if (HVMenuItem found = findItem(item->submenu.get(), visit)) return found;
  }
  return nullptr;
}

// Looks for the name of the submenu, not for that of the item that opens it. The menu where the
// search starts is not tested itself.
HVMenu findMenu(HVMenu menuBar, std::string_view name) {
  const HSAtom wanted = atom(name);
  HVMenuItem item = findItem(menuBar, [&](auto& one) { return one.submenu && one.submenu->name == wanted; });
  return item ? item->submenu.get() : nullptr;
}

void setTitle(HVMenuItem item, HSText title) { item->title = utf8Of(title); }

}  // namespace

// Its reference is never released, so callers may use the plain pointer without holding one.
HVMenu menuBar() {
  static MenuReference& bar = *new MenuReference(newMenu("", "MenuBar"));
  return bar.get();
}

// Menu and item share title and name. After the return it is the item in the bar that keeps the
// menu alive, so the answer is good only as long as that item stays.
HVMenu addMenu(const char* title, const char* name) {
  const MenuReference menu = newMenu(title, name);
  insert(menuBar(), newItem(title, name, menu.get(), 0, 0, nullptr).get(), HavrView::kMenuEnd);
  return menu.get();
}

// The procedures of the host's own items get no data, hence the null pointers. The new item
// belongs to the menu when this returns.
HVMenuItem addMenuItem(HVMenu menu, const MenuItemParts& parts) {
  const ItemReference item = newItem(parts.title, parts.name, nullptr, parts.shortcut, parts.modifiers, nullptr);
  item->execute = {parts.execute, nullptr};
  item->enabled = {{parts.enabled, nullptr}};
  item->marked = {{parts.marked, nullptr}};
  insert(menu, item.get(), HavrView::kMenuEnd);
  return item.get();
}

void addSeparator(HVMenu menu, const char* name) {
  insert(menu, newItem("-", name, nullptr, 0, 0, nullptr).get(), HavrView::kMenuEnd);
}

// Makes a new menu at each call and runs the procedures registered for its name, in the order of
// their registration. They work on a copy of the list, as one of them may register another. The
// caller has the only reference unless a procedure has taken one.
MenuReference newContextMenu(const char* name) {
  const MenuReference menu = newMenu("", name);
  for (const auto& [wanted, procedure] : std::vector(contextMenuProcedures()))
    if (wanted == menu->name) procedure.run(menu->name, menu.get());
  return menu;
}

HVMenuItem findMenuItem(HVMenu menu, HSAtom name) {
  return findItem(menu, [&](auto& item) { return item.name == name; });
}

// Letters match in either case, but the modifiers must be exactly the same: an item with "s" and
// Control is found for "S" and Control, not when Shift is held as well. Disabled items are found,
// too; chooseMenuItem() turns them down.
HVMenuItem findShortcut(HVMenu menu, char key, uint16_t modifiers) {
  const auto upper = [](char letter) { return letter >= 'a' && letter <= 'z' ? char(letter - 'a' + 'A') : letter; };
  return findItem(menu, [&](auto& item) {
    return item.shortcut && upper(item.shortcut) == upper(key) && item.modifiers == modifiers;
  });
}

void prepareMenu(HVMenu menu) {
  // The procedure may release the menu that it is called for.
  const MenuReference kept(menu);
  menu->willShow.run(menu);
}

bool isEnabled(const HVMenuItemRec& item) { return item.enabled.holds(true); }

void chooseMenuItem(HVMenuItem item) {
  // Taken before the first call, since both the condition and the command may remove the item from
  // its menu.
  const ItemReference kept(item);
  if (!isEnabled(*item)) return;
  runChosen([&] { item->execute.call(); });
}

// Where an adapter ends in handOver(), the plug-in receives a reference of its own and gives it
// back with releaseMenu or releaseMenuItem. Adding an item to a menu takes a further reference, so
// the plug-in's own remains to be released.
void provideMenus() {
  gHavrViewUserInterfaceHFT->provide<HavrViewUserInterface::stripMnemonic,
                                     [](HSText text) { setText(text, withoutMnemonic(utf8Of(text))); }>();
  HostTable& view = *gHavrViewHFT;
  view.provide<HavrView::newMenu, [](const char* title, const char* name, HSExtension) -> HVMenu {
    return newMenu(title ? title : "", name ? name : "").handOver();
  }>();
  view.provide<HavrView::releaseMenu, &MenuReference::release>();
  view.provide<HavrView::menuName, [](HVMenu menu) { return menu->name; }>();
  view.provide<HavrView::menuLength, [](HVMenu menu) { return int32_t(menu->items.size()); }>();
  view.provide<HavrView::menuItemAt, [](HVMenu menu, int32_t index) -> HVMenuItem {
    // Any index outside the list answers null; the menu is left as it is.
    if (index < 0 || size_t(index) >= menu->items.size()) return nullptr;
    return ItemReference(menu->items[size_t(index)]).handOver();
  }>();
  view.provide<HavrView::menuItemIndex, [](HVMenu menu, HVMenuItem item) { return indexIn(*menu, item); }>();
  view.provide<HavrView::addMenuItem, &insert>();
  view.provide<HavrView::newMenuItem,
               [](const char* title, const char* name, HVMenu submenu, bool, char shortcut, uint16_t modifiers,
                  HVIconBundle icon, HSExtension) -> HVMenuItem {
                 return newItem(title ? title : "", name ? name : "", submenu, shortcut, modifiers, icon).handOver();
               }>();
  view.provide<HavrView::newMenuItemWithText,
               [](HSText title, const char* name, HVMenu submenu, char shortcut, uint16_t modifiers, HVIconBundle icon,
                  HSExtension) -> HVMenuItem {
                 return newItem(utf8Of(title), name ? name : "", submenu, shortcut, modifiers, icon).handOver();
               }>();
  view.provide<HavrView::releaseMenuItem, &ItemReference::release>();
  view.provide<HavrView::menuItemName, [](HVMenuItem item) { return item->name; }>();
  view.provide<HavrView::setMenuItemExecute, [](HVMenuItem item, HavrView::ExecuteProcedure* procedure, void* data) {
    item->execute = {procedure, data};
  }>();
  view.provide<HavrView::setMenuItemEnabled, [](HVMenuItem item, HavrView::ConditionProcedure* procedure, void* data) {
    item->enabled = {{procedure, data}};
  }>();
  view.provide<HavrView::setMenuItemMarked, [](HVMenuItem item, HavrView::ConditionProcedure* procedure, void* data) {
    item->marked = {{procedure, data}};
  }>();
  view.provide<HavrView::setMenuItemVisible, [](HVMenuItem item, HavrView::ConditionProcedure* procedure, void* data) {
    item->visible = {{procedure, data}};
  }>();

  // Unlike the menus from the functions around it, this one comes without a reference for the
  // caller.
  view.provide<HavrView::menuBar, &menuBar>();
  view.provide<HavrView::menuNamed,
               [](HVMenu bar, const char* name) -> HVMenu { return MenuReference(findMenu(bar, name)).handOver(); }>();
  view.provide<HavrView::addMenu, [](HVMenu bar, HVMenu menu, int32_t index) {
    // A menu enters the bar as the submenu of a new item. The title is copied at this moment.
    insert(bar, newItem(menu->title, atomText(menu->name), menu, 0, 0, nullptr).get(), index);
  }>();
  // The bar holds items, not menus, so the index is that of the item whose submenu this is; -1
  // when there is none.
  view.provide<HavrView::menuIndex, [](HVMenu bar, HVMenu menu) {
    auto found = std::find_if(bar->items.begin(), bar->items.end(),
                              [&](const ItemReference& item) { return item->submenu.get() == menu; });
    return found == bar->items.end() ? -1 : int32_t(found - bar->items.begin());
  }>();
  view.provide<HavrView::setMenuWillShow, [](HVMenu menu, HavrView::MenuProcedure* procedure, void* data) {
    menu->willShow = {procedure, data};
  }>();
  // The copy is in no menu yet. It shares the submenu with the original instead of copying it, and
  // calls the same procedures with the same data.
  view.provide<HavrView::copyMenuItem, [](HVMenuItem item) -> HVMenuItem {
    ItemReference copy =
        newItem(item->title, atomText(item->name), item->submenu.get(), item->shortcut, item->modifiers, item->icon);
    copy->execute = item->execute;
    copy->enabled = item->enabled;
    copy->marked = item->marked;
    copy->visible = item->visible;
    copy->draw = item->draw;
    copy->measure = item->measure;
    return copy.handOver();
  }>();
  view.provide<HavrView::removeMenuItem, &takeOut>();
  view.provide<HavrView::menuItemSubmenu,
               [](HVMenuItem item) -> HVMenu { return MenuReference(item->submenu).handOver(); }>();
  view.provide<HavrView::menuItemTitle, [](HVMenuItem item, HSText title) { setText(title, item->title); }>();
  view.provide<HavrView::setMenuItemTitle, &setTitle>();
  // Runs the command without asking whether the item is enabled, which chooseMenuItem() does.
  view.provide<HavrView::executeMenuItem, [](HVMenuItem item) {
    const ItemReference kept(item);
    item->execute.call();
  }>();
  view.provide<HavrView::menuItemIsEnabled, [](HVMenuItem item) { return isEnabled(*item); }>();
  view.provide<HavrView::registerContextMenuProcedure,
               [](HSAtom name, HavrView::ContextMenuProcedure* procedure, void* data) {
                 contextMenuProcedures().push_back({name, {procedure, data}});
               }>();
  gHavrViewUserInterfaceHFT
      ->provide<HavrViewUserInterface::menuItemNamed, [](HVMenu menu, const char* name) -> HVMenuItem {
        return ItemReference(findMenuItem(menu, atom(name))).handOver();
      }>();
}

}  // namespace viewer

/*
 * Turns HFHVMenuItemParts into items of a menu. The adding functions here differ in the title they
 * choose and all end in add, which makes the item, sets the procedures that are given and puts it
 * into the menu. An index from GetMenuItemIndexSafe can be passed on to them as it is, since a
 * name that is not found gives the value that appends.
 */
#include "plugin/viewer/HFHVMenu.h"

#include <memory>

#include "host/api/Core.h"
#include "host/api/HavrViewUserInterface.h"
#include "plugin/core/HostExceptions.h"
#include "plugin/core/PluginIdentity.h"
#include "plugin/platform/unix/ZStrings.h"

namespace {

struct ReleaseItem {
  void operator()(HVMenuItem item) const { HavrView::releaseMenuItem(item); }
};
using OwnedItem = std::unique_ptr<HVMenuItemRec, ReleaseItem>;

void add(HVMenu menu, int32_t index, const char* title, const HFHVMenuItemParts& parts) {
  // The reference is given back at the end of the function, also when a call in between raises.
  const OwnedItem item(HavrView::newMenuItem(title, parts.name, parts.submenu, false, parts.shortcut, parts.modifiers,
                                             parts.icon, gExtensionID));
  if (parts.execute) HavrView::setMenuItemExecute(item.get(), parts.execute, parts.data);
  if (parts.enabled) HavrView::setMenuItemEnabled(item.get(), parts.enabled, parts.data);
  if (parts.marked) HavrView::setMenuItemMarked(item.get(), parts.marked, parts.data);
  if (parts.visible) HavrView::setMenuItemVisible(item.get(), parts.visible, parts.data);
  HavrView::addMenuItem(menu, item.get(), index);
}

}  // namespace

void HFHVMenuAddMenuItemEx(HVMenu menu, int32_t index, const HFHVMenuItemParts& item) {
  // The temporary string lives until add returns, so its characters stay valid for the whole call.
  add(menu, index, item.title == kNoTitle ? "" : miGetZString(item.title).c_str(), item);
}

void HFHVMenuAddMenuItemSuper(HVMenu menu, int32_t index, const HFHVMenuItemParts& item) {
  add(menu, index, item.title == kNoTitle ? item.name : miGetZString(item.title).c_str(), item);
}

void HFHVMenuAddSeparator(HVMenu menu, int32_t index, HavrView::ConditionProcedure* visible, void* data) {
  add(menu, index, "-", {.name = "Marqel:Separator", .visible = visible, .data = data});
}

int32_t GetMenuItemIndexSafe(HVMenu menu, const char* name) {
  if (!menu || !name) raiseHostError(kErrorBadParameter);
  const OwnedItem item(HavrViewUserInterface::menuItemNamed(menu, name));
  // A name that is not in the menu gives -1; the next line turns a negative index into kMenuEnd.
  const int32_t index = item ? HavrView::menuItemIndex(menu, item.get()) : -1;
  return index < 0 ? HavrView::kMenuEnd : index;
}

std::string MakeUniqueMenuItemName(HVMenu menu, std::string_view name) {
  if (!menu || name.empty()) raiseHostError(kErrorBadParameter);
  return std::string(Core::atomText(HavrView::menuName(menu))) + ":" + std::string(name);
}

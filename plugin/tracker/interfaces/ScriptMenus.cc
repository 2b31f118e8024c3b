/*
 * Builds host menus from a driver's arrays of entries, going down into submenus by recursion.
 * Items get their commands through MenuCommands, and the functions of an entry are called when the
 * host needs them, not when the menu is filled. Depth and number of entries are both limited,
 * which ends the recursion even for an array that contains itself.
 */
#include "plugin/tracker/interfaces/ScriptMenus.h"

#include "host/api/CurrentDocument.h"
#include "plugin/core/PluginIdentity.h"
#include "plugin/tracker/interfaces/DriverCalls.h"
#include "plugin/viewer/HFHVMenu.h"

namespace {
constexpr int kDeepestMenu = 8;
}

bool ScriptMenuFiller::addSubMenu(HVMenu menu, QSObject entries, int depth) {
  // All levels share room_: an array of 1200 objects takes the 1000 there are, and the submenus of
  // those entries then come out empty.
  const std::vector<ScriptObject> objects = ObjectsOfArray(entries, depth < kDeepestMenu ? room_ : 0);
  room_ -= objects.size();
  bool hasItems = false;
  // Not ||, which would stop adding after the first item.
  for (const ScriptObject& entry : objects) hasItems |= addEntry(menu, entry, depth);
  return hasItems;
}

bool ScriptMenuFiller::addEntry(HVMenu menu, QSObject entry, int depth) {
  const std::string name = NameMember(entry), text = TextMember(entry, "cDisplayName").utf8();
  if (name.empty() || text.empty()) return false;
  const auto newItem = [](const CHSText& title, const std::string& itemName, HVMenu submenu, HVIconBundle icon) {
    return HVMenuItemReference(
        HavrView::newMenuItemWithText(title.get(), itemName.c_str(), submenu, 0, 0, icon, gExtensionID));
  };
  HVMenuItemReference item;
  if (const ScriptObject entries = ObjectMember(entry, "oSubMenu")) {
    const HVMenuReference submenu(HavrView::newMenu(text.c_str(), name.c_str(), gExtensionID));
    addSubMenu(submenu.get(), entries, depth + 1);
    item = newItem(text, name, submenu.get(), nullptr);
  } else if (IsMemberTrue(entry, "bSeparator")) {
    item = newItem("-", "JSRSSFeedUI::Separator", nullptr, nullptr);
  } else {
    item = newItem(text, name, nullptr, IconMember(entry));
    commands_.attach(item.get(), ui_.weak_from_this(), commandOf(entry));
  }
  HFHVMenuAppend(menu, std::move(item));
  return true;
}

MenuCommands::Command ScriptMenuFiller::commandOf(QSObject object) const {
  const auto entry = std::make_shared<ScriptObject>(ScriptObject::hold(object));
  // Read when a command runs, so it is the selection of that moment. The reference to the
  // interface holds because attach() gets the interface as owner, which is kept alive during the
  // call.
  const auto selection = [&ui = ui_] { return CRSSFeedUI::Place{ui.selection().url, ui.selection().item}; };
  const auto ask = [=](const char* name) { return askJSProc(*entry, name, {selection(), QSHFT::currentDocument()}); };
  MenuCommands::Command command{[=, isModal = isModal_] {
                                  const DriverArguments arguments = {selection(), QSHFT::currentDocument()};
                                  isModal ? callJSProcModally(*entry, "onExecute", arguments)
                                          : callJSProc(*entry, "onExecute", arguments);
                                },
                                [=] { return ask("onEnabled").value_or(true); }};
  if (hasJSProc(object, "onMarked")) command.isMarked = [=] { return ask("onMarked").value_or(false); };
  return command;
}

// Menus that a driver describes with an array of entries: {cName, cDisplayName, cIconURL, onExecute, onEnabled,
// onMarked}, or with bSeparator or oSubMenu. An entry without a name or a text is left out.
#pragma once

#include "plugin/tracker/interfaces/CRSSFeedUI.h"
#include "plugin/tracker/interfaces/MenuCommands.h"

class ScriptMenuFiller {
 public:
  // The functions of the entries get the interface's selection and the document that commands mean. With `isModal`
  // nothing else takes input meanwhile.
  ScriptMenuFiller(CRSSFeedUI& ui, MenuCommands& commands, bool isModal)
      : ui_(ui), commands_(commands), isModal_(isModal) {}

  bool fill(HVMenu menu, QSObject entries) { return addSubMenu(menu, entries, 0); }  // false: no item came of it

 private:
  bool addSubMenu(HVMenu menu, QSObject entries, int depth);
  bool addEntry(HVMenu menu, QSObject entry, int depth);
  MenuCommands::Command commandOf(QSObject entry) const;

  CRSSFeedUI& ui_;
  MenuCommands& commands_;
  const bool isModal_;
  size_t room_ = 1000;  // entries: an array may contain itself
};

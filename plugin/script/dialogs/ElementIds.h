// The names that scripts give the elements of a dialog, and the ids of their items. Four bytes count.
#pragma once

#include <string>

#include "host/api/dialogs/DialogPages.h"

// All names of the warning give 0, which no item has: scripts cannot reach it.
inline int32_t getElementID(const std::string& name) {
  const int32_t id = name == "ok"       ? kTDMOKItem
                     : name == "cancel" ? kTDMCancelItem
                     : name == "other"  ? kTDMOtherItem
                                        : itemId(name.c_str());
  return id == kTDMWarningItem ? 0 : id;
}

// Empty for the warning, and for the id of a shorter name.
inline std::string getElementName(int32_t id) {
  if (id == kTDMOKItem) return "ok";
  if (id == kTDMCancelItem) return "cancel";
  if (id == kTDMOtherItem) return "other";
  const char bytes[] = {char(id >> 24), char(id >> 16), char(id >> 8), char(id), '\0'};
  return id == kTDMWarningItem ? "" : bytes;
}

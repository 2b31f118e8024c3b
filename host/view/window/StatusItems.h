// The items that the message bar of each document shows (see host/api/viewer/StatusItems.h).
#pragma once

#include <string>
#include <vector>

#include "host/api/viewer/StatusItems.h"

namespace viewer {

struct StatusItem {
  HSAtom name = kNoAtom;
  HVIconBundle icon = nullptr;
  std::string description, instructions;
  HSAtom toolbar = kNoAtom, floatingToolbar = kNoAtom, helpPage = kNoAtom;
  uint32_t priority = 0;
  friend bool operator==(const StatusItem&, const StatusItem&) = default;
};

// Whoever knows such items gives these functions at its start, and calls interfaceChanged() when there are others.
struct StatusItemSource {
  std::vector<StatusItem> (*itemsOf)(HVDoc document);  // from the top
  void (*close)(HVDoc document, HSAtom name);
};
void showStatusItemsOf(const StatusItemSource& source);

}  // namespace viewer

// What the commands of plug-ins want in the message bar of each document (see host/api/viewer/StatusItems.h).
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

std::vector<StatusItem> statusItemsOf(HVDoc document);  // from the top, as the commands last told them
void closeStatusItem(HVDoc document, HSAtom name);

void provideStatusItems();

}  // namespace viewer

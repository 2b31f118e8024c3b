// Works out the rows of a resource: its items in the order and groups that its driver wants, their sub-feeds, and the
// feeds of a list. Drivers run meanwhile, so nothing here touches the tree on the screen.
#pragma once

#include "plugin/tracker/tree/CTrackerData.h"

struct FeedOutline {
  CTrackerData::Pointer top;                  // null: the resource does not show
  bool hasFailed = false;                     // it shows as one row, at the end
  std::map<ResourceID, uint64_t> versions{};  // of all contents that the rows are made of
};

FeedOutline outlineOf(TrackerTree& tree, ResourceID id);

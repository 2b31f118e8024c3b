// The servers that this person has used for shared reviews: maps of "URL", "UI", "Settings" and "Default", known by
// their "UI". They lie in the preferences.
#pragma once

#include <utility>

#include "host/api/HavrViewUserInterface.h"
#include "plugin/model/CHVPrefMgr.h"

inline CAgg::Vector ReadReviewServers() {
  CAgg servers = CHVPrefMgr::getPref("Collab", "ReviewServers", kCabinetEntry);
  return std::move(servers.toVector());
}

inline void WriteReviewServers(CAgg::Vector servers) {
  gCHVPrefMgr->setPref("Collab", "ReviewServers", kCabinetEntry, std::move(servers));
  HavrViewUserInterface::savePreferences("Collab");
}

// The servers that this person has used for shared reviews: maps of "URL", "UI", "Settings" and "Default", known by
// their "UI". They lie in the preferences.
#pragma once

#include <functional>
#include <utility>

#include "host/api/StoredCabinets.h"
#include "plugin/core/values/HSCab.h"
#include "plugin/model/CHVPrefMgr.h"

inline CAgg::Vector ReadReviewServers() {
  CAgg servers = CHVPrefMgr::getPref("Collab", "ReviewServers", kCabinetEntry);
  return std::move(servers.toVector());
}

// The change gets the list as it is; another viewer may be changing it, too.
inline void ChangeReviewServers(const std::function<void(CAgg::Vector& servers)>& change) {
  const CAgg::Vector before = ReadReviewServers();
  CAgg::Vector after = before;
  change(after);
  HavrViewUserInterface::changeCabinetPreference("Collab", "ReviewServers", CAgg2HSCab(before).release(),
                                                 CAgg2HSCab(std::move(after)).release());
  HavrViewUserInterface::savePreferences("Collab");
}

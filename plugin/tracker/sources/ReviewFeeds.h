// The names in the feeds that list the user's reviews. host/script/library/Tracker.js makes pages of them.
#pragma once

#include <string>

#include "plugin/collab/records/CWorkflowInfo.h"
#include "plugin/tracker/panel/TrackerPanel.h"
#include "synchronizer/shared/ResourceState.h"

namespace ReviewFeeds {

inline constexpr const char* kUpdated = MARQEL_REVIEW_CONTAINER_URN "UpdateReviews.rss";
inline constexpr const char* kSent = MARQEL_REVIEW_CONTAINER_URN "MyReviews.rss";
inline constexpr const char* kJoined = MARQEL_REVIEW_CONTAINER_URN "ParticipantReviews.rss";
inline constexpr const char* kOffline = MARQEL_REVIEW_CONTAINER_URN "OfflineDocuments.rss";
inline constexpr const char* kServers = MARQEL_REVIEW_CONTAINER_URN "ReviewServers.rss";

inline constexpr const char* kDocumentIcon = "local://C_PDF_Md_N.png";

// Keys in the "Extension" of a channel or an item.
inline CEStr review(const char* name) { return qualifiedName(kReviewsNamespace, name); }
inline CEStr inbox(const char* name) { return qualifiedName(kInboxNamespace, name); }

inline const char* feedOf(const CWorkflowInfo& info) {
  return info.getDirection() == CWorkflowInfo::kInitiated ? kSent : kJoined;
}

inline std::string linkToItem(const char* feed, const std::string& docID) {
  return std::string("havrela:Inbox?selectFeed=") + feed + "#" + docID;
}

// "connectionStatus" and "hasConnected" of a shared review. The second's words for a failure are the wrong way round,
// and drivers rely on that.
inline void addConnection(CAgg& elements, const CWorkflowInfo& info) {
  const int32_t status = info.getConnectionStatus();
  elements[review("connectionStatus")] = status;
  elements[review("hasConnected")] = ResourceStatus::isGood(status) ? "CONNECTED"
                                     : info.hasConnectedOnce()      ? "NEVER"
                                                                    : "DISCONNECTED";
}

}  // namespace ReviewFeeds

/*
 * Builds the channel that shows each comment server once, together with the shared reviews on it.
 * One pass over the workflow records sorts them into a map by server, and each entry of the map
 * then becomes one item. The reviews' own records travel inside that item, under "serverReviews",
 * and their "connectionStatus" decides its colour.
 */
#include "plugin/tracker/sources/CReviewServerSource.h"

#include "plugin/collab/records/CWorkflowMgr.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/platform/unix/ZStrings.h"
#include "plugin/tracker/sources/CReviewSource.h"
#include "plugin/tracker/sources/ReviewFeeds.h"
#include "resources/strings/tracker.h"

using namespace ReviewFeeds;

namespace {

CAgg recordOf(const CWorkflowInfo& info) {
  CAgg record = CAgg::Map{{review("docTitle"), info.getDocName()},
                          {review("docID"), info.getDocID()},
                          {review("docLink"), info.getHavrelaURL()}};
  addConnection(record, info);
  return record;
}

CAgg itemOf(const char* feed, const CEStr& server, CAgg::Vector reviews) {
  // Has to be worked out before the reviews are moved into the item at the end. With three reviews
  // of which one has a status that is not good, the item says "DISCONNECTED" and gets the red
  // icon.
  const bool isConnected = std::ranges::all_of(reviews, [](const CAgg& record) {
    return ResourceStatus::isGood(record[review("connectionStatus")].toHSInt32());
  });
  CAgg item;
  item[Title_K] = CEStr(miGetZString(IDS_REVIEW_SERVER_HOST_TITLE)).replace("{cHost}", server);
  item[Guid_K] = feed + server;
  CAgg& elements = item[Extension_K];
  elements[review("hasConnected")] = isConnected ? "CONNECTED" : "DISCONNECTED";
  elements[inbox("icon")] =
      isConnected ? "local://A_RevTrackerServGreen_Sm_N.png" : "local://A_RevTrackerServRed_Sm_N.png";
  elements[review("serverReviews")] = std::move(reviews);
  return item;
}

}  // namespace

CAgg CReviewServerSource::getSourceContent() {
  std::map<CEStr, CAgg::Vector, CEStrLessNumbersFirst> servers;
  CWorkflowMgr::get().visitDocs([&](CWorkflowInfo* info) {
    const CEStr server = info->getCommentServer();
    // A server gets its entry only together with a first review, so itemOf never sees an empty
    // list, for which all_of would answer "connected".
    if (info->getWorkflowType() == CWorkflowInfo::kSharedReview && !server.isEmpty() && info->hasSharedReviewInfo())
      servers[server].push_back(recordOf(*info));
    return true;
  });
  CAgg::Vector items;
  for (auto& [server, reviews] : servers) items.push_back(itemOf(sourceURN(), server, std::move(reviews)));
  CAgg channel = newChannel("UI/ServerTracker", std::move(items), true);
  channel[Extension_K][inbox("supplement")] = CReviewSource::supplements();
  return channel;
}

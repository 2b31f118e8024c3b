/*
 * Builds a feed from the offline manager's records, one item for each document that has an
 * address, an identity and a local copy. The document's ID ties things together: it is the item's
 * guid, it goes into the link that opens the copy, and it finds the review that the document may
 * belong to.
 */
#include "plugin/tracker/sources/COfflineSource.h"

#include "plugin/collab/offline/CPDOfflineMgr.h"
#include "plugin/collab/records/CWorkflowMgr.h"
#include "plugin/collab/records/ReviewURLs.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/core/url/URLParts.h"
#include "plugin/platform/unix/ZStrings.h"
#include "plugin/tracker/sources/ReviewFeeds.h"
#include "resources/strings/tracker.h"

using namespace ReviewFeeds;

namespace {

// Answers none for a record that lacks the online document or the copy.
std::optional<CAgg> itemOf(HSCabinet record) {
  const std::string url = CPDOfflineMgr::remoteURLOf(record), docID = CDocDataStore::identityOf(record, true).docID;
  const CHSPathName path = CPDOfflineMgr::localPathOf(record);
  if (url.empty() || docID.empty() || !path) return std::nullopt;
  CAgg item;
  item[Title_K] = CEStr(path.getNewHSText(CHSPathName::kDisplay).get());
  item[Link_K] = CreateOfflineOpenURLWithDocID(docID);
  item[Guid_K] = docID;
  CAgg& elements = item[Extension_K];
  elements[review("method")] = miGetZString(IDS_REVIEW_PANEL_OFFLINE);
  elements[review("docID")] = docID;
  elements[review("remoteURL")] = URLWithoutLogin(CTrackerSource::GetFixedURL(url));
  // Only a document with a known review gets this element, which links to the review's item in its
  // own feed.
  if (const CWorkflowInfo* const info = CWorkflowMgr::get().findInfoForDocID(docID))
    elements[review("isOnline")] = linkToItem(feedOf(*info), info->getDocID());
  elements[inbox("icon")] = kDocumentIcon;
  return item;
}

}  // namespace

CAgg COfflineSource::getSourceContent() {
  CAgg::Vector items;
  // Without an offline manager the channel is still made, just with no items.
  if (gCPDOfflineMgr)
    gCPDOfflineMgr->visitDocs([&](HSCabinet record) {
      if (std::optional<CAgg> item = itemOf(record)) items.push_back(*std::move(item));
      return true;
    });
  return newChannel("UI/OfflineTracker", std::move(items), true);
}

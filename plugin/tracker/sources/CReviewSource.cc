/*
 * Turns the workflow manager's records into the channels of sent, joined and updated reviews.
 * getSourceContent visits the records, drops those that shouldFilter rejects, has itemOf make an
 * item of each of the others, and lines the items up folder by folder. While an item is made, the
 * review's driver and comment feed are registered with the resource manager below the
 * collaboration root. What a feed contains is therefore often missing from the first publication
 * and comes in with a later one, once it has been fetched.
 */
#include "plugin/tracker/sources/CReviewSource.h"

#include "plugin/collab/manager/ReviewRemoval.h"
#include "plugin/collab/offline/CPDOfflineMgr.h"
#include "plugin/collab/records/CWorkflowMgr.h"
#include "plugin/collab/records/ReviewURLs.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/core/miTime.h"
#include "plugin/core/url/URLParts.h"
#include "plugin/sync/CResourceManager.h"
#include "plugin/tracker/sources/ReviewFeeds.h"

using namespace ReviewFeeds;

namespace {

CResourceManager& resources() { return *CResourceManager::sm_instance; }

CEStr textOf(const CHSText& text) { return CEStr(text.get()); }
CEStr displayOf(const CHSPathName& path) { return textOf(path.getNewHSText(CHSPathName::kDisplay)); }

// A key that would have no text is left out altogether, so a page can test for its presence.
void putUnlessEmpty(CAgg& record, const auto& key, CEStr text) {
  if (!text.isEmpty()) record[key] = std::move(text);
}

// An unset date gives an empty text, which putUnlessEmpty then keeps out of the record.
CEStr dateText(const CWorkflowInfo::Date& date) {
  return date ? EStrNewFromTimeRec(*date, HSTimeForm::localDisplay) : CEStr();
}

void addMethodAndPlace(CAgg& elements, const CWorkflowInfo& info) {
  const CWorkflowInfo::WorkflowType type = info.getWorkflowType();
  elements[review("method")] = type == CWorkflowInfo::kEmailReview     ? "EBR"
                               : type == CWorkflowInfo::kBrowserReview ? "BBR"
                                                                       : "SharedReview";
  // A local file goes before the remote address. An e-mail review without a local file gets no
  // "location" at all, and "remoteURL" is set only for the other types, when they have no local
  // file.
  if (const CHSPathName file = info.getLocalPath()) {
    elements[review("location")] = displayOf(file);
  } else if (type != CWorkflowInfo::kEmailReview) {
    const std::string url = URLWithoutLogin(CTrackerSource::GetFixedURL(info.getRemoteURL()));
    elements[review("remoteURL")] = url;
    elements[review("location")] = url;
  }
  if (const CEStr source = info.getCommentSourceURL(); type == CWorkflowInfo::kSharedReview && !source.isEmpty()) {
    elements[review("workspace")] = URLWithoutLogin(source.utf8());
    addConnection(elements, info);
  }
}

// An e-mail review has none by definition here, and without an offline manager the answer is no. A
// record found with either value of the flag is enough.
bool hasOfflineCopy(const CWorkflowInfo& info) {
  return info.getWorkflowType() != CWorkflowInfo::kEmailReview && gCPDOfflineMgr &&
         (gCPDOfflineMgr->findOfflineInfo(info.getDocID(), true) ||
          gCPDOfflineMgr->findOfflineInfo(info.getDocID(), false));
}

// Has it fetched, once: its arrival makes the sources publish again.
ResourceID registerResource(const std::string& docID, const CEStr& url, int32_t flags) {
  const std::string urn = CollaborationURN(docID);
  const CResource *const review = resources().findInDependencyCache(urn), *const known =
                                                                              resources().findInDependencyCache(url);
  // When the review already depends on this address, its id is returned and nothing is requested.
  // Without this exit every publication could ask for the address again, and its arrival would
  // lead to the next publication.
  if (review && known && resources().hasDependency(review->getID(), known->getID(), true)) return known->getID();
  const ResourceID root = resources().getRootResourceID(kCollaborationRootURN);
  // Makes the chain of root, review and address. The container's didChangeNews recognises news of
  // a review by its dependence on that same root, so a resource added elsewhere would not cause a
  // publication.
  return resources().addResource(resources().addResource(root, urn, CResource::kSuspend, 0), url, CResource::kRequest,
                                 flags);
}

// The feed is a stranger's, who gets no say in what drives the item, what it loads, or where its links lead.
void addCommentFeed(CAgg& elements, const std::string& docID, const CEStr& url) {
  // Set before registration, so the item names its comment feed even when no resource can be made
  // for it or nothing has arrived yet.
  elements[inbox("subfeed")] = url;
  const ResourceID feed = registerResource(docID, url, 0);
  if (feed == kNoResource) return;
  // Holds the feed while its contents are read through a reference. It is paired with the
  // removeReference at the end, so an early return added in between would leak a reference.
  resources().addReference(feed);
  if (const CAgg& channel = resources().getContents(feed); channel.getType() != CAgg::kVoid) {
    // A copy, because the loop moves the values out and the channel itself belongs to the
    // resource.
    CAgg more = channel[Extension_K][review("augmentReview")];
    for (auto& [key, value] : more.toMap())
      if (key.startsWith(review("")) && key != review("isOffline")) elements[key] = std::move(value);
    elements[inbox("baseURL")] = url;
  }
  resources().removeReference(feed);
}

// With both, the result is a map that lists the folder before the source document; with one, it is
// just that key. With neither it would still answer "sourceDoc", so the caller has to check first.
CAgg groupingBy(bool hasFolders, bool hasSourceDocuments) {
  if (hasFolders && hasSourceDocuments)
    return CAgg::Map{{inbox("grouping"), CAgg::Vector{review("folder"), review("sourceDoc")}}};
  return review(hasFolders ? "folder" : "sourceDoc");
}

}  // namespace

CAgg::Vector CReviewSource::supplements() {
  CAgg::Vector paths;
  for (const char* name :
       {"main.css", "add_reviewer.gif", "email_all.gif", "email_initiator.gif", "info.gif", "joined_lg.gif", "main.css",
        "review_browser.gif", "review_email.gif", "review_shared.gif", "reviewers.gif", "sent_lg.gif",
        "server_issue.gif", "server_lg.gif", "server_ok.gif", "trash.gif"})
    paths.emplace_back(std::string("/Tracker/") + name);
  return paths;
}

// True means that the review is left out. A shared review also needs its shared review info, while
// e-mail and browser reviews pass on direction alone.
bool CReviewSource::shouldFilter(const CWorkflowInfo& info) const {
  const CWorkflowInfo::WorkflowType type = info.getWorkflowType();
  return info.getDirection() != direction_ ||
         !(type == CWorkflowInfo::kEmailReview || type == CWorkflowInfo::kBrowserReview ||
           (type == CWorkflowInfo::kSharedReview && info.hasSharedReviewInfo()));
}

// Replaces the base class's test instead of adding to it. The direction is not looked at, so the
// kInitiated that the constructor hands on does not keep joined reviews out.
bool CUpdatedReviewSource::shouldFilter(const CWorkflowInfo& info) const {
  return info.getWorkflowType() != CWorkflowInfo::kSharedReview || !info.hasSharedReviewInfo() ||
         !HasUnreadComments(info);
}

CAgg CReviewSource::itemOf(CWorkflowInfo& info) const {
  const std::string docID = info.getDocID();
  CAgg item;
  item[Title_K] = info.getDocName();
  item[Link_K] = info.getHavrelaURL();
  // The same id that SelectReviewInTracker passes on to find the item, so the two have to stay
  // alike.
  item[Guid_K] = docID;
  putUnlessEmpty(item, Author_K, textOf(info.getInitiator()));
  putUnlessEmpty(item, ModDate_K, dateText(info.getSentDate()));

  CAgg& elements = item[Extension_K];
  addMethodAndPlace(elements, info);
  elements[review("docID")] = docID;
  // Shared reviews show no date of the last exchange: their record has the time of an import there.
  if (info.getWorkflowType() != CWorkflowInfo::kSharedReview)
    putUnlessEmpty(elements, review("lastSync"), dateText(info.getRespondedDate()));
  putUnlessEmpty(elements, review("to"), textOf(info.getInvitees()));
  putUnlessEmpty(elements, review("cc"), textOf(info.getCCed()));
  putUnlessEmpty(elements, review("bcc"), textOf(info.getBCCed()));
  putUnlessEmpty(elements, review("folder"), textOf(info.getFolder()));
  if (const CHSPathName source = info.getSourceDocumentPath()) elements[review("sourceDoc")] = displayOf(source);
  if (hasOfflineCopy(info)) elements[review("isOffline")] = linkToItem(kOffline, docID);
  if (info.getDirection() == CWorkflowInfo::kInitiated) elements[review("isInitiated")] = true;

  elements[inbox("icon")] = kDocumentIcon;
  // In a source that lists only news each item has unread comments, and a highlight would tell
  // nothing.
  if (!listsOnlyNews() && info.getWorkflowType() == CWorkflowInfo::kSharedReview && HasUnreadComments(info))
    elements[inbox("highlight")] = true;
  if (const CEStr driver = textOf(info.getTrackerUI()); !driver.isEmpty()) {
    registerResource(docID, driver, CResourceManager::IS_JAVASCRIPT);
    elements[inbox("feedUI")] = driver;
  }
  if (const CEStr feed = textOf(info.getCommentFeed()); !feed.isEmpty()) addCommentFeed(elements, docID, feed);
  return item;
}

CAgg CReviewSource::getSourceContent() {
  std::map<CEStr, CAgg::Vector, CEStrLessNumbersFirst> folders;
  // Entered before the visit, so that a folder without reviews has an entry too, with an empty
  // list. A review whose folder is not among these names adds its own entry below.
  for (const CHSText& name : CWorkflowMgr::get().getWorkflowFolders(sourceURN()))
    if (!name.isEmpty()) folders[textOf(name)];
  CAgg::Vector unfiled;
  bool hasSourceDocuments = false;
  CWorkflowMgr::get().visitDocs([&](CWorkflowInfo* info) {
    if (shouldFilter(*info)) return true;
    const CHSText folder = info->getFolder();
    (folder.isEmpty() ? unfiled : folders[textOf(folder)]).push_back(itemOf(*info));
    // Only reviews that passed the filter count, so the channel offers no grouping by source
    // document on account of a review it does not show.
    hasSourceDocuments |= bool(info->getSourceDocumentPath());
    return true;
  });

  CAgg::Vector items;
  for (auto& [name, filed] : folders) {
    // A hidden item makes the tree show a folder that is empty.
    if (filed.empty()) filed.emplace_back()[Extension_K] = CAgg::Map{{review("folder"), name}, {inbox("hidden"), true}};
    std::ranges::move(filed, std::back_inserter(items));
  }
  // Reviews without a folder come after those of all folders.
  std::ranges::move(unfiled, std::back_inserter(items));

  CAgg channel = newChannel("UI/ReviewTracker", std::move(items), listsOnlyNews());
  channel[Extension_K][inbox("supplement")] = supplements();
  if (!folders.empty() || hasSourceDocuments)
    channel[Extension_K][inbox("groupBy")] = groupingBy(!folders.empty(), hasSourceDocuments);
  return channel;
}

/*
 * Puts together who takes part in a review, how many comments each has made and how well the feeds
 * were reached. updateInfo does so on request: readFeeds makes an entry for the author of each
 * feed that names one and then counts the comments, and after that the people in the review's
 * record get their status. The result stays in account_ until a change, a comment marked as read
 * or a newly found review resource drops it. The object observes both managers and holds a
 * reference to the review's resource, which the destructor gives back if the managers still exist.
 */
#include "plugin/collab/script/CJSReviewInfo.h"

#include "plugin/collab/records/MailAddresses.h"
#include "plugin/collab/shared/ReviewerIdentity.h"
#include "plugin/core/CLazyAtom.h"
#include "synchronizer/shared/FeedNames.h"
#include "synchronizer/shared/ResourceState.h"

namespace {

const CAgg& childOf(const CAgg& element, const char* name) { return element[qualifiedName(kReviewsNamespace, name)]; }

// For other kinds of review the empty text keeps findReviewResource from looking for anything, so
// their accounts are made without feeds.
CEStr sourceOf(const CWorkflowInfo& record) {
  return record.getWorkflowType() == CWorkflowInfo::kSharedReview ? record.getCommentSourceURL().utf8() : "";
}

// The reviewer with that address, in whatever capitals; a new one when there is none.
CAgg& reviewerOf(CAgg::Map& reviewers, const std::string& address) {
  for (auto& [known, reviewer] : reviewers)
    if (IsSameAddress(known, address)) return reviewer;
  return reviewers[address];
}

// Somebody without a feed gets an entry here, with cStatus alone.
void markReviewers(CAgg::Map& reviewers, const CEStr& people, const char* status) {
  for (const std::string& address : BareAddressesOf(people.utf8())) reviewerOf(reviewers, address)["cStatus"] = status;
}

// Whether the item is a status that somebody has set. Such an item does not count as a comment.
bool isState(const CAgg& item) {
  return !item[VerboseExtension_K][qualifiedName(MARQEL_XFDF_NAMESPACE, "text")][attr_K]["statemodel"]
              .toEStr()
              .isEmpty();
}

const CAgg& reviewerOf(const CAgg& channel) { return childOf(childOf(channel[Extension_K], "reviewInfo"), "reviewer"); }

// Counts comments of the feed's own author, or of all others: what they wrote before the review is in the initiator's
// feed.
void countComments(const CAgg& channel, bool ofItsAuthor, CJSReviewInfo::Account& account) {
  const CEStr email = childOf(reviewerOf(channel), "email").toEStr();
  const CAgg::Vector* items = channel[Items_K].getIf<CAgg::kVector>();
  if (!items) return;
  for (const CAgg& item : *items) {
    const CEStr author = item[Author_K].toEStr();
    // Brings the bare address into the form of an author. The empty name does not matter, since
    // IsSameReviewer goes by the addresses.
    const auto isBy = [&](const CEStr& address) { return IsSameReviewer(author, ReviewerID("", address)); };
    // A comment that names no author counts as one by the feed's own.
    if ((author.isEmpty() || isBy(email)) != ofItsAuthor || isState(item)) continue;
    const std::string guid = item[Guid_K].toEStr().utf8();
    // Without a GUID a comment cannot be recognised again, so it counts each time. The set spans
    // all feeds and both passes.
    const bool isFirst = guid.empty() || account.guids.insert(guid).second, isNew = !item[IsRead_K].toHSBool();
    account.comments += isFirst;
    account.newComments += isFirst && isNew;
    // Suppose Ann's comment is in her feed and, with the same GUID, in Bob's. The first pass
    // counts it for her, and the second finds the GUID taken and skips the copy: one comment in
    // total, one for Ann.
    if (!isFirst && !ofItsAuthor) continue;
    // Only people with a feed have an entry by now; a comment by anybody else counts in the totals
    // alone.
    for (auto& [address, reviewer] : account.reviewers) {
      if (!(ofItsAuthor ? IsSameAddress(address, email) : isBy(address))) continue;
      reviewer["nComments"].toHSInt32()++;
      reviewer["nNewComments"].toHSInt32() += isNew;
    }
  }
}

}  // namespace

CJSReviewInfo::CJSReviewInfo(const CWorkflowInfo& record, std::function<void()> didUpdateReview)
    : reviewID_(record.getDocID()),
      reviewURL_(sourceOf(record)),
      lastReviewerCount_(record.getLastReviewersCount()),
      didUpdateReview_(std::move(didUpdateReview)) {
  findReviewResource();
  if (CResourceManager::sm_instance && !reviewURL_.isEmpty()) CResourceManager::sm_instance->observers().add(this);
  CWorkflowMgr::get().addObserver(this);
}

CJSReviewInfo::~CJSReviewInfo() {
  if (CWorkflowMgr::sm_self) CWorkflowMgr::sm_self->removeObserver(this);
  CResourceManager* const resources = CResourceManager::sm_instance;
  if (!resources) return;
  resources->observers().remove(this);
  // This is the reference that findReviewResource has taken. It is given back only while the
  // resource is still known.
  if (resources->isResourceKnown(reviewResource_)) guarded([&] { resources->removeReference(reviewResource_); });
}

CWorkflowInfo* CJSReviewInfo::findRecord() const {
  return CWorkflowMgr::sm_self ? CWorkflowMgr::sm_self->findInfoForDocID(reviewID_) : nullptr;
}

// --- Changes. The callback may end this object. -------------------------------------------------

void CJSReviewInfo::didUpdateResource(ResourceID id, int32_t, CResource::State) {
  // The search has to come first: it makes sure that the manager exists and that reviewResource_
  // is valid. Changes to resources on which this review does not depend leave the account as it
  // is.
  if (findReviewResource() && CResourceManager::sm_instance->hasDependency(reviewResource_, id, false)) didChange();
}

void CJSReviewInfo::didChange() {
  // Dropped before the callback runs, so that a call of updateInfo from there counts anew.
  account_.reset();
  // Runs a copy, since the callback may delete this object and the stored function with it. No
  // member may be touched after this call.
  std::function<void()>{didUpdateReview_}();
}

// --- The account ---------------------------------------------------------------------------------

// The Synchronizer may learn of the review later than this object.
bool CJSReviewInfo::findReviewResource() {
  CResourceManager* const resources = CResourceManager::sm_instance;
  if (!resources || reviewURL_.isEmpty()) return false;
  // A resource can be forgotten, so the ID is checked at each call and looked up again by URL if
  // need be. One that is newly found gets a reference, and an account made without its feeds is
  // dropped.
  if (resources->isResourceKnown(reviewResource_)) return true;
  reviewResource_ = resources->isResourceKnown(reviewURL_, true);
  if (reviewResource_ == kNoResource) return false;
  resources->addReference(reviewResource_);
  account_.reset();
  return true;
}

const CJSReviewInfo::Account& CJSReviewInfo::updateInfo(const CWorkflowInfo& record) {
  const CEStr initiator(record.getInitiator().get()), invitees(record.getInvitees().get()), cc(record.getCCed().get());
  // Must come before the kept account is returned, because it drops that account when the resource
  // has only now been found.
  const bool hasFeeds = findReviewResource();
  if (account_) return *account_;
  Account account;
  // A record without an initiator is taken for this person's own review. The address has to be set
  // before readFeeds, which recognises the initiator's feed by it.
  account.initiatorEmail = initiator.isEmpty() ? IdentityText(kEmail) : initiator;
  if (hasFeeds) readFeeds(account);
  // Comes after the feeds, whose entries start as "Uninvited". Later calls overwrite earlier ones,
  // so an initiator who is also among the invitees ends as "Initiator".
  markReviewers(account.reviewers, invitees, "Required");
  markReviewers(account.reviewers, cc, "Optional");
  markReviewers(account.reviewers, account.initiatorEmail, "Initiator");
  return account_.emplace(std::move(account));
}

void CJSReviewInfo::readFeeds(Account& account) {
  CResourceManager& resources = *CResourceManager::sm_instance;
  // The first reviewer finds a folder without feeds, and a server that has gone is noticed at the folder.
  if (const CResource* const folder = resources.findInDependencyCache(reviewResource_, false);
      folder && folder->getStatus() != ResourceStatus::kNotTried) {
    account.hasEverConnected = ResourceStatus::isGood(folder->getStatus());
    if (!account.hasEverConnected) account.connectionStatus = folder->getStatus();
  }
  std::vector<ResourceID> feeds;
  for (const ResourceID id : resources.getDirectDependencies(reviewResource_)) {
    if (resources.getResourceType(id) != CResource::kRSS) continue;
    if (processReview(resources.getContents(id), account)) feeds.push_back(id);
    const CResource* const feed = resources.findInDependencyCache(id, false);
    // A feed that is not in the cache counts as 404. Good feeds do not reset the status, so a
    // failure of the folder remains visible, and of several failed feeds the last one is reported.
    if (const int32_t status = feed ? feed->getStatus() : 404; status < 200 || status > 399)
      account.connectionStatus = status;
    // Holds for a feed that fails now, too, and overrides what the folder has said.
    account.hasEverConnected = true;
  }
  // Own comments go first in all feeds, so that copies in other people's feeds find their GUIDs
  // taken. By now each of these feeds has its entry to count in.
  for (const bool ofItsAuthor : {true, false})
    for (const ResourceID id : feeds) countComments(resources.getContents(id), ofItsAuthor, account);
  // With 5 feeds now and 3 reviewers at the last count, 2 are new; fewer feeds than before give 0.
  account.newReviewers = std::max(0, int32_t(feeds.size()) - lastReviewerCount_);
}

// Answers false for a feed that names nobody.
bool CJSReviewInfo::processReview(const CAgg& channel, Account& account) {
  const CAgg& reviewer = reviewerOf(channel);
  const CEStr email = childOf(reviewer, "email").toEStr(), name = childOf(reviewer, "displayName").toEStr();
  // Such a feed adds neither comments nor a new reviewer, though its status still counts for the
  // connection.
  if (email.isEmpty()) return false;

  if (IsSameAddress(email, account.initiatorEmail)) account.initiatorName = name.utf8();

  CAgg& entry = reviewerOf(account.reviewers, email.utf8());
  // Replaces the whole entry. If two feeds have the same address, the later one's details stay,
  // but the comments of both count, since counting starts only after all feeds have been through
  // here.
  entry = CAgg::Map{{"nComments", 0},
                    {"nNewComments", 0},
                    {"cCorporation", childOf(reviewer, "corporation").toEStr().utf8()},
                    {"cTitle", childOf(reviewer, "title").toEStr().utf8()},
                    {"cStatus", "Uninvited"},
                    {"bIsAdmin", childOf(reviewer, "isAdmin").toHSBool()},
                    {"cState", childOf(reviewer, "reviewState").toEStr().utf8()},
                    {"bIsCurrentReviewer", IsSameAddress(email, IdentityText(kEmail))},
                    {"bHasParticipated", true}};
  // Without a name in the feed the entry has no cName at all, rather than an empty one.
  if (!name.isEmpty()) entry["cName"] = name;
  return true;
}

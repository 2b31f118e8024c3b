// The entries of a record. What has to do with its document is in CWorkflowInfoDocument.cc.
#include "plugin/collab/records/CWorkflowInfo.h"

#include "plugin/collab/CHVCollabMgr.h"
#include "plugin/collab/records/CWorkflowMgr.h"
#include "plugin/collab/records/MailAddresses.h"
#include "plugin/collab/records/ReviewEnvironment.h"
#include "plugin/collab/records/ReviewURLs.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/core/CPDDoc.h"
#include "plugin/core/url/URLParts.h"
#include "plugin/core/values/HSCabEntries.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/sync/CResourceManager.h"

namespace {

CHSText textOf(HSCabinet record, const char* key) { return CHSText(HSExtra::textEntry(record, key)); }
CEStr stringOf(HSCabinet record, const char* key) { return CEStr(HSExtra::textEntry(record, key)); }

// For callers that must not get null. Where a missing entry has to be told from an empty one,
// textOf is used instead.
CHSText textOrEmpty(HSCabinet record, const char* key) {
  CHSText text = textOf(record, key);
  text.ensure();
  return text;
}

// A null text is stored as an empty one. The text comes by value because release() gives it away
// to the record.
void putText(HSCabinet record, const char* key, CHSText text) {
  text.ensure();
  HSExtra::putText(record, key, text.release());
}

// Takes a null record too. getReviewMetadata needs this, as a record without metadata has no
// "extensions" cabinet to look into.
CAgg treeOf(HSCabinet record, const char* key) {
  const HSCabinet tree = record ? HSExtra::cabinetEntry(record, key) : nullptr;
  return tree ? HSCab2CAgg(tree) : CAgg();
}

void putTree(HSCabinet record, const char* key, CAgg tree) {
  HSExtra::putCabinet(record, key, CAgg2HSCab(std::move(tree)).release());
}

CHSPathName pathOf(HSCabinet record, const char* key) {
  HSFileSystem fileSystem = nullptr;
  const HSPath path = HSExtra::pathEntry(record, key, &fileSystem);
  return CHSPathName::adopt(path, fileSystem);
}

// The window of a document whose review is running; else null.
HVDoc sessionOf(PDDoc document) {
  // An answer that is not null also says that gCHVCollabMgr exists. getCommentFeed and
  // getTrackerUI rely on this and do not test it again.
  const HVDoc view = CPDDoc(document).getHVDoc();
  return view && gCHVCollabMgr && gCHVCollabMgr->isOpenForCollab(view) ? view : HVDoc();
}

// Finds a resource only for a shared review with an ID and while the resource manager exists. Any
// other answer than kNoResource thus means that sm_instance may be used, as resourceOf does.
ResourceID resourceIDOf(const CWorkflowInfo& info) {
  const std::string id = info.getDocID();
  if (info.getWorkflowType() != CWorkflowInfo::kSharedReview || id.empty() || !CResourceManager::sm_instance)
    return kNoResource;
  return CResourceManager::sm_instance->isResourceKnown(CollaborationURN(id), false);
}

const CResource* resourceOf(const CWorkflowInfo& info) {
  const ResourceID id = resourceIDOf(info);
  return id == kNoResource ? nullptr : CResourceManager::sm_instance->findInDependencyCache(id, false);
}

constexpr const char *kUnsent = "unsent", *kInstance = "instanceID";
// The login is left out, so that the same place reached under another login has the same key. A
// URL has to be encoded before it can name an entry.
std::string keyOfPlace(PDDoc file) { return HSCabEncodeName(URLWithoutLogin(DocumentURL(file))); }

// Answers the key of the entry that speaks for the file. A file that was moved, renamed or copied is known by its
// identifier, which is new with each save, also when another one lay in its place before.
std::string keyOfFile(HSCabinet files, PDDoc file) {
  std::string place = keyOfPlace(file);
  const std::string instance = fileIdentifierOf(file, FileIdentifier::instance);
  const auto isOfFile = [&](const std::string& key) {
    return HSCabBytes(HSExtra::cabinetEntry(files, key.c_str()), kInstance) == instance;
  };
  // Without an identifier only the place can tell. Otherwise the entry at the place counts first,
  // then any other with the same identifier. A file saved at P and then copied to Q has no entry
  // at Q, so the key of P is answered. If nothing fits, the place is the answer, though its entry
  // may be missing or belong to another file.
  if (instance.empty() || isOfFile(place)) return place;
  const std::vector<std::string> keys = HSCabKeys(files);
  const auto found = std::ranges::find_if(keys, isOfFile);
  return found == keys.end() ? place : *found;
}

CHSText bareAddresses(const CHSText& people) { return AddressListOf(BareAddressesOf(people.utf8())); }

// Keeps the known addresses in their order and spelling and appends those that are new. Each added
// one is compared with the list as it has grown, so repeats among the added ones go too: A, B with
// B, C, C gives A, B, C.
CHSText mergedAddresses(const CHSText& known, const CHSText& added) {
  std::vector<std::string> all = BareAddressesOf(known.utf8());
  for (std::string& address : BareAddressesOf(added.utf8()))
    if (std::ranges::none_of(all, [&](const std::string& present) { return IsSameAddress(present, address); }))
      all.push_back(std::move(address));
  return AddressListOf(all);
}

}  // namespace

// Lets code that holds the object only as a void pointer free it. The pointer must come from a
// CWorkflowInfo made with new.
void CWorkflowInfo::deleter(void* info) { delete static_cast<CWorkflowInfo*>(info); }

void CWorkflowInfo::broadcast() const { CWorkflowMgr::get().broadcastChange(document_); }

// Writes first and broadcasts then, so that whoever hears of the change already reads the new
// value. The other change functions keep the same order.
void CWorkflowInfo::changeInteger(const char* key, int32_t value) {
  HSExtra::putInteger(record_, key, value);
  broadcast();
}

void CWorkflowInfo::changeBoolean(const char* key, bool value) {
  HSExtra::putBoolean(record_, key, value);
  broadcast();
}

void CWorkflowInfo::changeText(const char* key, const CHSText& text) {
  putText(record_, key, text);
  broadcast();
}

// --- Where the document lies -------------------------------------------------------------------------

std::string CWorkflowInfo::getDocID() const {
  // The remote ID counts only in a browser review that has one. In all other cases the local ID
  // answers, also for a browser review whose record lacks the remote entry.
  const bool isRemote = getWorkflowType() == kBrowserReview && HSExtra::hasEntry(record_, "remoteID");
  return std::string(HSCabString(record_, isRemote ? "remoteID" : "localID"));
}
void CWorkflowInfo::setDocID(std::string_view id) { HSCabPutString(record_, "localID", id); }
CEStr CWorkflowInfo::getHavrelaURL() const { return CreateReviewOpenURLWithDocID(getDocID()); }

// Other types of review get an empty string, even if the record has such an entry.
std::string CWorkflowInfo::getRemoteURL() const {
  const WorkflowType type = getWorkflowType();
  return type == kBrowserReview || type == kSharedReview ? std::string(HSCabString(record_, "remoteURL")) : "";
}

CHSPathName CWorkflowInfo::getLocalPath() const {
  return getWorkflowType() == kBrowserReview ? CHSPathName() : pathOf(record_, "localPathName");
}

CHSPathName CWorkflowInfo::getSourceDocumentPath() const { return pathOf(record_, "srcDocPathName"); }
void CWorkflowInfo::setSourceDocumentPath(const CHSPathName& path) {
  // An empty path takes the entry away, so no path is stored that leads nowhere.
  if (!path) return HSExtra::removeEntry(record_, "srcDocPathName");
  HSExtra::putPath(record_, "srcDocPathName", path.getFileSystem(), path.get());
}

// An open document tells its title itself. The stored one, which updateInfo writes, serves when
// there is no document.
CHSText CWorkflowInfo::getTitle() const { return document_ ? getTitle(document_) : textOrEmpty(record_, "title"); }

// --- The review --------------------------------------------------------------------------------------

CWorkflowInfo::WorkflowType CWorkflowInfo::getWorkflowType() const {
  // Here -1 stands for a record that does not tell its type. The type is then worked out at each
  // call and not stored: by whether the open document is shown in a browser, or without a document
  // by whether the record has a remote URL.
  if (const int32_t stored = HSExtra::integerEntry(record_, "workflow_type", -1); stored != -1)
    return WorkflowType(stored);
  const bool isOnline =
      document_ ? HVDocIsInBrowser(CPDDoc(document_).getHVDoc()) : HSExtra::hasEntry(record_, "remoteURL");
  return isOnline ? kBrowserReview : kEmailReview;
}
void CWorkflowInfo::setWorkflowType(WorkflowType type) { changeInteger("workflow_type", type); }

CWorkflowInfo::WorkflowState CWorkflowInfo::getWorkflowState() const {
  return WorkflowState(HSExtra::integerEntry(record_, "workflow_state", kRunning));
}
void CWorkflowInfo::setWorkflowState(WorkflowState state) { changeInteger("workflow_state", state); }

// A record without a direction counts as this person's own review, and getInitiator then answers
// null.
CWorkflowInfo::ReviewDirection CWorkflowInfo::getDirection() const {
  return ReviewDirection(HSExtra::integerEntry(record_, "direction", kInitiated));
}
void CWorkflowInfo::setDirection(ReviewDirection direction) { changeInteger("direction", direction); }

int32_t CWorkflowInfo::getPosition() const { return HSExtra::integerEntry(record_, "position", 0); }
void CWorkflowInfo::setPosition(int32_t position) { changeInteger("position", position); }

CEStr CWorkflowInfo::getInitJS() const { return stringOf(record_, "initJS"); }
void CWorkflowInfo::setInitJS(const CEStr& script) { changeText("initJS", script.utf8()); }

CHSText CWorkflowInfo::getFolder() const { return textOf(record_, "folder"); }
void CWorkflowInfo::setFolder(const CHSText& name) {
  // Setting the same name again changes nothing and so broadcasts nothing. Several setters below
  // compare first for the same reason.
  if (name != getFolder()) changeText("folder", name);
}

CAgg CWorkflowInfo::getReviewMetadata(const CEStr& name) const {
  return name.isNull() ? CAgg() : treeOf(HSExtra::cabinetEntry(record_, "extensions"), HSCabEncodeName(name).c_str());
}
void CWorkflowInfo::setReviewMetadata(const CEStr& name, const CAgg& value) {
  if (name.isNull()) return;
  // Creates the "extensions" cabinet if it is not there yet. The name is encoded just as in
  // getReviewMetadata; the two must agree, or the value is not found again.
  putTree(HSExtra::makeCabinetEntry(record_, "extensions", true), HSCabEncodeName(name).c_str(), value);
  broadcast();
}

CAgg::Vector CWorkflowInfo::getApprovalState() const {
  // While the document has a window, the running review answers. After that the copy that
  // updateInfo stored does, and a missing or differently shaped entry gives an empty list.
  if (const HVDoc view = CPDDoc(document_).getHVDoc(); view && gCHVCollabMgr)
    return gCHVCollabMgr->getApprovalState(view);
  CAgg stored = treeOf(record_, "approvalState");
  return stored.getType() == CAgg::kVector ? std::move(stored.toVector()) : CAgg::Vector();
}

CAgg CWorkflowInfo::getCommentState() const {
  CAgg::Map counts;
  if (document_) {
    // Has to come before getAnnotVector, so that the factory knows the comments of the document.
    // The loop then counts by author: two comments by A and one by B give A: 2, B: 1.
    gCPDAnnotFactory->internPDDoc(document_);
    for (CPDAnnot* annot : gCPDAnnotFactory->getAnnotVector(document_))
      counts[annot->getParam(author_K).toEStr()].toHSInt32()++;
  } else if (const HSCabinet stored = HSExtra::cabinetEntry(record_, "commentState")) {
    // The authors are the keys of the stored cabinet and are encoded there, so they are decoded to
    // give the same map that an open document gives.
    for (const std::string& key : HSCabKeys(stored))
      counts[HSCabDecodeName(key)] = HSExtra::integerEntry(stored, key.c_str(), 0);
  }
  return counts;
}

// Copies into the record what only an open document can tell, so that the getters can still answer
// when it is closed. The approvals, the comment counts and the title are put without a broadcast;
// only a changed feed or tracker makes one, through its setter.
void CWorkflowInfo::updateInfo() {
  if (!document_) return;
  CAgg::Vector approvals = getApprovalState();
  for (CAgg& approval : approvals) approval.remove("Annot");  // a comment does not outlast its document
  putTree(record_, "approvalState", std::move(approvals));
  putTree(record_, "commentState", getCommentState());
  updateOnlineInfo();
  // An empty title does not overwrite the one stored earlier.
  if (CHSText title = getTitle(document_); !title.isEmpty()) putText(record_, "title", std::move(title));
}

// --- People and dates --------------------------------------------------------------------------------

CHSText CWorkflowInfo::getInvitees() const { return textOrEmpty(record_, "to"); }
// Only the bare addresses are stored, here and for the two copies below. This is the form that
// mergedAddresses works with.
void CWorkflowInfo::setInvitees(const CHSText& addresses) { changeText("to", bareAddresses(addresses)); }
CHSText CWorkflowInfo::getCCed() const { return textOrEmpty(record_, "cc"); }
void CWorkflowInfo::setCCed(const CHSText& addresses) { changeText("cc", bareAddresses(addresses)); }
CHSText CWorkflowInfo::getBCCed() const { return textOrEmpty(record_, "bcc"); }
void CWorkflowInfo::setBCCed(const CHSText& addresses) { changeText("bcc", bareAddresses(addresses)); }

void CWorkflowInfo::addPeople(const CHSText& invitees, const CHSText& cc, const CHSText& bcc) {
  // Must live until the last of the three setters has run, since each of them broadcasts by
  // itself.
  const CWorkflowMgr::Batch batch;
  setInvitees(mergedAddresses(getInvitees(), invitees));
  setCCed(mergedAddresses(getCCed(), cc));
  setBCCed(mergedAddresses(getBCCed(), bcc));
}

// Null says that this person began the review. An empty text says that somebody else did but that
// the record has no address.
CHSText CWorkflowInfo::getInitiator() const {
  return getDirection() == kInitiated ? CHSText(nullptr) : textOrEmpty(record_, "from");
}
void CWorkflowInfo::setInitiator(const CHSText& address) { changeText("from", address); }

bool CWorkflowInfo::getInitiatorEmailRequest() const {
  return HSExtra::booleanEntry(record_, "initiatorEmailRequest", false);
}
void CWorkflowInfo::setInitiatorEmailRequest(bool requested) {
  // The default is the opposite of the wanted value, so a missing entry always counts as
  // different. Setting false on a new record therefore stores false, where a plain comparison with
  // the getter would leave the entry out.
  if (HSExtra::booleanEntry(record_, "initiatorEmailRequest", !requested) != requested)
    changeBoolean("initiatorEmailRequest", requested);
}

CEStr CWorkflowInfo::getSentComments() const { return stringOf(record_, "sentComments"); }
void CWorkflowInfo::setSentComments(const std::string& dates) { changeText("sentComments", dates); }

int32_t CWorkflowInfo::getSentPageCount() const { return HSExtra::integerEntry(record_, "sentPages", 0); }
void CWorkflowInfo::setSentPageCount(int32_t count) { changeInteger("sentPages", count); }

// A date is stored in a small tree of its own under the key. Without its "date" entry the answer
// is nullopt, which is also what remains after setDate was given no date.
CWorkflowInfo::Date CWorkflowInfo::getDate(const char* key) const {
  const CAgg stored = treeOf(record_, key);
  return stored.has("date") ? Date(stored["date"].toHSTimeRec()) : std::nullopt;
}

void CWorkflowInfo::setDate(const char* key, const Date& date) {
  // No date removes the whole entry. The broadcast comes in both cases, even if nothing was there
  // to remove.
  date ? putTree(record_, key, CAgg::Map{{"date", *date}}) : HSExtra::removeEntry(record_, key);
  broadcast();
}

// --- Toolbars ----------------------------------------------------------------------------------------

bool CWorkflowInfo::getAutoShowCommentingToolbar() const {
  return HSExtra::booleanEntry(record_, "autoShowCommentingToolbar", false);
}
// Unlike the setters above, those for the three toolbars write the entry without telling anyone.
void CWorkflowInfo::setAutoShowCommentingToolbar(bool show) {
  HSExtra::putBoolean(record_, "autoShowCommentingToolbar", show);
}
bool CWorkflowInfo::getAutoShowAdvCommentingToolbar() const {
  return HSExtra::booleanEntry(record_, "autoShowAdvCommentingToolbar", false);
}
void CWorkflowInfo::setAutoShowAdvCommentingToolbar(bool show) {
  HSExtra::putBoolean(record_, "autoShowAdvCommentingToolbar", show);
}
bool CWorkflowInfo::getAutoShowMeasuringToolbar() const {
  return HSExtra::booleanEntry(record_, "autoShowMeasuringToolbar", false);
}
void CWorkflowInfo::setAutoShowMeasuringToolbar(bool show) {
  HSExtra::putBoolean(record_, "autoShowMeasuringToolbar", show);
}

// --- Where the comments live -------------------------------------------------------------------------

CHSText CWorkflowInfo::getCommentFeed() {
  if (const HVDoc view = sessionOf(document_)) {
    // A running review knows better than the record. If it has no feed, the answer is null,
    // although the record may still have an older one.
    const CEStr live = gCHVCollabMgr->getCommentFeed(view);
    if (live.isEmpty()) return nullptr;
    // Asking can thus change the record and broadcast, which is why this getter is not const.
    setCommentFeed(live.utf8());
  }
  return textOf(record_, "commentsURL");
}

void CWorkflowInfo::setCommentFeed(const CHSText& url) {
  // The login is cut off before the comparison, so that a URL which differs only in its login is
  // no change. It also keeps the login out of the record.
  if (const CHSText bare = URLWithoutLogin(url.utf8()); bare != textOf(record_, "commentsURL"))
    changeText("commentsURL", bare);
}

// Works as getCommentFeed does: the running review is asked first and its answer recorded, and an
// empty answer gives null without touching the record.
CHSText CWorkflowInfo::getTrackerUI() {
  if (const HVDoc view = sessionOf(document_)) {
    const CEStr live = gCHVCollabMgr->getTrackerUI(view);
    if (live.isEmpty()) return nullptr;
    setTrackerUI(live.utf8());
  }
  return textOf(record_, "trackerUI");
}

void CWorkflowInfo::setTrackerUI(const CHSText& name) {
  if (name != textOf(record_, "trackerUI")) changeText("trackerUI", name);
}

// Refreshes both entries for a document shown in a browser. An empty answer leaves the stored
// value in place, so the last one known survives.
void CWorkflowInfo::updateOnlineInfo() {
  const HVDoc view = CPDDoc(document_).getHVDoc();
  if (!gCHVCollabMgr || !HVDocIsInBrowser(view)) return;
  if (const CEStr feed = gCHVCollabMgr->getCommentFeed(view); !feed.isEmpty()) setCommentFeed(feed.utf8());
  if (const CEStr name = gCHVCollabMgr->getTrackerUI(view); !name.isEmpty()) setTrackerUI(name.utf8());
}

CEStr CWorkflowInfo::getCommentSourceURL() const { return stringOf(record_, "commentSource"); }
// The stored URL has no login, so the given one must lose its own before the two are compared.
bool CWorkflowInfo::isCommentSourceURL(std::string_view url) const {
  return getCommentSourceURL() == URLWithoutLogin(url);
}
CEStr CWorkflowInfo::getCommentServer() const { return stringOf(record_, "commentServer"); }

void CWorkflowInfo::setCommentSourceURL(const CEStr& url) {
  constexpr std::size_t kLongestServer = 126;
  const std::string bare = URLWithoutLogin(url.utf8());
  miUrlParts parts;
  miCrackUrl(bare, parts);
  // The host is cut to 126 characters. It is put without a broadcast and before the URL, so the
  // single broadcast of changeText finds both entries up to date.
  putText(record_, "commentServer", parts.host.substr(0, kLongestServer));
  changeText("commentSource", bare);
}

CEStr CWorkflowInfo::getCommentDestinationURL() const { return stringOf(record_, "commentDestination"); }
void CWorkflowInfo::setCommentDestinationURL(const CEStr& url) {
  changeText("commentDestination", URLWithoutLogin(url.utf8()));
}
CEStr CWorkflowInfo::getDriverURI() const { return stringOf(record_, "driverURI"); }
void CWorkflowInfo::setDriverURI(const CEStr& uri) { changeText("driverURI", URLWithoutLogin(uri.utf8())); }

// --- A shared review ---------------------------------------------------------------------------------

int32_t CWorkflowInfo::getDraftCommentCount() const { return HSExtra::integerEntry(record_, "draftComments", 0); }
void CWorkflowInfo::setDraftCommentCount(int32_t count) {
  if (count != getDraftCommentCount()) changeInteger("draftComments", count);
}

CWorkflowInfo::Unsent CWorkflowInfo::getUnsent(PDDoc file) const {
  // As soon as the "unsent" cabinet exists, only its entries count, and a file without one has
  // nothing unsent. The record itself is read only while that cabinet is missing.
  const HSCabinet files = HSExtra::cabinetEntry(record_, kUnsent);
  // In records of earlier versions what is unsent stands beside the rest, for whatever file.
  const HSCabinet unsent = files ? HSExtra::cabinetEntry(files, keyOfFile(files, file).c_str()) : record_;
  if (!unsent) return {};
  return {stringOf(unsent, "drafts").utf8(), stringOf(unsent, "unsentDeletions").utf8(),
          stringOf(unsent, "deletedWords").utf8()};
}
void CWorkflowInfo::setUnsent(PDDoc file, const Unsent& unsent) {
  // Nothing is written when there was nothing before either. If the record still has old entries
  // beside the cabinet, getUnsent finds them, the test fails, and an empty entry is written that
  // from then on hides them.
  if (unsent == Unsent() && unsent == getUnsent(file)) return;
  // The entry of another place stays: the file may be a copy of the one there. So this one has its own, also for
  // nothing.
  const HSCabinet files = HSExtra::makeCabinetEntry(record_, kUnsent, true);
  const std::string place = keyOfPlace(file);
  // The entry is made anew, so that nothing remains of another file that lay in this place before.
  HSExtra::removeEntry(files, place.c_str());
  const HSCabinet entry = HSExtra::makeCabinetEntry(files, place.c_str(), true);
  // Without the identifier keyOfFile could not find this entry again once the file is moved or
  // copied. It is new with each save, so this has to be called again after a save to keep the two
  // together.
  HSCabPutBytes(entry, kInstance, fileIdentifierOf(file, FileIdentifier::instance));
  putText(entry, "drafts", unsent.drafts);
  putText(entry, "unsentDeletions", unsent.deletions);
  putText(entry, "deletedWords", unsent.deletedWords);
  broadcast();
}
CEStr CWorkflowInfo::getNotAdopted() const { return stringOf(record_, "notAdopted"); }
void CWorkflowInfo::setNotAdopted(const CHSText& comments) { changeText("notAdopted", comments); }
CEStr CWorkflowInfo::getOfferedToAdopt() const { return stringOf(record_, "offeredToAdopt"); }
void CWorkflowInfo::setOfferedToAdopt(const CHSText& comments) {
  // A missing entry counts as empty here, so setting an empty list on a new record writes and
  // broadcasts nothing.
  if (comments != textOrEmpty(record_, "offeredToAdopt")) changeText("offeredToAdopt", comments);
}

int32_t CWorkflowInfo::getLastReviewersCount() const { return HSExtra::integerEntry(record_, "numReviewers", 0); }
void CWorkflowInfo::setLastReviewersCount(int32_t count) {
  if (count != getLastReviewersCount()) changeInteger("numReviewers", count);
}

bool CWorkflowInfo::isWorkingOffline() const { return HSExtra::booleanEntry(record_, "workDisconnected", false); }
void CWorkflowInfo::setIsWorkingOffline(bool isOffline) {
  if (isOffline != isWorkingOffline()) changeBoolean("workDisconnected", isOffline);
}

// True when the resource manager knows the review; whether it was ever reached is what
// hasConnectedOnce tells.
bool CWorkflowInfo::hasSharedReviewInfo() const { return resourceIDOf(*this) != kNoResource; }

// Takes the direct dependencies of the review's resource as the sign of a connection. A review
// that is not in the cache counts as never connected.
bool CWorkflowInfo::hasConnectedOnce() const {
  const CResource* const review = resourceOf(*this);
  return review && !review->getDirectDependencies().empty();
}

// Gives one status for the review and what enumerate visits with it. Good ones leave the status
// alone and each bad one replaces it, so the last bad one is answered: good, bad A, good, bad B
// gives B. A review without a resource is reported as not found.
int32_t CWorkflowInfo::getConnectionStatus() const {
  const CResource* const review = resourceOf(*this);
  if (!review) return ResourceStatus::kNotFound;
  int32_t status = ResourceStatus::kOK;
  review->enumerate([&](CResource& resource) {
    if (!ResourceStatus::isGood(resource.getStatus())) status = resource.getStatus();
  });
  return status;
}

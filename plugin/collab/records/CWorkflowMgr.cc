// The records, their observers and their folders. What happens to documents is in CWorkflowMgrEvents.cc.
#include "plugin/collab/records/CWorkflowMgr.h"

#include <algorithm>

#include "host/api/Mox.h"
#include "host/api/StoredCabinets.h"
#include "host/api/viewer/StatusItems.h"
#include "plugin/collab/records/DocumentID.h"
#include "plugin/collab/records/FollowedDocument.h"
#include "plugin/collab/records/ReviewEnvironment.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/core/CPDDoc.h"
#include "plugin/core/miHVAlert.h"
#include "plugin/core/url/URLParts.h"
#include "plugin/core/values/HSCabEntries.h"
#include "plugin/viewer/HVAlertError.h"
#include "resources/strings/review-records.h"

namespace {

// Finds the review record for a document, adds, moves and removes records, and tells observers and
// status items of changes. A search of the store gives a cabinet; if that is a proxy it is first
// followed to the real record, and then the object kept inside the cabinet is fetched or made.
// Changes collect in queued_ until the outermost Batch ends; then the store is saved, and after
// that the observers hear of it. Observers hear of a removal at once, while the object still
// exists. Names of folders are kept in a preference of their own.
constexpr const char *kSection = "Collab", *kRecordsKey = "Workflows", *kFoldersKey = "WorkflowFolders";
constexpr const char *kObjectKey = "CWorkflowInfoP", *kObjectType = "CWorkflowInfo*";

// A file that somebody sends may be a copy for several reviews. It is an answer for the one that this person has
// started; the copy of an approval that was received gets none.
int32_t rankOf(HSCabinet record) {
  if (HSExtra::integerEntry(record, "direction", CWorkflowInfo::kInitiated) == CWorkflowInfo::kInitiated) return 2;
  // A missing kind reads as -1 and ranks 1 here, while a missing direction counts as initiated and
  // has already ranked 2 above.
  return HSExtra::integerEntry(record, "workflow_type", -1) == CWorkflowInfo::kApproval ? 0 : 1;
}

bool isSharedReview(HSCabinet record) {
  // The default -1 is no WorkflowType, so a record without a kind is not taken for a shared one.
  return HSExtra::integerEntry(record, "workflow_type", -1) == CWorkflowInfo::kSharedReview;
}

MoxObj entryOfFDF(MoxDoc fdf, HSAtom key) {
  const MoxObj dictionary = Mox::entryValue(Mox::documentCatalog(fdf), FDF_K);
  return Mox::objectType(dictionary) == kMoxDictionary ? Mox::entryValue(dictionary, key) : MoxObj();
}

std::string bytesOfString(MoxObj object) {  // empty for any other object
  int32_t length = 0;
  const char* const bytes = Mox::objectType(object) == kMoxString ? Mox::stringValue(object, &length) : "";
  // Built with its length, since a PDF string may contain zero bytes, at which a plain C string
  // would end.
  return std::string(bytes, std::size_t(length));
}

HSCabinetOwner readFromFolderDB() {
  const HSCabinet stored = HavrView::cabinetPreference(kSection, kFoldersKey);
  // The answer owns its cabinet in both cases; nothing stored yet gives an empty one, so callers
  // need no test for null.
  return HSCabinetOwner(stored ? stored : HSExtra::newCabinet());
}

void changeFolderDB(const CEStr& set, const std::vector<CHSText>& before, const std::vector<CHSText>& after) {
  const std::string key = HSCabEncodeName(set);
  // Old and new state each hold just the one set, so the other sets are not part of the change.
  // The key is encoded as in getWorkflowFolders, or the list would not be found again.
  HSCabinet sets[] = {HSExtra::newCabinet(), HSExtra::newCabinet()};
  HSExtra::putCabinet(sets[0], key.c_str(), CAgg2HSCab(before).release());
  HSExtra::putCabinet(sets[1], key.c_str(), CAgg2HSCab(after).release());
  HavrViewUserInterface::changeCabinetPreference(kSection, kFoldersKey, sets[0], sets[1]);
  HavrViewUserInterface::savePreferences(kSection);
}

}  // namespace

CWorkflowMgr& CWorkflowMgr::get() {
  // sm_self is set only after the constructor has returned, so nothing that the constructor calls
  // may come back to get(): it would start another manager.
  if (!sm_self) sm_self = new CWorkflowMgr;
  return *sm_self;
}

CWorkflowMgr::CWorkflowMgr() : store_(kSection, kRecordsKey) {
  store_.setRank(&rankOf);
  // Records that are there from the start are marked without a didAdd, so that reload announces
  // only those that came later. The assignment yields true, which also keeps the visit going.
  visitDocs([](CWorkflowInfo* info) { return info->isAnnounced_ = true; });
  listen(true);
}

CWorkflowMgr::~CWorkflowMgr() {
  listen(false);
  store_.takeRemoved();
  store_.visitDocs([](HSCabinet record, const DocIdentity&) {
    HSExtra::removeEntry(record, kObjectKey);
    return true;
  });
}

// --- Finding records ---------------------------------------------------------------------------------

// Another viewer may have written the record, so the object is made when it is first asked for.
CWorkflowInfo* CWorkflowMgr::getWorkflowObjForCab(HSCabinet record) {
  // A proxy has no object. Whoever may hold one has to pass it through getRealCabWithProxy first.
  if (!record || isProxy(record)) return nullptr;
  if (void* const info = HSExtra::pointerEntry(record, kObjectKey, kObjectType))
    return static_cast<CWorkflowInfo*>(info);
  auto* const info = new CWorkflowInfo(record);
  // The cabinet holds the object together with its deleter, and later calls find the same object
  // here, so pointers to it stay comparable. Callers must not delete it.
  HSExtra::putPointer(record, kObjectKey, kObjectType, info, &CWorkflowInfo::deleter);
  return info;
}

bool CWorkflowMgr::isProxy(HSCabinet record) { return record && HSExtra::hasEntry(record, "reviewProxy"); }

HSCabinet CWorkflowMgr::getRealCabWithProxy(HSCabinet proxy) {
  // Any cabinet that is not a proxy, null included, comes back unchanged.
  return isProxy(proxy) ? findCabForDocID(HSCabString(proxy, "reviewProxy")) : proxy;
}

// In another network the name of a server may stand for another address, which gives the document another ID.
HSCabinet CWorkflowMgr::findCabForSameURL(PDDoc document) {
  const std::string url = URLWithoutLogin(DocumentURL(document));
  // Local files are left out: this search is for documents on servers only.
  if (url.empty() || miSameUrlText(url.substr(0, 5), "file:", true)) return nullptr;
  const std::string permanentID = fileIdentifierOf(document, FileIdentifier::permanent);
  HSCabinet found = nullptr;
  store_.visitDocs([&](HSCabinet record, const DocIdentity& identity) {
    // The stored address has no login, hence the stripped one above. The permanent identifier must
    // agree too, or a different document put at the same address later would get this review.
    if (HSCabString(record, "remoteURL") == url && identity.permanentID == permanentID) found = record;
    return !found;
  });
  return found;
}

HSCabinet CWorkflowMgr::findCabForDoc(PDDoc document, bool loose, int32_t* match) {
  constexpr int32_t kThisFile = kMatchDocID | kMatchPermanentID;
  int32_t quality = 0;
  HSCabinet record = store_.findDoc(document, &quality);
  // A match without the document ID is weak. A record with the same address and permanent
  // identifier is preferred to it and counts as a full match.
  if (record && !(quality & kMatchDocID))
    if (const HSCabinet same = findCabForSameURL(document)) {
      record = same;
      quality = kThisFile;
    }
  if (match) *match = quality;
  // A strict search wants document ID and permanent identifier both. If only the permanent
  // identifier agrees, the record is answered for a loose search or a shared review, otherwise
  // null; `match` has been filled in either way.
  return record && (loose || isSharedReview(record) || (quality & kThisFile) == kThisFile) ? record : nullptr;
}

CWorkflowInfo* CWorkflowMgr::findInfoForDoc(PDDoc document, bool loose, int32_t* match) {
  // Set first, so that the early return below leaves a defined value.
  if (match) *match = 0;
  if (!document || AllReviewsAreDisabled(CPDDoc(document).getHVDoc())) return nullptr;
  const HSCabinet record = findCabForDoc(document, loose, match);
  // Only a loose search follows proxies. In a strict one a proxy ends as null, because it has no
  // object.
  if (loose) return getWorkflowObjForCab(getRealCabWithProxy(record));
  CWorkflowInfo* const info = getWorkflowObjForCab(record);
  if (!info) return nullptr;
  // While the record is bound, it belongs to that one open document; a second open copy with the
  // same identifiers gets null.
  if (info->getPDDoc()) return info->getPDDoc() == document ? info : nullptr;
  // A closed review that was received accepts a temporary file; one that this person began does
  // not, so a temporary copy is not mistaken for its document.
  return info->getDirection() == CWorkflowInfo::kReceived || !isTemp(document) ? info : nullptr;
}

// A shared review is also found for other files with its permanent identifier, such as the archive copy of a protected
// document; unless they join it, it is not theirs.
CWorkflowInfo* CWorkflowMgr::findInfoOfFile(PDDoc document) {
  CWorkflowInfo* const info = findInfoForDoc(document);
  // The path decides only for a shared review that is closed. A bound one has already been
  // compared with the document by findInfoForDoc.
  if (!info || info->getPDDoc() || info->getWorkflowType() != CWorkflowInfo::kSharedReview) return info;
  const HSFile file = CPDDoc(document).getFile();
  return file && CHSPathName(file) == info->getLocalPath() ? info : nullptr;
}

HSCabinet CWorkflowMgr::findCabForDocID(std::string_view id) {
  return store_.findDoc(DocIdentity{.docID = std::string(id)});
}

CWorkflowInfo* CWorkflowMgr::findInfoForDocID(std::string_view id) { return getWorkflowObjForCab(findCabForDocID(id)); }

std::string CWorkflowMgr::getDocID(PDDoc document) {
  const CWorkflowInfo* const review = findInfoForDoc(document);
  // The stored ID is used for a browser review, since the one computed now may differ in another
  // network; findCabForSameURL finds such records.
  return review && review->getWorkflowType() == CWorkflowInfo::kBrowserReview ? review->getDocID()
                                                                              : CollabGetDocID(document);
}

bool CWorkflowMgr::FDFHasURLFKey(MoxDoc fdf) {
  // An address here means that the form data names a document by its place, and findInfoForFDF
  // then does not search by identifier. The comparison is by exact lower-case prefix.
  const std::string file = bytesOfString(entryOfFDF(fdf, F_K));
  return file.starts_with("ftp:") || file.starts_with("http:") || file.starts_with("https:") ||
         file.starts_with("file:");
}

HSCabinet CWorkflowMgr::findCabForFDF(MoxDoc fdf) {
  MoxObj id = entryOfFDF(fdf, ID_K);
  // The first element of the identifier array is the permanent one. An ID that is a plain string
  // is used as it is.
  if (Mox::objectType(id) == kMoxArray && Mox::arrayLength(id) > 0) id = Mox::elementValue(id, 0);
  return store_.findDoc(DocIdentity{.permanentID = bytesOfString(id)});
}

CWorkflowInfo* CWorkflowMgr::findInfoForFDF(MoxDoc fdf) {
  return FDFHasURLFKey(fdf) ? nullptr : getWorkflowObjForCab(getRealCabWithProxy(findCabForFDF(fdf)));
}

void CWorkflowMgr::visitProxies(std::string_view id, const std::function<void(HSCabinet)>& visit) {
  // Ordinary records have no "reviewProxy" entry, and an empty ID could pass for that.
  if (id.empty()) return;
  store_.visitDocs([&](HSCabinet record, const DocIdentity&) {
    if (HSCabString(record, "reviewProxy") == id) visit(record);
    return true;
  });
}

HSCabinet CWorkflowMgr::findFirstProxy(std::string_view id) {
  HSCabinet first = nullptr;
  visitProxies(id, [&](HSCabinet proxy) { first = first ? first : proxy; });
  return first;
}

void CWorkflowMgr::visitDocs(const CVisitor& visit) {
  store_.visitDocs([&](HSCabinet record, const DocIdentity&) {
    CWorkflowInfo* const info = getWorkflowObjForCab(record);
    // Proxies are passed over without ending the visit; a visitor ends it by answering false.
    return !info || visit(info);
  });
}

bool CWorkflowMgr::isTemp(PDDoc document) {
  if (CPDDoc(document).getFlags() & kDocTemporary) return true;
  const HSFile file = CPDDoc(document).getFile();
  CHSPathName folder;
  // If the temporary folder cannot be determined, the document counts as a lasting one.
  if (!file || folder.initSpecialFolder(CHSPathName::kUser, kTemporaryFolder, true) != 0) return false;
  const CHSPathName path(file);
  // The added slash keeps a neighbour out: with the folder "/tmp", "/tmp/a.pdf" is temporary and
  // "/tmpfiles/a.pdf" is not.
  return path.getFileSystem() == folder.getFileSystem() && path.diPath().starts_with(folder.diPath() + "/");
}

// --- Changing records --------------------------------------------------------------------------------

CWorkflowInfo* CWorkflowMgr::addInfoForDoc(PDDoc document, bool remote) {
  // Removing, adding and binding each report a change; held together they make one save and one
  // didChange.
  const Batch batch;
  removeInfo(findInfoOfFile(document));
  removeInfo(findInfoForDocID(CollabGetDocID(document)));  // of another document, which lay there before
  CWorkflowInfo* const info = getWorkflowObjForCab(store_.addDoc(document));
  info->setPDDoc(document);
  // setPDDoc has just chosen address or path by the kind of the record. Here the caller's `remote`
  // decides, so this has to come second.
  setPathInfoForDoc(document, info->getCab(), remote);
  // Marked before the observers hear of it, so that a reload does not announce the record again.
  info->isAnnounced_ = true;
  follow(document);
  observers_.tell([&](CWorkflowMgrObserver& observer) { observer.didAdd(info); });
  broadcastChange(document);
  return info;
}

void CWorkflowMgr::setPathInfoForDoc(PDDoc document, HSCabinet record, bool remote) {
  // A record keeps an address or a path, not both: storing one removes the other. A remote
  // document without an address is stored by its file, and one with neither leaves the entries as
  // they were.
  if (const std::string url = remote ? DocumentURL(document) : ""; !url.empty()) {
    HSCabPutString(record, "remoteURL", URLWithoutLogin(url));
    HSExtra::removeEntry(record, "localPathName");
  } else if (const HSFile file = CPDDoc(document).getFile()) {
    const CHSPathName path(file);
    HSExtra::putPath(record, "localPathName", path.getFileSystem(), path.get());
    HSExtra::removeEntry(record, "remoteURL");
  }
}

// The record and its object stay the same, so that nothing is lost and who points at them may go on.
void CWorkflowMgr::moveRecord(CWorkflowInfo& info, PDDoc document, bool keepsDocID) {
  const Batch batch;
  const HSCabinet record = info.getCab();
  const DocIdentity identity = DocIdentity::of(document);
  // This must come before the proxies below are changed. removeInfo also removes the proxies that
  // carry the former record's ID, and once renamed, those of this record would carry the same one.
  if (CWorkflowInfo* const former = findInfoForDocID(identity.docID); former != &info) removeInfo(former);
  if (!keepsDocID) {
    // The proxies are found by the old ID, so they change before the record does. Moving from "A"
    // to "B", each proxy that says "A" now says "B", and then the record becomes "B".
    visitProxies(CDocDataStore::identityOf(record).docID,
                 [&](HSCabinet proxy) { HSCabPutString(proxy, "reviewProxy", identity.docID); });
    info.setDocID(identity.docID);
  }
  // An identifier that the new file lacks is removed, so that the old file's value does not go on
  // matching.
  for (const auto& [key, bytes] :
       {std::pair{"localPermanentID", identity.permanentID}, {"localCurrentInstanceID", identity.instanceID}})
    bytes.empty() ? HSExtra::removeEntry(record, key) : HSCabPutBytes(record, key, bytes);
  info.setPDDoc(document);
  broadcastChange(document);
}

void CWorkflowMgr::removeInfo(CWorkflowInfo* info) {
  if (!info) return;
  const Batch batch;
  // Queued while the record is still whole, as its view is needed; the Batch holds the broadcast
  // back until the record is gone.
  broadcastChange(info->getPDDoc());
  // Proxies go with their record, or they would lead to an ID that no longer exists.
  visitProxies(CDocDataStore::identityOf(info->getCab()).docID, [&](HSCabinet proxy) { store_.removeRecord(proxy); });
  forget(info->getCab());
}

void CWorkflowMgr::forget(HSCabinet record) {
  if (CWorkflowInfo* const info = getWorkflowObjForCab(record)) {
    if (std::exchange(info->isLeaving_, true)) return;  // an observer removes it once more
    // Told before the cabinet is removed, so observers can still read the record. Proxies have no
    // object and go without notice.
    observers_.tell([&](CWorkflowMgrObserver& observer) { observer.willRemove(info); });
  }
  store_.removeRecord(record);
}

void CWorkflowMgr::saveAllDocInfo() { store_.saveAll(); }

void CWorkflowMgr::reload() {
  std::map<HVDoc, bool> views;
  // Owned until the function ends, so the removed records and their objects are still there when
  // willRemove is told.
  const HSCabinetOwner removed = store_.takeRemoved();
  for (const std::string& key : HSCabKeys(removed.get())) {
    CWorkflowInfo* const info = getWorkflowObjForCab(HSExtra::cabinetEntry(removed.get(), key.c_str()));
    if (!info || std::exchange(info->isLeaving_, true)) continue;
    // Indexing alone enters the view, with false for `refresh`.
    views[CPDDoc(info->getPDDoc()).getHVDoc()];
    observers_.tell([&](CWorkflowMgrObserver& observer) { observer.willRemove(info); });
  }
  visitDocs([&](CWorkflowInfo* info) {
    views[CPDDoc(info->getPDDoc()).getHVDoc()];
    // Only records that came in since the last look are announced, though the view of each one is
    // entered for an update.
    if (!std::exchange(info->isAnnounced_, true))
      observers_.tell([&](CWorkflowMgrObserver& observer) { observer.didAdd(info); });
    return true;
  });
  tellOfChange(views);  // and nothing is saved: the other viewer may be writing again
}

// --- Observers ---------------------------------------------------------------------------------------

CWorkflowMgr::Batch::Batch() { get().batchDepth_++; }

CWorkflowMgr::Batch::~Batch() {
  // Of nested batches only the outermost broadcasts: the depth goes 1, 2, 1, 0. The manager may be
  // gone by now, hence the test of sm_self, and a destructor must not throw, hence guarded.
  if (sm_self && --sm_self->batchDepth_ == 0) guarded([] { sm_self->broadcastQueuedChanges(); });
}

void CWorkflowMgr::broadcastChange(PDDoc document, bool refresh) {
  // Once a refresh is asked for, it stays: false and then true gives true. A change without a
  // document still makes an entry, and so is saved and told as well.
  queued_[CPDDoc(document).getHVDoc()] |= refresh;
  if (batchDepth_ == 0) broadcastQueuedChanges();
}

// A store that cannot be written keeps nobody from working: the next change tries again.
void CWorkflowMgr::broadcastQueuedChanges() {
  if (queued_.empty()) return;
  const bool isSaved = guarded([this] { store_.saveAll(); });
  // The person is warned when saving stops working, not at each further failure: a success
  // followed by a failure alerts, a second failure is quiet. After a success the next failure
  // alerts again.
  if (std::exchange(wasSaved_, isSaved) && !isSaved)
    miHVAlertCode({}, kAlertCaution, kAlertOK, IDS_REVIEWS_NOT_SAVED, HVErrorText(Core::errorCode()));
  // The queue is emptied before anyone is told, so that changes made by observers start a new one
  // and do not disturb the map being walked.
  tellOfChange(std::exchange(queued_, {}));
}

void CWorkflowMgr::tellOfChange(const std::map<HVDoc, bool>& views) {
  observers_.tell([](CWorkflowMgrObserver& observer) { observer.didChange(); });
  // A view may have closed since it was queued, and changes without an open document are queued as
  // well, so each is tested before it is touched.
  for (const auto& [view, refresh] : views)
    if (HavrView::documentIsLive(view)) HavrView::refreshStatusItems(view, refresh);
}

// --- Folders -----------------------------------------------------------------------------------------

std::vector<CHSText> CWorkflowMgr::getWorkflowFolders(const CEStr& set) {
  std::vector<CHSText> names;
  const HSCabinetOwner sets = readFromFolderDB();
  if (const HSCabinet stored = HSExtra::cabinetEntry(sets.get(), HSCabEncodeName(set).c_str()))
    for (CAgg list = HSCab2CAgg(stored); CAgg & name : list.toVector()) names.push_back(name.toCHSText());
  return names;
}

void CWorkflowMgr::addWorkflowFolder(const CEStr& set, const CHSText& name) {
  const std::vector<CHSText> before = getWorkflowFolders(set);
  // A name that exists in the set is not added twice, and nothing is saved or told.
  if (std::ranges::count(before, name) > 0) return;
  std::vector<CHSText> names = before;
  names.push_back(name);
  changeFolderDB(set, before, names);
  // No document is concerned, but the observers still have to hear that the folders changed.
  broadcastChange({});
}

void CWorkflowMgr::removeWorkflowFolder(const CEStr& set, const CHSText& name) {
  const std::vector<CHSText> before = getWorkflowFolders(set);
  std::vector<CHSText> names = before;
  if (std::erase(names, name) == 0) return;
  // Each setFolder below would otherwise save the store and tell the observers by itself.
  const Batch batch;
  // The records leave the folder before its name goes, so that none is left naming a folder that
  // was removed.
  visitDocs([&](CWorkflowInfo* info) {
    if (info->getFolder() == name) info->setFolder("");
    return true;
  });
  changeFolderDB(set, before, names);
  broadcastChange({});
}

void CWorkflowMgr::showToolbarsForWorkflow(HVDoc view, CWorkflowInfo* info) {
  if (!info) info = findInfoForDoc(HavrView::modelDocumentOf(view));
  if (!info || info->getWorkflowType() == CWorkflowInfo::kApproval) return;
  const bool isByMail = info->getWorkflowType() == CWorkflowInfo::kEmailReview;
  // A review by mail shows what its settings ask for; other kinds get "Commenting" alone. Toolbars
  // are only shown here, not hidden, and one that the viewer does not have is passed over.
  for (const auto& [name, isWanted] : {std::pair{"Commenting", !isByMail || info->getAutoShowCommentingToolbar()},
                                       {"AdvCommenting", isByMail && info->getAutoShowAdvCommentingToolbar()},
                                       {"Measuring", isByMail && info->getAutoShowMeasuringToolbar()}})
    if (const HVToolbar toolbar = HavrView::toolbarNamed(name); toolbar && isWanted)
      HavrView::showToolbar(toolbar, view, true);
}

/*
 * Ties a document under review on the web to its offline copy, and merges the reviewer's comments
 * from the copy back into the online document. Two stores, remote_ and local_, look at one table
 * from either side, so a record found through one can be removed through the other. The replaced
 * save operation leads to didSave, which registers a new copy or updates the record of a known
 * one. When the online document is back, getAnnotsFromOfflineCopy compares the copy with the
 * record, merges, and notes what both now have in common as the start of the next merge.
 */
#include "plugin/collab/offline/CPDOfflineMgr.h"

#include <map>
#include <optional>
#include <set>
#include <utility>

#include "host/api/HavrSupport.h"
#include "host/api/HavrView.h"
#include "host/api/viewer/StatusItems.h"
#include "plugin/collab/CHVCollabMgr.h"
#include "plugin/collab/records/CElevatePDDocPermissions.h"
#include "plugin/collab/records/CWorkflowMgr.h"
#include "plugin/collab/records/CommentDates.h"
#include "plugin/collab/records/DocumentID.h"
#include "plugin/collab/records/FollowedDocument.h"
#include "plugin/collab/records/PDFFileDialogs.h"
#include "plugin/collab/records/ReviewEnvironment.h"
#include "plugin/collab/stores/CReplyLinks.h"
#include "plugin/core/CPDDoc.h"
#include "plugin/core/DocumentInfo.h"
#include "plugin/core/PluginIdentity.h"
#include "plugin/core/files/CHSFile.h"
#include "plugin/core/url/URLParts.h"
#include "plugin/core/values/HSCabEntries.h"
#include "plugin/model/CHVReviewRules.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/review/exchange/CommentExchange.h"
#include "plugin/ui/comments/CAlert.h"
#include "resources/strings/offline-copies.h"

namespace {

constexpr const char* kSection = "Collab";
constexpr const char* kTable = "OfflineDocs";

constexpr const char* kLocalID = "localID";
constexpr const char* kLocalPermanentID = "localPermanentID";
constexpr const char* kSeenInstanceID = "localFirstInstanceID";  // of the copy whose comments the online document has
constexpr const char* kCurrentInstanceID = "localCurrentInstanceID";
constexpr const char* kTitle = "title";
constexpr const char* kRemoteURL = "remoteURL";
constexpr const char* kLocalPath = "localPathName";
constexpr const char* kWarningState = "localWarningState";

// Comments with their dates, and with their marks.
constexpr std::pair kOwn{"ownComments", "ownWords"};              // that copy and online document last had in common
constexpr std::pair kDeleted{"deletedComments", "deletedWords"};  // in the copy, or before it was made
using Entries = std::pair<const char*, const char*>;

constexpr const auto& kSaveOperation = PDModel::saveDocumentWithParameters;

std::string instanceIDOf(PDDoc document) { return fileIdentifierOf(document, FileIdentifier::instance); }

void putPath(HSCabinet record, const CHSPathName& path) {
  HSExtra::putPath(record, kLocalPath, path.getFileSystem(), path.get());
}

// Opens the file for reading as a trial and lets it go at once; a failure becomes false.
bool canBeRead(const CHSPathName& path) {
  return path && guarded([&] { const CHSFile file(path, kFileRead); });
}

// A document without a window, open for as long as this lives. Null when it cannot be opened.
class OpenedCopy {
 public:
  explicit OpenedCopy(const CHSPathName& path) {
    if (path) guarded([&] { document_.open(path, true, HavrView::authenticationProcedure()); });
  }
  ~OpenedCopy() {
    // Guarded, because an exception that left a destructor would end the program.
    if (get()) guarded([&] { document_.close(); });
  }
  // Two owners would close the same document twice.
  OpenedCopy(const OpenedCopy&) = delete;
  OpenedCopy& operator=(const OpenedCopy&) = delete;

  PDDoc get() const { return document_; }

 private:
  CPDDoc document_;
};

// One step of the history; after a failure the document is as it was. The others' replies stay in it while the comments
// that they answer are replaced. The copy knows the threads of those that came without the reviewer's own comments.
bool mergeOwnComments(FollowedDocument& online, FollowedDocument& offline, const CEStr& reviewer) {
  const PDDoc document = online.getDocument(), copy = offline.getDocument();
  CReplyLinks threads(document);
  // The threads are noted before any comment is destroyed. Each document has its own guard, so a
  // failure with one does not keep the other from being noted.
  for (const PDDoc known : {copy, document}) guarded([&] { threads.notePresent(known); });
  bool isDone = false;
  HavrView::beginUndoRun(document);
  guarded([&] {
    const CElevatePDDocPermissions readable(copy, kPermAnnotations, kPermExport);
    const CPDUndoableBlock block(document);
    const CommonComments deletions = offline.deletions();
    {
      // Holds for the deletions only: the block ends before the import starts.
      const Temporarily receiving = online.receiving();  // the copy tells which words its deletions have meant
      gCPDAnnotFactory->destroy(online.deletedThere(deletions), true);
    }
    // Zero still counts as success; only a negative result is a failure.
    isDone = CollabImportNotes(document, copy, {.ownOnly = true, .reviewer = reviewer}) >= 0;
    if (isDone) online.lacks(deletions);  // what comes from the store only now was deleted, too
  });
  HavrView::endUndoRun(document, isDone);
  // An exception or a negative result leaves isDone false. The undo then also brings back comments
  // that were destroyed before the import failed.
  if (!isDone) HavrView::undoRun(document);
  // Needed after an undo as well as after a success, so it does not depend on isDone.
  guarded([&] { threads.restore(); });
  return isDone;
}

CommonComments commentsIn(HSCabinet record, const Entries& entries) {
  return {DatesOfText(std::string(HSCabString(record, entries.first))),
          MarksOfText(std::string(HSCabString(record, entries.second)))};
}

void noteComments(HSCabinet record, const Entries& entries, const CommonComments& comments) {
  HSCabPutString(record, entries.first, TextOfDates(comments.dates));
  HSCabPutString(record, entries.second, TextOfMarks(comments.marks));
}

}  // namespace

// The record of a copy goes with that of its review.
class CPDOfflineMgr::ReviewWatcher : public CWorkflowMgr::CWorkflowMgrObserver {
 public:
  explicit ReviewWatcher(CPDOfflineMgr& manager) : manager_(manager) { CWorkflowMgr::get().addObserver(this); }
  ~ReviewWatcher() override {
    // The workflow manager may be gone before this object, so its pointer is tested first.
    if (CWorkflowMgr::sm_self) CWorkflowMgr::sm_self->removeObserver(this);
  }

 private:
  void willRemove(CWorkflowInfo* review) override {
    if (review->getWorkflowType() != CWorkflowInfo::kBrowserReview) return;
    // The ID of the review may belong to either side of a record: the online side is tried first,
    // then the copy's. If neither has one, removeOfflineInfo takes the null and does nothing.
    const HSCabinet record = manager_.findOfflineInfo(review->getDocID(), true);
    manager_.removeOfflineInfo(record ? record : manager_.findOfflineInfo(review->getDocID(), false));
  }

  CPDOfflineMgr& manager_;
};

CPDOfflineMgr::CPDOfflineMgr()
    : remote_(kSection, kTable, true),
      local_(kSection, kTable, false),
      reviewWatcher_(std::make_unique<ReviewWatcher>(*this)) {
  // Comes after the members are built, since a save that is led here works with both stores.
  HavrSupport::replace<kSaveOperation>(gPDModelHFT, &SaveWithParams, gExtensionID);
}

CPDOfflineMgr::~CPDOfflineMgr() { HavrSupport::withdraw<kSaveOperation>(gPDModelHFT, &SaveWithParams); }

void CPDOfflineMgrInit() { gCPDOfflineMgr = new CPDOfflineMgr; }
// The global is null before the destructor starts, so saveAllOfflineInfo and restoreAllOfflineInfo
// do nothing while the manager is being taken down.
void CPDOfflineMgrTerm() { delete std::exchange(gCPDOfflineMgr, nullptr); }

// --- Finding and reading records -------------------------------------------------------------------------------

HSCabinet CPDOfflineMgr::findOfflineInfo(PDDoc document, bool asOnline, int32_t* quality) const {
  // Set before any return, so that a caller can read the quality even when the result is null.
  if (quality) *quality = 0;
  if (!document || CollabDisabled(HavrView::documentShowing(document))) return nullptr;
  return (asOnline ? remote_ : local_).findDoc(document, quality);
}

HSCabinet CPDOfflineMgr::findOfflineInfo(const std::string& docID, bool asOnline, int32_t* quality) const {
  if (quality) *quality = 0;
  return CollabDisabled({}) ? nullptr : (asOnline ? remote_ : local_).findDoc(DocIdentity{docID}, quality);
}

HSCabinet CPDOfflineMgr::recordOf(PDDoc document) const { return findOfflineInfo(document, docIsRemote(document)); }

bool CPDOfflineMgr::isOfflineCopy(PDDoc document) const {
  int32_t quality = 0;
  // The operands run from left to right: the lookup fills in quality before its bit is tested. A
  // record that was found by a weaker match does not make the document a copy.
  return !docIsRemote(document) && findOfflineInfo(document, false, &quality) && quality & kMatchDocID;
}

bool CPDOfflineMgr::docIsRemote(PDDoc document) {
  const HSFile file = document ? PDModel::documentFile(document) : nullptr;
  // A null document, or one that has no file yet, counts as not being on the web.
  return file && HavrSupport::fileSystemName(CHSPathName(file).getFileSystem()) == Core::atomFromText("QRMFileSys");
}

void CPDOfflineMgr::visitDocs(const CPDOfflineMgrVisitor& visit) const {
  // One store is enough: both have the same table, and a walk through the two would meet the
  // records twice.
  local_.visitDocs([&](HSCabinet record, const DocIdentity&) { return visit(record); });
}

std::string CPDOfflineMgr::remoteURLOf(HSCabinet record) { return std::string(HSCabString(record, kRemoteURL)); }

CHSPathName CPDOfflineMgr::localPathOf(HSCabinet record) {
  HSFileSystem fileSystem = nullptr;
  const HSPath path = HSExtra::pathEntry(record, kLocalPath, &fileSystem);
  return CHSPathName::adopt(path, fileSystem);
}

std::string CPDOfflineMgr::getUrlFromOfflineCopy(PDDoc document) const { return remoteURLOf(recordOf(document)); }

int32_t CPDOfflineMgr::getOfflineWarningState(PDDoc document) const {
  return HSExtra::integerEntry(recordOf(document), kWarningState, 0);
}

void CPDOfflineMgr::setOfflineWarningState(PDDoc document, int32_t state) {
  const HSCabinet record = recordOf(document);
  if (!record) return;
  HSExtra::putInteger(record, kWarningState, state);
  guarded(&saveAllOfflineInfo);
}

// --- Saving ----------------------------------------------------------------------------------------------------

void CPDOfflineMgr::SaveWithParams(PDDoc document, PDSaveParameters* parameters) {
  // The replaced operation does the real saving. The work around it is guarded, so trouble with
  // the records does not stop a save; a failure of the save itself goes on to the caller, and
  // didSave is not reached.
  const auto save = HavrSupport::replaced<kSaveOperation>(gPDModelHFT, &SaveWithParams, gExtensionID);
  const HVDoc shown = HavrView::documentShowing(document);
  std::string copyID;  // of a known offline copy, before it perhaps moves
  guarded([&] {
    if (shown && gCPDOfflineMgr->isOfflineCopy(document)) copyID = CollabGetDocID(document);
  });
  // Until its end the document has the identifiers of the copy, which are those that a new record needs.
  std::optional<CKeepFileIdentifiers> identifiers;
  if (parameters && parameters->flags & kSaveCopy) identifiers.emplace(document);
  save(document, parameters);
  if (shown) guarded([&] { gCPDOfflineMgr->didSave(document, shown, *parameters, copyID); });
}

void CPDOfflineMgr::didSave(PDDoc document, HVDoc shown, const PDSaveParameters& parameters,
                            const std::string& copyID) {
  const CHSPathName path(parameters.newPath, parameters.fileSystem);
  if (const HSCabinet record = findOfflineInfo(copyID, false)) {
    // The copy is still in its old file and merely got a duplicate elsewhere, so its record must
    // not follow the new path.
    if (parameters.flags & kSaveCopy) return;
    // follow() reads these back for the merge. Without them the online document would keep
    // comments that the reviewer has deleted in the copy.
    noteComments(record, kDeleted, CWorkflowMgr::get().follow(document)->deletions());
    modifyOfflineInfo(record, document, path);
  } else if (gCHVCollabMgr && gCHVCollabMgr->isOpenForCollab(shown) && !gCHVCollabMgr->isSharedReview(shown)) {
    // Going offline comes before emailing. With goingOffline_ at 1 a record is made, whatever
    // emailing_ is; with 0 and 1 nothing happens; with 0 and 0 the reviewer is warned that this
    // file is no offline copy.
    if (goingOffline_ > 0)
      registerOfflineCopy(document, path);
    else if (emailing_ <= 0)
      CAlert::Message(shown, IDS_NOT_OFFLINE_WARNING_MESSAGE, "Marqel:NotOfflineWarning");
  }
}

void CPDOfflineMgr::registerOfflineCopy(PDDoc onlineDocument, const CHSPathName& copy) {
  const std::string localID = copy ? CollabDocIDFromPathName(copy) : "";
  // Without an ID the copy could not be found again, so no record is made and the old ones stay.
  if (localID.empty()) return;
  const DocIdentity identity = DocIdentity::of(onlineDocument);
  // Older records go before the new one is added, for the online document as well as for the local
  // file, so that neither leads to an outdated record.
  remote_.removeDoc(identity, kMatchDocID - 1);
  local_.removeDoc(DocIdentity{localID}, kMatchDocID - 1);  // of another document's copy, which was just overwritten

  const HSCabinet record = remote_.addDoc(identity);
  HSCabPutString(record, kLocalID, localID);
  HSCabPutBytes(record, kLocalPermanentID, identity.permanentID);
  // The new copy counts as seen from the start. As long as its instance ID stays the same, that ID
  // gives getAnnotsFromOfflineCopy no reason to merge.
  HSCabPutBytes(record, kSeenInstanceID, identity.instanceID);
  if (CHSText title = documentInfoTitle(onlineDocument); !title.isEmpty())
    HSExtra::putText(record, kTitle, title.release());
  HSCabPutString(record, kRemoteURL, URLWithoutLogin(DocumentURL(onlineDocument)));
  putPath(record, copy);
  HSExtra::putInteger(record, kWarningState, 0);
  const std::shared_ptr<FollowedDocument> online = CWorkflowMgr::get().follow(onlineDocument);
  // The reviewer's name is asked for by window. Without one, no common comments are noted.
  if (const HVDoc shown = HavrView::documentShowing(onlineDocument))
    noteComments(record, kOwn, online->commentsBy(gCHVReviewRules->getUserName(shown)));
  noteComments(record, kDeleted, online->deletions());
  guarded(&saveAllOfflineInfo);
  // Comes last, so that an observer that looks the record up finds it complete.
  observers_.tell([&](CPDOfflineMgrObserver& observer) { observer.didAddOfflineDocument(localID); });
}

bool CPDOfflineMgr::modifyOfflineInfo(HSCabinet record, PDDoc copy, const CHSPathName& path, const std::string& url) {
  if (!record) record = findOfflineInfo(copy, false);
  if (!record) return false;
  if (!url.empty()) HSCabPutString(record, kRemoteURL, URLWithoutLogin(url));
  const HSFile file = PDModel::documentFile(copy);
  // A given path wins, else the document's present file is taken. With neither, place is empty,
  // and the stored path, local ID and instance ID stay as they are.
  const CHSPathName place = path || !file ? path : CHSPathName(file);
  if (place) putPath(record, place);
  const std::string localID = place ? CollabDocIDFromPathName(place) : "";
  // Compared before the new ID overwrites the stored one; afterwards the two would be equal and
  // observers would not hear of the move.
  const bool hasMoved = !localID.empty() && localID != HSCabString(record, kLocalID);
  if (!localID.empty()) {
    HSCabPutString(record, kLocalID, localID);
    // kSeenInstanceID must stay untouched here: getAnnotsFromOfflineCopy compares it with the ID
    // in the file, and would otherwise take new changes for merged ones.
    HSCabPutBytes(record, kCurrentInstanceID, instanceIDOf(copy));
  }
  guarded(&saveAllOfflineInfo);
  if (hasMoved) didChangeDocument(localID);
  // True when there was a place or an address to store, even if it equals the one already stored.
  return place || !url.empty();
}

void CPDOfflineMgr::saveAllOfflineInfo() {
  if (gCPDOfflineMgr) gCPDOfflineMgr->local_.saveAll();  // the other view has the same table
}

void CPDOfflineMgr::restoreAllOfflineInfo() {
  if (gCPDOfflineMgr) gCPDOfflineMgr->didChangeDocument("");  // the table itself is up to date whenever it is asked
}

// --- Removing --------------------------------------------------------------------------------------------------

bool CPDOfflineMgr::removeOfflineInfo(PDDoc document) {
  int32_t asOnline = 0, asCopy = 0;
  const HSCabinet online = findOfflineInfo(document, true, &asOnline), copy = findOfflineInfo(document, false, &asCopy);
  // The better match wins, and the online side wins a tie. With 0 online and kMatchDocID as a
  // copy, the copy's record goes; with 0 on both sides there is no record, and the answer is
  // false.
  return removeOfflineInfo(asOnline >= asCopy ? online : copy);
}

bool CPDOfflineMgr::removeOfflineInfo(HSCabinet record) {
  if (!record) return false;
  // Read before the removal, because the observers and the window of the copy need them when the
  // record is gone.
  const std::string localID(HSCabString(record, kLocalID));
  const CHSPathName path = localPathOf(record);
  if (!remote_.removeRecord(record)) return false;
  guarded(&saveAllOfflineInfo);
  didRemoveDocument(localID);
  // An open copy has just stopped being an offline copy, so its status items are refreshed.
  if (const HVDoc copy = path ? HavrView::documentOfFile(path.getFileSystem(), path.get()) : HVDoc())
    HavrView::refreshStatusItems(copy, false);
  return true;
}

void CPDOfflineMgr::didRemoveDocument(const std::string& localID) {
  observers_.tell([&](CPDOfflineMgrObserver& observer) { observer.didRemoveOfflineDocument(localID); });
}

void CPDOfflineMgr::didChangeDocument(const std::string& localID) {
  observers_.tell([&](CPDOfflineMgrObserver& observer) { observer.didChangeOfflineDocument(localID); });
}

// --- The copies themselves -------------------------------------------------------------------------------------

// Whatever can show a dialog lets another viewer remove a record, so records are looked up anew after it.

bool CPDOfflineMgr::getAnnotsFromOfflineCopy(PDDoc onlineDocument, bool force) {
  int32_t quality = 0;
  const OpenedCopy copy(localPathOf(findOfflineInfo(onlineDocument, true, &quality)));
  // Nothing to merge when the file did not open. If the path leads to the online document itself,
  // a merge would destroy and import within one document.
  if (!copy.get() || copy.get() == onlineDocument) return false;
  const std::string instanceID = instanceIDOf(copy.get());
  const HVDoc shown = HavrView::documentShowing(onlineDocument);
  const CEStr reviewer = shown ? gCHVReviewRules->getUserName(shown) : CEStr();
  const std::shared_ptr<FollowedDocument> online = CWorkflowMgr::get().follow(onlineDocument),
                                          offline = follow(copy.get());
  // Opening the copy may have asked for a password, so the record is looked up again here.
  const HSCabinet known = findOfflineInfo(onlineDocument, true);
  online->meet();
  // An unchanged instance ID is not enough. If the online document lacks some of the comments that
  // both once had, the merge goes ahead although the copy was not saved again.
  const bool isSeen =
      instanceID == HSCabBytes(known, kSeenInstanceID) && !online->lacksSomeOf(*offline, commentsIn(known, kOwn));
  if (!force && isSeen) return false;

  bool isWanted = true;
  // The &= does not stop at the first refusal. With the answers true, false, true the result is
  // false, and the third observer has been asked, too.
  observers_.tell([&](auto& observer) { isWanted &= observer.willImportOfflineNotes(onlineDocument, quality); });
  const bool isImported = isWanted && mergeOwnComments(*online, *offline, reviewer);
  // A copy that was refused is not offered again; one that failed is.
  if (const HSCabinet record = findOfflineInfo(onlineDocument, true); record && (isImported || !isWanted)) {
    // With A stored and the copy saved as B, a merge or a refusal stores B, while a failure leaves
    // A. After a refusal the common comments stay as noted, since nothing was taken over.
    HSCabPutBytes(record, kSeenInstanceID, instanceID);
    // The next merge starts from here.
    if (isImported) noteComments(record, kOwn, offline->commentsBy(reviewer));
  }
  guarded(&saveAllOfflineInfo);
  observers_.tell([&](auto& observer) { observer.didImportOfflineNotes(onlineDocument, quality); });
  return isImported;
}

std::shared_ptr<FollowedDocument> CPDOfflineMgr::follow(PDDoc copy) const {
  std::shared_ptr<FollowedDocument> followed = CWorkflowMgr::get().follow(copy);
  followed->lacks(commentsIn(findOfflineInfo(copy, false), kDeleted));
  return followed;
}

HVDoc CPDOfflineMgr::openLocalCopy(HSCabinet record, bool allowBrowse) {
  if (!record) return {};
  // Tested before opening, so that a file that is gone leads to the search below and not to a
  // failed opening.
  if (const CHSPathName path = localPathOf(record); canBeRead(path))
    return HavrView::openFile(path.getFileSystem(), path.get(), nullptr);
  // Taken before the dialog, as the record may be removed while it is open; the identity can still
  // find it afterwards.
  const DocIdentity online = CDocDataStore::identityOf(record, true);
  const HVDoc found = allowBrowse ? BrowseForReviewDocument() : HVDoc();
  // The record now points to the chosen file. If it is gone by now, the document stays open
  // without one.
  if (const HSCabinet current = found ? remote_.findDoc(online) : nullptr)
    modifyOfflineInfo(current, HavrView::modelDocumentOf(found));
  return found;
}

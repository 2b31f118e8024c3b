// How the records follow their documents through opening, importing, saving and closing.
#include <memory>

#include "host/api/HavrSupport.h"
#include "host/api/Notifications.h"
#include "plugin/collab/records/CWorkflowMgr.h"
#include "plugin/collab/records/FollowedDocument.h"
#include "plugin/collab/records/ReviewURLs.h"
#include "plugin/core/CModule.h"
#include "plugin/core/CPDDoc.h"
#include "plugin/core/PluginIdentity.h"
#include "plugin/core/miTime.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/platform/unix/ZStrings.h"
#include "plugin/stamps/approval/ApprovalReviews.h"
#include "plugin/sync/CResourceManager.h"
#include "plugin/sync/ResourceLogins.h"
#include "plugin/viewer/HVDocQueries.h"
#include "resources/strings/network.h"
#include "synchronizer/shared/uri/ResourceUrl.h"

namespace {

// Undoing an import takes back the date on which comments last came in.
struct CWorkflowUndo {
  // The step keeps the ID of the review and no pointer to its record, because the record may be
  // removed while the step still waits in the undo history.
  std::string docID;
  CWorkflowInfo::Date before, after;

  // Undo and redo share this code: the member pointer picks `before` for the one and `after` for
  // the other. If the record is gone by then, no date is set and the answer is still true.
  template <CWorkflowInfo::Date CWorkflowUndo::*kDate>
  static bool restore(HVUndoStep step) {
    const auto& data = *static_cast<CWorkflowUndo*>(HavrView::undoStepData(step));
    if (CWorkflowInfo* info = CWorkflowMgr::get().findInfoForDocID(data.docID)) info->setRespondedDate(data.*kDate);
    return true;
  }
  // The step owns the data that didImportAnnots allocates; this is where it is freed.
  static void UndoRelease(HVUndoStep step) { delete static_cast<CWorkflowUndo*>(HavrView::undoStepData(step)); }
};

constexpr HVUndoHandler kWorkflowUndo{.type = "WorkflowUndo",
                                      .undo = &CWorkflowUndo::restore<&CWorkflowUndo::before>,
                                      .redo = &CWorkflowUndo::restore<&CWorkflowUndo::after>,
                                      .release = &CWorkflowUndo::UndoRelease};

// Whether the document was opened from a mail program, which will throw the file away.
bool isPassingCopy(HVDoc view, const CWorkflowInfo& review) {
  // A shared review counts whatever its direction, so its initiator's copy in a mail folder is
  // treated like a received one.
  const bool isReceived =
      review.getDirection() == CWorkflowInfo::kReceived || review.getWorkflowType() == CWorkflowInfo::kSharedReview;
  return view && isReceived && HVDocIsEmailAttachment(view);
}

// Stands in for HavrView::saveDocument: what is saved where a mail program has put it gets lost.
bool saveForGood(HVDoc view) {
  // Asks for the record that goes with the file. A document without one, or one that did not come
  // by mail, is saved in the usual way.
  const CWorkflowInfo* const review = CWorkflowMgr::get().findInfoOfFile(HavrView::modelDocumentOf(view));
  if (review && isPassingCopy(view, *review)) return HavrView::saveDocumentAs(view);
  // Calls the implementation that this function took the place of. Calling HavrView::saveDocument
  // here would lead back to this function.
  return HavrSupport::replaced<HavrView::saveDocument>(gHavrViewHFT, &saveForGood, gExtensionID)(view);
}

// Knows the addresses that are a review's folder of comments, or lie in it.
CHSText purposeOfAddress(const std::string& url) {
  // Stays empty when no review matches, which tells the caller that the address is not one of
  // theirs.
  CHSText purpose;
  CWorkflowMgr::get().visitDocs([&](const CWorkflowInfo* info) {
    const std::string source = info->getCommentSourceURL().utf8();
    // Records without a comment folder are ruled out first. With a folder /r/7, both /r/7 itself
    // and /r/7/a.xml match: the first by its key, the second because something is left below the
    // folder.
    const bool isThere = !source.empty() && (ResourceUrl::keyOf(url) == ResourceUrl::keyOf(source) ||
                                             !ResourceUrl(url).pathBelow(ResourceUrl(source)).empty());
    if (isThere) {
      purpose = miGetZString(IDS_SYNC_AUTHENTICATE_REVIEW);
      purpose.replace("{DOCUMENT_NAME}", CHSText(info->getDocName().utf8()));
    }
    // False ends the visit, so the first review that matches gives the text.
    return !isThere;
  });
  return purpose;
}

// Answers from the records with strict lookups, so a mere copy of a document in an approval does
// not count as received.
class RecordedApprovals : public ApprovalReviews {
  bool isReceived(PDDoc document) const override {
    const CWorkflowInfo* const info = CWorkflowMgr::get().findInfoForDoc(document);
    return info && info->getWorkflowType() == CWorkflowInfo::kApproval &&
           info->getDirection() == CWorkflowInfo::kReceived;
  }
  void end(PDDoc document) override {
    CWorkflowMgr& records = CWorkflowMgr::get();
    records.removeInfo(records.findInfoForDoc(document));
  }
} gRecordedApprovals;

}  // namespace

// Works by cutting the dependency between the root of all collaborations and the one review.
// Without a resource manager or an ID there is nothing to cut.
void StopFetchingReview(const std::string& docID) {
  CResourceManager* const resources = CResourceManager::sm_instance;
  if (!resources || docID.empty()) return;
  const ResourceID root = resources->isResourceKnown(CollaborationURN(), false);
  const ResourceID review = resources->isResourceKnown(CollaborationURN(docID), false);
  // Both ends have to be known already; otherwise no such dependency can be removed.
  if (root != kNoResource && review != kNoResource) resources->removeDependency(root, review);
}

// Starts and stops in one function, so that each registration has its counterpart beside it.
// Whatever is added to one branch has to be added to the other.
void CWorkflowMgr::listen(bool start) {
  // This manager hears of events before others do: when the comments of a closing document are not forgotten yet, and
  // the undo group of an import is still open.
  constexpr int32_t kEarly = -50;
  // The listeners passed to this helper are lambdas without captures, each written once, so
  // starting and stopping hand over the same function. They use sm_self and not get(), which would
  // make a manager.
  const auto hear = [start]<class Notification>(const Notification& notification,
                                                typename Notification::Listener* listener) {
    start ? notification.listen(gExtensionID, listener, nullptr, kEarly)
          : notification.stopListening(gExtensionID, listener, nullptr);
  };
  hear(Notifications::modelDocumentDidOpen, [](PDDoc document, void*) { sm_self->didOpen(document); });
  hear(Notifications::modelDocumentWillClose, [](PDDoc document, void*) { sm_self->willClose(document, false); });
  hear(Notifications::commentsWereImported, [](PDDoc document, void*) { sm_self->didImportAnnots(document); });
  // By now the comments have the text that a person is still typing.
  hear(Notifications::modelDocumentWillBeSaved, [](PDDoc document, const PDSaveParameters* parameters, void*) {
    sm_self->commentsWillLeave(document, sm_self->goingOffline_ > 0 || parameters->flags & kSaveCopy);
  });
  // Comes after the comment stores, which still need the record of the window that closes.
  constexpr auto viewWillClose = [](HVDoc view, void*) { sm_self->willClose(HavrView::modelDocumentOf(view), true); };
  // The closing of a view cannot go through `hear`, which listens at -50: it needs the opposite
  // priority, 50.
  if (start) {
    Notifications::documentWillClose.listen(gExtensionID, viewWillClose, nullptr, -kEarly);
    HavrSupport::replace<PDModel::saveDocumentWithParameters>(gPDModelHFT, &SaveWithParams, gExtensionID);
    HavrSupport::replace<PDModel::exportAnnotations>(gPDModelHFT, &ExportAnnotations, gExtensionID);
    HavrSupport::replace<PDModel::importAnnotationsFromDocument>(gPDModelHFT, &ImportAnnotations, gExtensionID);
    HavrSupport::replace<HavrView::saveDocument>(gHavrViewHFT, &saveForGood, gExtensionID);
    gCPDAnnotFactory->addObserver(this);
  } else {
    Notifications::documentWillClose.stopListening(gExtensionID, viewWillClose, nullptr);
    HavrSupport::withdraw<PDModel::saveDocumentWithParameters>(gPDModelHFT, &SaveWithParams);
    HavrSupport::withdraw<PDModel::exportAnnotations>(gPDModelHFT, &ExportAnnotations);
    HavrSupport::withdraw<PDModel::importAnnotationsFromDocument>(gPDModelHFT, &ImportAnnotations);
    HavrSupport::withdraw<HavrView::saveDocument>(gHavrViewHFT, &saveForGood);
    gCPDAnnotFactory->removeObserver(this);
  }
}

// Ties the record of a review to its document. That of a shared review is tied when its comment store is made.
void CWorkflowMgr::didOpen(PDDoc document) {
  // Following begins on a loose match, so a copy of a review document is followed too. Only the
  // strict match below ties the record to the document.
  if (findInfoForDoc(document, kLoose)) follow(document);
  CWorkflowInfo* const info = findInfoForDoc(document);
  if (info && info->getWorkflowType() != CWorkflowInfo::kSharedReview) info->setPDDoc(document);
}

// Can run twice for one document: first when its view closes, then when the model document does.
// The followed entry lasts until the second.
void CWorkflowMgr::willClose(PDDoc document, bool fromView) {
  if (!document) return;
  if (!fromView) followed_.erase(document);
  // Removing and untying records below counts as one change; observers hear of it and the store is
  // saved when this goes out of scope, unless an outer batch is still open.
  const Batch batch;
  CWorkflowInfo* const own = findInfoOfFile(document);
  // Two kinds of file vanish after closing: those flagged as temporary and those that a mail
  // program has put down. Either way the record would point to nothing.
  const bool willBeGone =
      own && (CPDDoc(document).getFlags() & kDocTemporary || isPassingCopy(CPDDoc(document).getHVDoc(), *own));
  // The record of a shared review goes only when a view closes. If the model document closes
  // without one, that record stays.
  if (willBeGone && (fromView || own->getWorkflowType() != CWorkflowInfo::kSharedReview)) {
    // The ID is read before the record is removed, since `own` must not be used afterwards.
    StopFetchingReview(own->getDocID());
    removeInfo(own);
  }
  // Goes through all reviews, as more than one record may be tied to this document. Removing the
  // one being visited is allowed here.
  visitDocs([&](CWorkflowInfo* info) {
    if (info->getPDDoc() != document) return true;
    // The record outlives the document, so its handle has to be cleared before it goes stale.
    info->setPDDoc({});
    if (info->getDocID().empty()) removeInfo(info);  // nothing could find it again
    broadcastChange({});
    return true;
  });
}

// Blocks can nest, so they are counted: two begins give depth 2, the first end leaves 1, and the
// second drops the entry together with its hasChanges flag.
void CWorkflowMgr::beginUndoableBlock(PDDoc document) {
  if (document) undoableBlocks_[document].depth++;
}

void CWorkflowMgr::endUndoableBlock(PDDoc document, const CHSText&, const CHSText&, bool) {
  // An end without a known begin is ignored, because the depth is lowered only after the entry was
  // found.
  if (const auto open = undoableBlocks_.find(document); open != undoableBlocks_.end() && --open->second.depth == 0)
    undoableBlocks_.erase(open);
}

void CWorkflowMgr::didPerformUndoable(UndoType, CPDAnnot* annot, const CAgg*, const CAgg*) {
  // Looks up without creating an entry, so a change outside any block leaves no trace.
  if (const auto open = undoableBlocks_.find(annot->getDoc()); open != undoableBlocks_.end())
    open->second.hasChanges = true;
}

void CWorkflowMgr::didImportAnnots(PDDoc document) {
  CWorkflowInfo* const info = findInfoForDoc(document);
  if (!info) return;
  // Has to be read before the new date is set below, or undo would have nothing to go back to.
  const CWorkflowInfo::Date before = info->getRespondedDate();
  info->updateInfo();
  info->setRespondedDate(miTimeGetTime());
  const auto open = undoableBlocks_.find(document);
  // An undo step is worth adding only if comments have changed within the block that is still
  // open. An import that brought nothing adds none.
  const bool canBeUndone = open != undoableBlocks_.end() && open->second.hasChanges;
  // With an old date of 100 and an import at 250, undo sets 100 and redo sets 250. While the view
  // is undoing, no further step is added.
  if (const HVDoc view = CPDDoc(document).getHVDoc(); view && !HavrView::isUndoing(view) && canBeUndone)
    HavrView::addUndoStep(view, &kWorkflowUndo, new CWorkflowUndo{info->getDocID(), before, info->getRespondedDate()});
}

// A save that fails leaves the record as it was.
void CWorkflowMgr::SaveWithParams(PDDoc document, PDSaveParameters* parameters) {
  CWorkflowMgr& records = get();
  const Batch batch;
  // The record stays with its old file in three cases: going offline, a save without parameters,
  // and the saving of a copy.
  const bool staysInPlace = records.goingOffline_ > 0 || !parameters || parameters->flags & kSaveCopy;
  // Looked up before the save, while the document can still be matched with the file that the
  // record knows.
  const CWorkflowInfo* const saved = staysInPlace ? nullptr : records.findInfoOfFile(document);
  HavrSupport::replaced<PDModel::saveDocumentWithParameters>(gPDModelHFT, &SaveWithParams, gExtensionID)(document,
                                                                                                         parameters);
  // The document may not have survived the save; nothing below may touch it then.
  if (!CPDDoc(document).isValid()) return;
  if (saved)
    records.visitDocs([&](CWorkflowInfo* info) {  // unless somebody has removed it meanwhile
      // Compares addresses only. `saved` may have been deleted during the save, so it must not be
      // dereferenced until the visit meets it among the living records.
      if (info != saved) return true;
      info->changePDDoc(document);
      return false;
    });
  // Looked up after the save, for the entry may have changed during it. Copies do not count as a
  // save of the followed document.
  FollowedDocument* const followed = staysInPlace ? nullptr : records.findFollowed(document);
  if (followed) followed->wasSaved();
}

// Whole comments leave a document when it is saved, when they are exported, and when another document takes them.
void CWorkflowMgr::commentsWillLeave(PDDoc document, bool isCopy) {
  // The followed document comes first, then the observers. Both get their chance before the
  // comments are written or handed over.
  if (FollowedDocument* const followed = findFollowed(document)) followed->willLeave(isCopy);
  observers_.tell([&](CWorkflowMgrObserver& observer) { observer.commentsWillLeave(document, isCopy); });
}

// The marks must be in the comments before the host reads them, hence the call ahead of the
// export. It counts as a copy, since exporting leaves the document's own file alone.
MoxDoc CWorkflowMgr::ExportAnnotations(PDDoc document, const PDAnnotList* pages, const HSProgressMonitor* monitor,
                                       void* monitorData, PDModel::AnnotationFilter* filter, void* filterData,
                                       int32_t* count) {
  get().commentsWillLeave(document, true);
  return HavrSupport::replaced<PDModel::exportAnnotations>(gPDModelHFT, &ExportAnnotations, gExtensionID)(
      document, pages, monitor, monitorData, filter, filterData, count);
}

// It is the source whose comments leave, so the source and not the receiving document is prepared.
int32_t CWorkflowMgr::ImportAnnotations(PDDoc document, PDDoc source, const HSAtom* subtypes,
                                        const HSProgressMonitor* monitor, void* monitorData,
                                        PDModel::ImportFilter* filter, void* filterData) {
  get().commentsWillLeave(source, true);
  return HavrSupport::replaced<PDModel::importAnnotationsFromDocument>(gPDModelHFT, &ImportAnnotations, gExtensionID)(
      document, source, subtypes, monitor, monitorData, filter, filterData);
}

std::shared_ptr<FollowedDocument> CWorkflowMgr::follow(PDDoc document) {
  // A reference into the map, so the assignment below also stores the new object. Repeated calls
  // for one document return the same object.
  std::shared_ptr<FollowedDocument>& followed = followed_[document];
  if (!followed) followed = std::make_shared<FollowedDocument>(document);
  return followed;
}

// Unlike follow, this never adds an entry; null means that the document is not followed.
FollowedDocument* CWorkflowMgr::findFollowed(PDDoc document) {
  const auto found = followed_.find(document);
  return found == followed_.end() ? nullptr : found->second.get();
}

void CWorkflowMgr::leaveToStore(PDDoc document) {
  // The marks are written before the entry goes. Erasing gives up only the manager's share:
  // whoever holds the pointer from follow keeps the object alive.
  if (FollowedDocument* const followed = findFollowed(document)) followed->willLeave(true);
  followed_.erase(document);
}

// --- Start and stop ----------------------------------------------------------------------------------

// The records are not read before there is a document that could have one.
class CInitOnFirstDocOpen : public CModule {
  static void DidOpen(PDDoc document, void*) {
    // Stops listening first, so this runs for one document only. The manager is then made by get()
    // and handed that document directly.
    Notifications::modelDocumentDidOpen.stopListening(gExtensionID, &DidOpen, nullptr);
    CWorkflowMgr::get().didOpen(document);
  }
  bool init() override {
    Notifications::modelDocumentDidOpen.listen(gExtensionID, &DidOpen, nullptr);
    return true;
  }
  bool term() override {
    // Still needed when no document was ever opened, as DidOpen has not taken the listener away
    // then.
    Notifications::modelDocumentDidOpen.stopListening(gExtensionID, &DidOpen, nullptr);
    return true;
  }
};

static std::unique_ptr<CInitOnFirstDocOpen> sCInitOnFirstDocOpenModule;

void CWorkflowMgrInit() {
  sCInitOnFirstDocOpenModule = std::make_unique<CInitOnFirstDocOpen>();
  // Both hooks point to things that live as long as the plugin's code, so nobody has to free them;
  // they are only reset to null at the end.
  gApprovalReviews = &gRecordedApprovals;
  gPurposeOfAddress = &purposeOfAddress;
}

void CWorkflowMgrTerm() {
  // The hooks go first: their functions call CWorkflowMgr::get(), which would make a new manager
  // after the old one is deleted.
  gApprovalReviews = nullptr;
  gPurposeOfAddress = nullptr;
  // sm_self is null already while the destructor runs. If no manager was ever made, this deletes
  // null, which does nothing.
  delete std::exchange(CWorkflowMgr::sm_self, nullptr);
  sCInitOnFirstDocOpenModule.reset();
}

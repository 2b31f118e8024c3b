/*
 * Saves copies of a document under review while the open document keeps its own identifiers and
 * flags. The two interactive commands ask for a place that belongs to no review, and take the
 * document only after that dialog. Working offline saves straight from the open document, with
 * scoped objects that change its state and put it back. An archive copy goes through a temporary
 * file instead, in which the review's scripts are removed before the final save. Publishing asks
 * nothing and saves a linearized copy to the given path.
 */
#include "plugin/review/copies/ReviewCopies.h"

#include <string>
#include <string_view>

#include "host/api/HavrSupport.h"
#include "host/api/HavrView.h"
#include "host/api/viewer/Progress.h"
#include "plugin/appearance/objects/CKeepPDDocFlags.h"
#include "plugin/collab/CHVCollabMgr.h"
#include "plugin/collab/instances/CSharedCollabObserver.h"
#include "plugin/collab/offline/CPDOfflineMgr.h"
#include "plugin/collab/records/CWorkflowMgr.h"
#include "plugin/collab/records/DocumentID.h"
#include "plugin/collab/records/PDFFileDialogs.h"
#include "plugin/collab/records/ReviewEnvironment.h"
#include "plugin/core/CPDDoc.h"
#include "plugin/core/url/URLEncoding.h"
#include "plugin/core/url/URLParts.h"
#include "plugin/ui/comments/CAlert.h"
#include "plugin/viewer/HVAlertError.h"
#include "resources/strings/offline-copies.h"
#include "resources/strings/shared-review.h"

namespace {

// Asks again for as long as the choice is the document of a review.
CHSPathName askWhereToSave(HVDoc document, const CHSText& proposedName, const CHSText& title) {
  // Ends with an empty path when the person cancels, or with one whose document ID has no review
  // record. Callers must test for the empty path.
  for (;;) {
    CHSPathName path = ShowPDFSaveDialog(document, proposedName, title);
    if (!path || !CWorkflowMgr::get().findCabForDocID(CollabDocIDFromPathName(path))) return path;
    CAlert::Message(document, IDS_FILE_IS_ALREADY_A_REVIEW);
  }
}

std::string randomIdentifier() {
  HSUniqueId id;
  HavrSupport::newUniqueId(&id);
  // Built from the range of bytes and not from a C string, so a zero byte inside does not cut the
  // identifier short.
  return {std::begin(id.bytes), std::end(id.bytes)};
}

// The key of a protected file hangs on its permanent identifier, so that one stays.
void giveNewIdentifiers(PDDoc document) {
  const bool isProtected = PDModel::securityHandlerName(document) != kNoAtom;
  // The second identifier is new in either case. For a protected document only this one changes,
  // and the first is set to the value it already had.
  setFileIdentifiers(document, isProtected ? fileIdentifierOf(document, FileIdentifier::permanent) : randomIdentifier(),
                     randomIdentifier());
}

void saveCopy(PDDoc document, const CHSPathName& path, uint32_t flags, const HSProgressMonitor* monitor, void* data) {
  // Full and copy are set for every caller, and the flags passed in only add to them. The
  // parameters point into the path, which must live until the save returns.
  PDSaveParameters parameters{.flags = kSaveFull | kSaveCopy | flags,
                              .newPath = path.get(),
                              .fileSystem = path.getFileSystem(),
                              .monitor = monitor,
                              .monitorData = data};
  PDModel::saveDocumentWithParameters(document, &parameters);
}

void saveCopyShowingProgress(PDDoc document, const CHSPathName& path, HVDoc window) {
  // Filled by progressMonitor along with the monitor it returns, and the two must be passed on
  // together.
  void* data = nullptr;
  const HSProgressMonitor* const monitor = HavrView::progressMonitor(window, &data);
  saveCopy(document, path, 0, monitor, data);
}

// A temporary file and the document opened from it. The document is closed before the file is
// removed, since an open file may resist removal. Closing is guarded because nothing may leave a
// destructor, and so the file is removed even if closing fails.
struct Draft {
  ~Draft() {
    guarded([this] { document.close(); });
    path.rmFile();
  }
  const CHSPathName path = GetTempPathNameForPDForFDF('p');
  CPDDoc document;
};

// While it lives, what is saved is the offline copy.
struct GoingOffline {
  GoingOffline() {
    CSharedCollabObserverGoOfflineBegin();
    gCPDOfflineMgr->beginGoingOffline();
    CWorkflowMgr::get().beginGoingOffline();
  }
  // Undoes the three steps in reverse order. The destructor also runs when the save raises, so the
  // managers do not stay in the offline state.
  ~GoingOffline() {
    CWorkflowMgr::get().endGoingOffline();
    gCPDOfflineMgr->endGoingOffline();
    guarded(&CSharedCollabObserverGoOfflineEnd);
  }
  GoingOffline(const GoingOffline&) = delete;
  GoingOffline& operator=(const GoingOffline&) = delete;
};

}  // namespace

void CollabSaveAndWorkOffline(HVDoc view) {
  if (!view) return;
  const CHSPathName path =
      askWhereToSave(view, DefaultSaveNameFromURL(view), miGetZString(IDS_WORK_OFFLINE_DIALOG_TITLE));
  // Taken after the dialog, during which the document may have closed.
  const PDDoc document = HavrView::modelDocumentOf(view);
  if (!path || !document) return;
  const bool isSaved = guarded([&] {
    // Destroyed from last to first: the offline state ends before the identifiers and then the
    // flags are put back. The save must happen while all three live.
    const CKeepPDDocFlags flags(document);
    const CKeepFileIdentifiers identifiers(document);
    const GoingOffline goingOffline;
    // The new identifiers are set on the open document for the length of the save, so that the
    // copy is written with them. The object above then restores the old ones.
    if (CollabDocIsProxyable(document)) giveNewIdentifiers(document);
    saveCopyShowingProgress(document, path, view);
  });
  // A save that the person cancelled counts as failed for guarded, but it is no error to report.
  if (!isSaved && Core::errorCode() != kErrorSaveCancelled) HavrView::showErrorAlert(view, Core::errorCode());
}

// The copy is made from a private draft, so that no file with the review's scripts ever lies at the chosen place.
void HVDocSharedReviewDoSaveAnArchiveCopy(HVDoc view) {
  CHSText name = DefaultSaveNameFromURL(view);
  // Example: "Plan_Review.pdf" is proposed as "Plan_Archive.pdf". A name without "_Review" is
  // proposed unchanged.
  name.replace("_Review", "_Archive");
  constexpr int32_t kWithoutDots = 4;
  CHSText title = miGetZString(IDS_SHARED_REVIEW_SAVE_ARCHIVE_COPY_MENUITEM);
  title.replace("&", "");  // inside a word the filter would keep it
  HSExtra::filterText(title.ensure(), kWithoutDots);
  const CHSPathName path = askWhereToSave(view, name, title);
  const PDDoc document = HavrView::modelDocumentOf(view);
  if (!path || !document) return;

  // Comes before the draft is saved, as the draft takes the comments from the open document at
  // that moment.
  gCHVCollabMgr->syncSharedReview(view, true, false);  // with what waits to be taken in
  {
    // The block ends the draft's life before the message below, so the temporary file is already
    // gone while the alert is shown. It goes as well when one of these steps raises.
    Draft draft;
    saveCopyShowingProgress(document, draft.path, view);
    draft.document.open(draft.path, true, HavrView::authenticationProcedure());
    // Whether new identifiers are needed is asked of the open document, but they are set on the
    // draft. That is why no object to keep identifiers is needed here.
    if (CollabDocIsProxyable(document)) giveNewIdentifiers(draft.document);
    RemoveSharedReviewData(draft.document);
    saveCopyShowingProgress(draft.document, path, view);
  }

  CHSText product;
  HavrView::productName(product.get());
  CAlert::DoAnnotAlert(product, IDS_ARCHIVE_COPY_SAVED, {}, "Marqel:SaveArchiveCopy");
}

// Turns a raised error into an alert. A cancelled save ends in silence, as in
// CollabSaveAndWorkOffline.
void CollabSaveAnArchiveCopy(HVDoc view) {
  if (!guarded([&] { HVDocSharedReviewDoSaveAnArchiveCopy(view); }) && Core::errorCode() != kErrorSaveCancelled)
    HVAlertError(view, Core::errorCode());
}

void RemoveSharedReviewData(PDDoc document) {
  guarded([&] {
    const PDNameTree scripts = PDModel::nameTree(document, "JavaScript", false);
    // A document without a tree of scripts has nothing to remove. The removal is guarded as a
    // whole, so if the first name raises, the second is not tried.
    if (!PDModel::isNameTreeValid(scripts)) return;
    for (const std::string_view name :
         {"com.tovra.havrela.SharedReview.VersionCheck", "com.tovra.havrela.SharedReview.Register"})
      PDModel::removeNameTreeValue(scripts, name.data(), int32_t(name.size()));
  });
}

void CollabPublish(PDDoc document, const CHSPathName& path, const HSProgressMonitor* monitor, void* monitorData) {
  // Keeps the document's identifiers over the save and puts them back on return, also when the
  // save raises.
  const CKeepFileIdentifiers identifiers(document);
  saveCopy(document, path, kSaveLinearized | kSaveCollectGarbage, monitor, monitorData);
}

CHSText DefaultSaveNameFromURL(HVDoc view) {
  const std::string url = DocumentURL(HavrView::modelDocumentOf(view));
  miUrlParts parts;
  // If the address cannot be taken apart, the whole of it is searched for the last slash. The
  // parts are views into url, which must therefore outlive them.
  const std::string_view path = miCrackUrl(url, parts) == kURLDone ? parts.path : std::string_view(url);
  // Cut at the last slash before decoding, so that an encoded slash does not split the name.
  // Example: "/docs/Plan%2FA.pdf" gives "Plan%2FA.pdf", then "Plan/A.pdf", then "Plan-A.pdf".
  // Without a slash rfind gives npos, and adding 1 wraps to 0, which takes everything.
  CHSText name(PercentDecodeURL(path.substr(path.rfind('/') + 1)));
  name.replace("/", "-");  // it was "%2F"
  return name;
}

/*
 * Hooks into the opening of comment files and gives the host the document that the comments belong
 * to. The hook looks up the review of the file; then it either opens the whole copy that is
 * embedded in the file, or lets the review open its own document. The answer goes back in the
 * hook's record, which stays as it was if a document is already set, no review is found, or the
 * review is a browser review.
 */
#include "plugin/collab/records/OpenedCommentFiles.h"

#include "host/api/Mox.h"
#include "host/api/viewer/CommentFiles.h"
#include "plugin/appearance/objects/AttachmentTitle.h"
#include "plugin/collab/records/CWorkflowMgr.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/core/CPDDoc.h"
#include "plugin/core/HostStream.h"
#include "plugin/core/files/CHSFile.h"
#include "plugin/core/files/miTempFile.h"
#include "plugin/model/CHVPrefMgr.h"
#include "plugin/review/exchange/FDFDocument.h"
#include "plugin/ui/comments/CAlert.h"
#include "resources/strings/review-records.h"

namespace {

// A null object for whatever is no dictionary, so lookups can be nested without a test at each
// level.
MoxObj entryOf(MoxObj dictionary, HSAtom key) {
  return Mox::objectType(dictionary) == kMoxDictionary ? Mox::entryValue(dictionary, key) : MoxObj();
}

// The reviewer's whole copy, which is deleted when it closes. Its name comes from a stranger.
PDDoc openEmbeddedCopy(MoxObj specification, MoxObj contents) {
  CEStr name;
  CHVAttachGetTitle(specification, name);
  CHSPathName path = miCreateHSTempFile(name.utf8());
  // The title may be no usable file name, so a fixed one gets a second try.
  if (!path) path = miCreateHSTempFile("Document.pdf");
  CPDDoc copy;
  if (!guarded([&] {
        CHSFile::replaceContents(path, HostStream(Mox::openStream(contents, kMoxStreamDecoded)).readToEnd());
        copy = PDModel::openDocumentAskingPassword(path.getFileSystem(), path.get());
      })) {
    // The code is read before the clean-up, which might change it, and raised again so that the
    // host learns of the failure.
    const int32_t error = Core::errorCode();
    miDestroyTempFile(path);
    raiseHostError(error);
  }
  copy.setFlags(kDocNeedsFullSave | kDocTemporary);
  HavrView::openDocumentWithParameters(copy, nullptr, nullptr);
  return copy;
}

void openedHook(FDFHookRecord* record) {
  CWorkflowInfo* const review = record->document ? nullptr : CWorkflowMgr::get().findInfoForFDF(record->fdf);
  if (!review || review->getWorkflowType() == CWorkflowInfo::kBrowserReview) return;
  const MoxObj specification = entryOf(FDFDictionary(record->fdf), F_K);
  const MoxObj contents = entryOf(entryOf(specification, EF_K), F_K);
  if (Mox::objectType(contents) == kMoxStream && gCHVPrefMgr->getPref("confirmEBRMerge").toHSBool()) {
    record->document = openEmbeddedCopy(specification, contents);
    return;
  }
  record->pageCount = review->getSentPageCount();  // the record may go while the document opens
  // Read before openForCollab() for the same reason as the page count: review must not be used
  // after that call.
  const bool keepsWords = review->getsAnswers();
  record->document = HavrView::modelDocumentOf(review->openForCollab(true));
  record->handled = bool(record->document);
  record->keepsWords = keepsWords;
  if (!record->handled) CAlert::Message({}, IDS_IMPORT_FDF_NO_REVIEW_DOC, nullptr, kAlertWrong, true);
}

}  // namespace

void OpenedCommentFilesInit() { Forms::setFDFOpenedHook(&openedHook); }
void OpenedCommentFilesTerm() { Forms::setFDFOpenedHook(nullptr); }

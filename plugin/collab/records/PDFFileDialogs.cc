/*
 * Wraps the host's file dialogs for PDF files and, on top of the one for opening, lets the person
 * look for the document of a review. An empty path means that the dialog gave none, and this is
 * also what ends the search.
 */
#include "plugin/collab/records/PDFFileDialogs.h"

#include "host/api/HavrSupport.h"
#include "host/api/HavrView.h"
#include "host/api/PDModel.h"
#include "plugin/core/HostMemory.h"
#include "plugin/core/miHVAlert.h"
#include "plugin/platform/unix/ZStrings.h"
#include "resources/strings/offline-copies.h"

namespace {

// The order of the members matters: filter points to the text of description, and record points to
// filter. A copy of the struct would still point into the first one.
struct PDFFileDialog {
  static constexpr uint32_t kPDFType = 0x50444620;  // "PDF "
  const CHSText description{miGetZString(IDS_PDF_FILES)};
  const HVFileFilter filter{description.get(), "pdf", kPDFType};
  HVFileDialog record{.fileSystem = HavrSupport::defaultFileSystem(), .filters = &filter, .filterCount = 1};
};

}  // namespace

CHSPathName ShowPDFOpenDialog() {
  const PDFFileDialog dialog;
  int32_t count = 0;
  HSPath* paths = nullptr;
  if (!HavrView::openFileDialog(&dialog.record, &count, &paths)) return {};
  // Holds the host's array, while the path in it passes to the result.
  const HostBlock<HSPath> block(paths);
  return CHSPathName::adopt(paths[0], dialog.record.fileSystem);
}

CHSPathName ShowPDFSaveDialog(HVDoc document, const CHSText& proposedName, const CHSText& title) {
  PDFFileDialog dialog;
  dialog.record.title = title.get();
  dialog.record.parent = HavrView::windowOf(document);
  dialog.record.initialName = proposedName.get();
  HSFileSystem fileSystem = nullptr;
  HSPath path = nullptr;
  if (!HavrView::saveFileDialog(&dialog.record, &fileSystem, &path)) return {};
  return CHSPathName::adopt(path, fileSystem);
}

HVDoc BrowseForReviewDocument() {
  if (miHVAlertCode({}, kAlertQuestion, kAlertYesNo, IDS_NO_REVIEW_DOC_BROWSE) != HVAnswer::yes) return {};
  // A file that does not open brings the dialog up again, after an alert if there was an error.
  // Cancelling ends the loop.
  while (const CHSPathName path = ShowPDFOpenDialog()) {
    HVDoc document;
    if (!guarded([&] { document = HavrView::openFile(path.getFileSystem(), path.get(), nullptr); }))
      HavrView::showErrorAlert({}, Core::errorCode());
    if (document) return document;
  }
  return {};
}

#include "plugin/reports/commands/DeleteAllCommand.h"

#include <algorithm>

#include "host/api/viewer/RedactionAids.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/core/CPDDoc.h"
#include "plugin/core/CSmartPDPage.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/model/CPDAnnotFilter.h"
#include "plugin/model/CPDAnnotLess.h"
#include "plugin/model/scanner/CAnnotScannerMgr.h"
#include "plugin/platform/unix/ZStrings.h"
#include "plugin/reports/printing/PopupAppearance.h"
#include "plugin/ui/comments/CAlert.h"
#include "resources/strings/summaries.h"

namespace {

void tellCount(HVDoc document, std::ptrdiff_t count) {
  CHSText message(miGetZString(count > 0 ? IDS_DELETE_ALL_STATUS : IDS_DELETE_ALL_NONE));
  message.replace("%d", CHSText(count));
  CAlert alert;
  alert.setTitle(IDS_DELETE_ALL_TITLE);
  alert.setMessage(message);
  alert.setIcon(kAlertNote);
  alert.setButton(1);
  alert.execute(document);
}

// A pop-up goes with its comment only when that names it. One that is left may repeat the text.
void removeOrphanedPopups(CPDDoc document) {
  for (int32_t number = 0; number < document.getNumPages(); ++number) {
    const CSmartPDPage page(document, number);
    for (int32_t index = PDModel::countAnnotations(page); index-- > 0;) {
      const PDAnnot annot = PDModel::annotationAt(page, index);
      const PDAnnot comment = annot && PDModel::annotationSubtype(annot) == Popup_K ? ParentOfPopup(annot) : PDAnnot();
      if (comment && PDModel::annotationPageNumber(comment) < 0) PDModel::removeAnnotation(page, index);
    }
  }
}

HVCommandStatus work(HVCommand command) {
  const CPDDoc document = HavrView::modelDocumentOfCommand(command);
  if (!document.isValid())
    return MarqelCommandFails(command, kErrorDocumentGone, miGetZString(IDS_COMMAND_NO_DOCUMENT));
  if (!document.isPermitted(kPermAnnotations, kPermDelete))
    return MarqelCommandFails(command, PDModel::kErrorImportForbidden, miGetZString(IDS_DELETE_ALL_NOT_PERMITTED));

  CAnnotScannerSyncScanPDDoc(document);
  const std::vector<CPDAnnot*> annots =
      gCPDAnnotFactory->getAnnotVector(document, CPDSortBy::kSortByInternal, false, CPDFilterCategory::kFilterModify);
  const auto count = std::ranges::count_if(  // people know nothing of the notes that record states
      annots, [](const CPDAnnot* annot) { return annot->getParam(stateModel_K).toEStr().isEmpty(); });
  gCPDAnnotFactory->destroy(annots, true);
  removeOrphanedPopups(document);
  PDModel::removeUnusedAppearances(document);
  // A save that adds to the file would leave the comments readable there, also those that were deleted earlier; one
  // that does not would break signatures.
  if (int32_t kind = 0; !PDModel::needsConsent(document, &kind)) document.setFlags(kDocNeedsFullSave);
  if (HavrView::commandInterfacePolicy(command) == kCommandInteractive)
    tellCount(HavrView::documentOfCommand(command), count);
  return kCommandDone;
}

}  // namespace

const MarqelCommand kDeleteAllCommand{.name = "DeleteAll", .title = IDS_TITLE_DELETEBATCH, .work = &work};

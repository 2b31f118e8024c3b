/*
 * Connects the comment exchange to the viewer's own import and export of form data. FormsGlueInit
 * registers two hooks: importHook hands the comments of an incoming file to the import, and
 * exportHook adds exported comments to the outgoing one. The menu procedures check the permission
 * of the active document and leave the file dialog to the viewer. ExportSelectedNotes goes round
 * the hooks: it asks for the file itself and shows its errors in an alert, whereas the hooks
 * mostly raise them.
 */
#include "plugin/review/exchange/FormsGlue.h"

#include <string_view>

#include "host/api/Mox.h"
#include "host/api/QSHFT.h"
#include "host/api/viewer/CommentFiles.h"
#include "host/api/viewer/LongWork.h"
#include "plugin/appearance/objects/PIMox.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/core/CPDDoc.h"
#include "plugin/core/HostExceptions.h"
#include "plugin/core/values/HSCab.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/platform/unix/ZStrings.h"
#include "plugin/review/exchange/CommentExchange.h"
#include "plugin/ui/comments/CAlert.h"
#include "plugin/ui/comments/CommentSelection.h"
#include "resources/strings/exchange.h"

namespace {

constinit const CLazyAtom Version_K{"Version"};

// A test that drives the viewer by script wants errors, not alerts.
bool isUnderScriptedTest() {
  // With no script event running, or an event without private data, the answer is no and the
  // person gets the alert.
  const QSObject event = QSHFT::currentEvent();
  const auto values = event ? static_cast<HSCabinet>(QSHFT::getPrivateData(event, "Event")) : nullptr;
  return values && HSCab2CAgg(values)["bFEAT"].toHSBool();
}

void importHook(FDFHookRecord* record) {
  const MoxObj comments = Mox::entryValue(FDFDictionary(record->fdf), Annots_K);
  // A file of form data alone has no such list; it is left to the viewer, with `handled`
  // untouched.
  if (Mox::objectType(comments) != kMoxArray || Mox::arrayLength(comments) == 0) return;
  const int32_t count = CollabImportMoxDocNotes(
      record->document, record->fdf,
      {.monitor = HavrViewUserInterface::longWorkMonitor(), .bringsDeletedBack = !record->keepsWords});
  // Set only when comments were really taken. A count of 0 is neither a success to report nor an
  // error.
  if (count > 0) record->handled = true;
  if (count >= 0) return;
  // Counts below zero are negated error codes, so -count is what the host knows. A forbidden
  // import is explained in an alert instead of raised, but not under a scripted test, where an
  // alert would wait for somebody to close it.
  if (-count != PDModel::kErrorImportForbidden || isUnderScriptedTest()) raiseHostError(-count);
  CAlert::Message(HavrView::documentShowing(record->document), IDS_IMPORT_FDF_NOT_ALLOWED, nullptr, kAlertCaution,
                  true);
}

// Lifts the version entry of the catalog to 1.3 where it is lower, missing or not a name; a higher
// one stays.
void raiseVersion(MoxObj catalog) {
  constexpr std::string_view kLeast = "1.3";
  const MoxObj version = Mox::entryValue(catalog, Version_K);
  // Compared as text: "1.2" sorts before "1.3" and is replaced, "1.4" stays.
  if (Mox::objectType(version) != kMoxName || Core::atomText(Mox::nameValue(version)) < kLeast)
    PIMoxPutName(catalog, Version_K, Core::atomFromText(kLeast.data()));
}

void copyEntries(MoxObj source, MoxObj target) {
  // Captures nothing, so that it can serve as a plain callback; the target travels through `data`
  // instead.
  const auto copy = [](MoxObj key, MoxObj value, void* data) {
    const MoxObj into = *static_cast<MoxObj*>(data);
    // An object belongs to its document, and the source is closed when the export ends, so each
    // value is copied into the target's document. A key that both have takes the value of the
    // source.
    Mox::putEntry(into, Mox::nameValue(key), Mox::copyObject(value, Mox::documentOfObject(into), true));
    return true;
  };
  Mox::enumerateEntries(source, copy, &target);
}

void exportHook(FDFHookRecord* record) {
  if (!(record->flags & kFDFWithComments)) return;
  ExportedNotes notes = MarqelExportNotes(record->document, {.ownOnly = bool(record->flags & kFDFOwnCommentsOnly),
                                                             .preserveNames = bool(record->flags & kFDFKeepsNames),
                                                             .ignoreFiltration = true,
                                                             .monitor = HavrViewUserInterface::longWorkMonitor()});
  if (!notes.fdf) raiseHostError(-notes.count);
  // A document that the viewer has begun keeps its other entries and receives ours. Without one
  // the record takes over our document, and release() keeps the destructor of `notes` from closing
  // it.
  if (record->fdf)
    copyEntries(FDFDictionary(notes.fdf), FDFDictionary(record->fdf));
  else
    record->fdf = notes.fdf.release();
  // Comes after the merge, which may itself have brought the file name in.
  if (record->flags & kFDFWithoutFileName) Mox::removeEntry(FDFDictionary(record->fdf), F_K);
  raiseVersion(Mox::documentCatalog(record->fdf));
}

// The active document; null unless there is one that permits it.
HVDoc documentFor(PDPermissionOperation operation) {
  const HVDoc document = GetAliveDoc({});
  return document && HavrView::documentPermits(document, kPermAnnotations, operation) ? document : HVDoc();
}

CHSPathName askForFDFFile(HVDoc document) {
  const HSFile file = CPDDoc(HavrView::modelDocumentOf(document)).getFile();
  const CHSText title = miGetZString(IDS_EXPORT_NOTES_TITLE), kind = miGetZString(IDS_FDF_FILES);
  const std::string own = file ? CHSPathName(file).getReadableName() : "";
  // "report.pdf" suggests "report.fdf", and "a.b.pdf" gives "a.b.fdf". A name without a dot is
  // kept whole, since substr takes npos as the entire text; a document without a file gets just
  // ".fdf".
  const CHSText name = own.substr(0, own.rfind('.')) + ".fdf";
  const HVFileFilter filter{kind.get(), "fdf"};
  // Holds bare pointers into title, kind, name and filter, which therefore are named variables
  // that outlast the dialog.
  const HVFileDialog dialog{.title = title.get(),
                            .parent = HavrView::windowOf(document),
                            .filters = &filter,
                            .filterCount = 1,
                            .initialName = name.get()};
  HSFileSystem fileSystem = nullptr;
  HSPath path = nullptr;
  // An empty path tells the caller that the person cancelled.
  return HavrView::saveFileDialog(&dialog, &fileSystem, &path) ? CHSPathName::adopt(path, fileSystem) : CHSPathName();
}

}  // namespace

void FormsGlueInit() {
  Forms::setFDFImportHook(&importHook);
  Forms::setFDFExportHook(&exportHook);
}

void FormsGlueTerm() {
  // Takes the pointers back, so that the viewer calls nothing here after the end.
  Forms::setFDFImportHook(nullptr);
  Forms::setFDFExportHook(nullptr);
}

void DoImportAnnots(void*) {
  // Asks for the permission once more, so a call while the item is disabled does nothing.
  if (const HVDoc document = documentFor(kPermImport)) HavrView::importComments(document);
}
bool DoImportAnnotsEnabledProc(void*) { return bool(documentFor(kPermImport)); }

void DoExportToFileGeneral(void*) {
  if (const HVDoc document = documentFor(kPermExport)) HavrView::exportComments(document);
}
bool DoExportToFileGeneralEnabledProc(void*) { return bool(documentFor(kPermExport)); }

void ExportSelectedNotes(HVDoc document, const std::vector<CPDAnnot*>& annots) {
  std::vector<PDAnnot> chosen;  // of which some may be gone when the dialog closes
  // The pointers in `annots` are used only here, before the dialog. Afterwards each handle is
  // looked up again with knownComment, and those without a comment any more are left out.
  for (const CPDAnnot* annot : annots) chosen.push_back(annot->getAnnot());
  const CHSPathName path = askForFDFFile(document);
  if (!path) return;
  std::vector<CPDAnnot*> present;
  for (const PDAnnot annot : chosen)
    if (CPDAnnot* const known = knownComment(annot)) present.push_back(known);
  // Stays alive to the end of the function, so the monitor fetched below belongs to work that is
  // in progress.
  const HavrViewUserInterface::LongWork work(document, miGetZString(IDS_EXPORT_NOTES_PROGRESS).c_str());
  const ExportedNotes notes =
      MarqelExportNotes(std::move(present), {.monitor = HavrViewUserInterface::longWorkMonitor()});
  if (const int32_t count = ExportNotesTo(notes, path); count < 0) HavrView::showErrorAlert(document, -count);
}

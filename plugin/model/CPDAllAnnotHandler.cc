/*
 * Registers one handler record for each subtype of comment, through which the host lists, prints,
 * exports, imports, copies and pastes comments. The callbacks are shared by all subtypes; those
 * that need the subtype, layer or sticky note mark find them through the record's owner pointer.
 * The filter decides what is printed and exported, while the review rules and the dates decide
 * what is imported. What getInfo and copy allocate passes to the host, which hands it back to
 * deleteInfo and destroyData. CPDAllAnnotHandlerInit must run first, and CPDAllAnnotHandlerTerm
 * ends the life of the records.
 */
#include "plugin/model/CPDAllAnnotHandler.h"

#include <memory>
#include <string>
#include <vector>

#include "host/api/Mox.h"
#include "host/api/PDModel.h"
#include "plugin/appearance/objects/PIMox.h"
#include "plugin/core/CPDDoc.h"
#include "plugin/core/files/CHSPathName.h"
#include "plugin/core/miTime.h"
#include "plugin/model/AnnotDrivers.h"
#include "plugin/model/CHVReviewRules.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/model/CPDAnnotFilter.h"
#include "plugin/model/CPDAnnotMgr.h"
#include "plugin/model/CopiedComment.h"
#include "plugin/model/PresentFace.h"

namespace {

// What the host calls for the comments of one subtype.
struct CPDMqAnnotHandler {
  HSAtom subtype;
  HSFixed layer;      // where it lies among the others
  bool isStickyNote;  // prints only when people want that
  PDAnnotHandler record;
};

constexpr HSFixed kOnText = kFixedOne / 2;
constexpr HSFixed kOnTop = 3 * kFixedOne;

std::vector<std::unique_ptr<CPDMqAnnotHandler>> handlers;

// Valid only for records set up in CPDAllAnnotHandlerInit, which points owner at the struct that
// holds the record.
CPDMqAnnotHandler& ownerOf(PDAnnotHandler* record) { return *static_cast<CPDMqAnnotHandler*>(record->owner); }

HSAtom getType(PDAnnotHandler* self) { return ownerOf(self).subtype; }

// --- Lists of comments --------------------------------------------------------------------------------------

constexpr uint32_t kInfoFlags = 0xFFFF;

// Owns the texts that the pointers of PDAnnotInfo refer to, so that they live exactly as long as
// the info does.
struct Info : PDAnnotInfo {
  std::string authorText, contentsText, dateText;
};

PDAnnotInfo* getInfo(PDAnnotHandler* self, PDAnnot annotation, PDPage) {
  CPDAnnot* const annot = commentOf(annotation);
  if (!annot) return nullptr;
  const CAgg params = annot->getParams({author_K, contents_K, modDate_K});
  auto info = std::make_unique<Info>();
  info->authorText = params[author_K].toEStr().utf8();
  info->contentsText = params[contents_K].toEStr().utf8();
  // The pointers are taken only after the strings have their final text: assigning to a string
  // later could move its buffer and leave them dangling.
  info->author = info->authorText.c_str();
  info->contents = info->contentsText.c_str();
  // A date with a negative year counts as none, and the date field is then left as it was.
  if (const HSTimeRec date = params[modDate_K].toHSTimeRec(); date.year >= 0) {
    info->dateText = miTimeRecToString(date, HSTimeForm::pdfDate);
    info->date = info->dateText.c_str();
  }
  info->layer = ownerOf(self).layer;
  info->flags = kInfoFlags;
  // A comment that the filter keeps out of print is still listed; it only loses the flag that lets
  // it be flattened into the page.
  if (!gCPDAnnotFilter->should(CPDFilterCategory::kFilterPrint, annot)) info->flags &= ~kAnnotInfoCanFlatten;
  return info.release();
}

// The cast back to Info is needed so that its strings are destroyed, too.
void deleteInfo(PDAnnotHandler*, PDAnnotInfo* info) { delete static_cast<Info*>(info); }

void getHeelPoint(PDAnnotHandler*, PDAnnot annotation, HSFixedPoint* point) {
  if (CPDAnnot* const annot = knownComment(annotation)) *point = annot->getPopupHeelPoint(true);
}

// For sticky notes the general setting comes first: when it is off, the filter is not even asked.
bool willPrint(PDAnnotHandler* self, PDAnnot annotation) {
  if (ownerOf(self).isStickyNote && !gCPDAnnotFactory->getStickyNotesPrint()) return false;
  return gCPDAnnotFilter->should(CPDFilterCategory::kFilterPrint, annotation);
}

MoxObj getPrintAppearance(PDAnnotHandler*, PDAnnot annotation, HSFixedRect*, bool) {
  return PresentFace(annotation, N_K);
}

// --- Export and import --------------------------------------------------------------------------------------

// The file that the comments belong to, unless the exported one names it already. Where it lies on this disk concerns
// nobody who gets the comments; a server's address does.
void nameSourceFile(PDAnnot source, MoxDoc exported) {
  const MoxObj fdf = PIMoxDictEnsure(Mox::documentCatalog(exported), FDF_K);
  const HSFile file = PDModel::documentFile(CPDDoc(source));
  // Once one comment of an export has written the entry, the later ones stop here.
  if (!file || Mox::hasEntry(fdf, F_K)) return;
  const CHSPathName name(file);
  // An empty platform path marks a file that is not on this disk. Its display form is written
  // then; otherwise the bare file name, without folders.
  const CHSPathName::pathType form = name.platformPath().empty() ? CHSPathName::kDisplay : CHSPathName::kFileName;
  const std::string path = CEStr(name.getNewHSText(form).get()).pdfText();
  if (!path.empty()) Mox::putEntry(fdf, F_K, Mox::newString(exported, false, path.data(), int32_t(path.size())));
}

bool willExport(PDAnnotHandler*, PDAnnot source, PDAnnot copy) {
  CPDAnnot* const annot = knownComment(source);
  // The filter is asked before anything is written, so a comment that stays behind leaves no trace
  // in the exported file. A source that is not a known comment is not filtered.
  if (annot && !gbIgnoreFiltration && !gCPDAnnotFilter->should(CPDFilterCategory::kFilterExport, annot)) return false;
  const MoxObj dictionary = PDModel::annotationObject(copy);
  // Guarded on its own: when the file cannot be named, the comment is exported all the same.
  guarded([&] { nameSourceFile(source, Mox::documentOfObject(dictionary)); });
  if (annot && gCPDAnnotDrivers.willExportAnnot) gCPDAnnotDrivers.willExportAnnot(annot->getDriver(), source, copy);
  // This comes after the driver's turn, which still sees both entries. Each removal has its own
  // guard, so that a failure with the first does not keep the second. Only the copy is changed.
  if (!gbPreserveAnnotNames)
    for (HSAtom key : {HSAtom(NM_K), HSAtom(IRT_K)}) guarded([&] { Mox::removeEntry(dictionary, key); });
  return true;
}

// Whether the incoming comment is older than the version that the document has: that one stays.
bool isOutdated(PDDoc document, int32_t page, const CEStr& name, PDAnnot incoming) {
  CPDAnnot* const present = commentOf(CPDAnnotMgr::fromName(document, page, name));
  HSTimeRec date;
  // Without a version here, or without a readable date in the incoming one, there is nothing to
  // compare, and the incoming comment is not held back.
  if (!present || !miTimeMoxDictGetDate(PDModel::annotationObject(incoming), M_K, date)) return false;
  const HSTimeRec presentDate = present->getParam(modDate_K).toHSTimeRec();
  // Only a strictly older comment is outdated. If the present one is from second 100, an incoming
  // one from 99 is refused, while one from 100 is taken in.
  return presentDate.year >= 0 && miTimeSeconds(date) < miTimeSeconds(presentDate);
}

bool willImport(PDAnnotHandler*, PDDoc document, PDPage page, PDAnnot annotation) {
  const int32_t number = PDModel::pageNumber(page);
  // Must come before the name is read, since the rules may give the comment its name here. The
  // answer has three values: false refuses, true takes it in whatever its date, and nothing leaves
  // it to isOutdated.
  const auto isTakenIn = gCHVReviewRules->takesIn(document, number, annotation);
  // An empty optional is not equal to false, so only an explicit refusal ends here.
  if (isTakenIn == false) return false;
  if (const CEStr name = CPDAnnotMgr::getName(annotation); !name.isNull()) {
    if (!isTakenIn && isOutdated(document, number, name, annotation)) return false;
    if (gCHVReviewRules->announcesImports(document)) gCPDAnnotFactory->willImportAnnot(document, page, name);
  }
  const HSAtom driver = CPDAnnotImpl::getAnnotDriverType(annotation);
  // The driver hears of the comment only when nothing above has refused it.
  if (driver != kNoAtom && gCPDAnnotDrivers.willImportAnnot)
    gCPDAnnotDrivers.willImportAnnot(driver, document, page, annotation);
  return true;
}

// --- Copy and paste -----------------------------------------------------------------------------------------

constexpr int32_t kErrorNotPermitted = 0x40030028;

bool canCopy(PDAnnotHandler*, PDPage, PDAnnot annotation) {
  bool can = false;  // also when the document cannot be asked
  guarded([&] {
    const CPDAnnot* const annot = commentOf(annotation);
    can = annot && CopiedComment::isPossible(*annot);
  });
  return can;
}

void* copy(PDAnnotHandler* self, PDPage page, PDAnnot annotation) {
  // Refusal is raised as an error, not answered with null, so the code below can rely on having a
  // comment.
  if (!canCopy(self, page, annotation)) raiseHostError(kErrorNotPermitted);
  return new CopiedComment(*commentOf(annotation));
}

// The data is a void pointer; without the cast back to its real type, no destructor would run.
void destroyData(PDAnnotHandler*, void* data) { delete static_cast<CopiedComment*>(data); }

bool canPaste(PDAnnotHandler*, PDPage page, const HSFixedPoint*, void* data) {
  return data && PDModel::requestPermission(PDModel::pageDocument(page), kPermAnnotations, kPermCreate, nullptr) ==
                     kPermGranted;
}

PDAnnot paste(PDAnnotHandler* self, PDPage page, const HSFixedPoint* point, void* data) {
  if (!canPaste(self, page, point, data)) raiseHostError(kErrorNotPermitted);
  // The copied comment is only read and stays with the caller, so the same data can serve for
  // several pastes.
  const CPDAnnot* const annot = static_cast<const CopiedComment*>(data)->pasteOnto(page, CFPPoint::fromFixed(*point));
  if (!annot) raiseHostError(kErrorGeneric);
  return annot->getAnnot();
}

}  // namespace

void CPDAllAnnotHandlerInit() {
  // The three kinds on kOnTop are also the ones marked as sticky notes, which willPrint can hold
  // back. A new subtype needs a row here to get a handler.
  const struct {
    HSAtom subtype;
    HSFixed layer;
    bool isStickyNote = false;
  } kinds[] = {{Line_K, kOnText},       {Square_K, kOnText},    {Circle_K, kOnText},
               {Caret_K, kOnText},      {Highlight_K, kOnText}, {FileAttachment_K, kOnTop, true},
               {Ink_K, kOnText},        {Polygon_K, kOnText},   {PolyLine_K, kOnText},
               {Text_K, kOnTop, true},  {Stamp_K, kOnText},     {StrikeOut_K, kOnText},
               {Redact_K, kOnText},     {Underline_K, kOnText}, {FreeText_K, kOnText},
               {Sound_K, kOnTop, true}, {Squiggly_K, kOnText}};
  for (const auto& kind : kinds) {
    // Each handler has its own place on the heap because the host and the owner field keep its
    // address. When the vector grows, it moves only the pointers.
    auto handler = std::make_unique<CPDMqAnnotHandler>(kind.subtype, kind.layer, kind.isStickyNote);
    handler->record = {.owner = handler.get(),
                       .getType = &getType,
                       .getInfo = &getInfo,
                       .deleteInfo = &deleteInfo,
                       .willExport = &willExport,
                       .willImport = &willImport,
                       .willPrint = &willPrint,
                       .getInfoFlags = [](PDAnnotHandler*, PDAnnot) { return kInfoFlags; },
                       .canCopy = &canCopy,
                       .copy = &copy,
                       .canPaste = &canPaste,
                       .paste = &paste,
                       .destroyData = &destroyData,
                       .getHeelPoint = &getHeelPoint,
                       .getPrintAppearance = &getPrintAppearance};
    PDModel::registerAnnotationHandler(&handler->record);
    handlers.push_back(std::move(handler));
  }
}

// Destroys the records whose addresses were registered, so the host must not call any of them
// after this.
void CPDAllAnnotHandlerTerm() { handlers.clear(); }

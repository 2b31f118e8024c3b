/*
 * Gives the script object of a document its methods and properties to make, find, list and filter
 * comments, and to turn a page into the picture of a stamp. HQSAnnotInit hangs the table kMembers
 * on that object, and the functions in it get the PDDoc back from the object's private data. They
 * work through gCPDAnnotFactory, gCPDAnnotFilter and the viewer hooks, and hand comments out
 * through setAnnot and setAnnots. Those two use CHQSAnnot::fromCPDAnnot, so a comment reached in
 * two ways is the same object within a context.
 */
#include "plugin/script/CHQSAnnotFactory.h"

#include <algorithm>
#include <iterator>
#include <memory>
#include <vector>

#include "host/api/HavrSupport.h"
#include "host/api/HavrView.h"
#include "host/api/HavrViewUserInterface.h"
#include "host/api/ScriptMembers.h"
#include "plugin/appearance/layout/HFPDFormFromPage.h"
#include "plugin/appearance/objects/CachedAP.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/core/CSmartPDPage.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/model/CPDAnnotFilter.h"
#include "plugin/model/CPDAnnotLess.h"
#include "plugin/model/CPDAnnotMgr.h"
#include "plugin/model/PrepNewAnnotParams.h"
#include "plugin/model/scanner/CAnnotScannerMgr.h"
#include "plugin/script/CAggToQSVal.h"
#include "plugin/script/CHQSAnnot.h"
#include "plugin/script/CommentProps.h"
#include "plugin/script/MethodChecks.h"
#include "plugin/script/QSValToCAgg.h"
#include "plugin/script/ScriptHandles.h"
#include "plugin/script/ScriptRights.h"
#include "plugin/script/ViewerHooks.h"
#include "plugin/viewer/HVAlertError.h"

namespace {

// Can give null, since a script may call these methods on another object; callers test the result
// before they use it.
PDDoc documentBehind(QSObject object) { return QSHFT::privateHandle<PDDoc>(object, "PDDoc"); }

// The comments of one page, or of all for a negative number. Comments that nobody has looked at yet come too.
std::vector<CPDAnnot*> annotsOf(PDDoc document, int32_t page, CPDSortBy sortBy, bool isReversed,
                                CPDFilterCategory category) {
  CPDAnnotFactory& factory = *gCPDAnnotFactory;
  if (page >= 0) {
    // A page that does not exist gives an empty list and no error, so getAnnots answers null for
    // it.
    if (!hasPage(document, page)) return {};
    // The comments are interned before the list is asked for, or those not yet looked at would be
    // missing from it.
    factory.internPage(document, page);
    return factory.getAnnotVectorForPage(document, page, sortBy, isReversed, category);
  }
  factory.internPDDoc(document);
  // The factory sorts over the whole document by itself; only the internal order is put together
  // from the pages below.
  if (sortBy != CPDSortBy::kSortByInternal) return factory.getAnnotVector(document, sortBy, isReversed, category);
  std::vector<CPDAnnot*> all;  // page by page, as they lie there
  for (int32_t each = 0; each < PDModel::countPages(document); ++each)
    std::ranges::copy(factory.getAnnotVectorForPage(document, each, sortBy, false, category), std::back_inserter(all));
  // Turned round once as a whole, which is why the pages are asked for unreversed. Pages with [a,
  // b] and [c] give a, b, c and then c, b, a; reversing page by page would give b, a, c.
  if (isReversed) std::ranges::reverse(all);
  return all;
}

// Gives the script the comments, or null when there are none.
void setAnnots(QSObject document, QSValue result, const std::vector<CPDAnnot*>& annots) {
  if (annots.empty()) return QSHFT::setValueNull(result);
  QSContext context = QSHFT::contextOfObject(document);
  std::vector<QSValue> values;
  values.reserve(annots.size());
  for (CPDAnnot* annot : annots)
    values.push_back(QSHFT::newObjectValue(CHQSAnnot::fromCPDAnnot(context, annot), kEngineOwns));
  QSHFT::setValueObject(result, QSHFT::newArray(context, kEngineOwns, values.data(), int32_t(values.size())));
}

// No comment means an empty ScriptObject, which reaches the script as null.
void setAnnot(QSObject document, QSValue result, CPDAnnot* annot) {
  const ScriptObject object = CHQSAnnot::fromCPDAnnot(QSHFT::contextOfObject(document), annot);
  object ? QSHFT::setValueObject(result, object) : QSHFT::setValueNull(result);
}

bool addAnnot(QSObject object, const char* name, QSArguments arguments, QSValue result) {
  if (!MarkedScript::allowsChange(object, name)) return false;
  const PDDoc document = documentBehind(object);
  if (!document || PDModel::requestPermission(document, kPermAnnotations, kPermCreate, nullptr) != kPermGranted)
    return QSHFT::raiseError(object, name, arguments, kQSNotAllowed, 0, nullptr);
  // A map from the start, so that the defaults can be filled in even when the script gives
  // nothing: addAnnot() makes a square on page 0. Arguments other than a single object are passed
  // over.
  CAgg params = CAgg::HSAtomMap();
  if (QSHFT::countArguments(arguments) == 1)
    if (QSValue given = QSHFT::getArgument(arguments, 0); QSHFT::valueType(given) == kQSObject)
      QSValToCAgg(params, given);
  if (!params.has(type_K)) params[type_K] = Square_K;
  if (!params.has(page_K)) params[page_K] = 0;
  // Comes after the defaults for type and page, so the check below judges the set that will be
  // used.
  spellNumbers(params);
  if (const std::string reason = whatIsWrongWith(params, document, nullptr); !reason.empty())
    return QSHFT::raiseError(object, name, arguments, kQSMissing, 0, reason.c_str());
  // An author that the script names is kept. Otherwise the user's name goes in only if the script
  // may use the identity, because it could read the name back from the new comment.
  if (!params.has(author_K))
    params[author_K] = mayUseIdentity() ? authorOfNewAnnots(HavrView::documentShowing(document)) : CEStr("");
  // These three are read now because newAnnot takes params away. The const view keeps the question
  // about the lock from adding that key.
  const CEStr kind = params[type_K].toEStr();
  const bool isLocked = std::as_const(params)[lock_K].toHSBool(), bringsPicture = params.has(APMoxObj_K);
  CPDAnnot* const annot = gCPDAnnotFactory->newAnnot(document, std::move(params), kStampModDate);
  if (!annot)  // a script that goes on would save the document without it
    return QSHFT::raiseError(object, name, arguments, kQSMissing, 0,
                             ("no comment of the type \"" + kind.utf8() + "\" could be made").c_str());
  // The lock is set on the finished comment, since setLockOf needs one to work on.
  if (isLocked) setLockOf(*annot, true);
  if (!bringsPicture) tellOfUnknownStamp(*annot);
  setAnnot(object, result, annot);
  return true;
}

bool getAnnot(QSObject object, const char* name, QSArguments arguments, QSValue result) {
  int32_t page = 0;
  HSText annotName = nullptr;
  const QSParameter parameters[] = {{"nPage", &page}, {"cName", &annotName}, {}};
  if (!ParseScriptArguments(object, name, arguments, parameters)) return false;
  const PDDoc document = documentBehind(object);
  if (!document) return QSHFT::raiseError(object, "doGetAnnot", arguments, kQSFailed, 0, nullptr);
  // A name that is not found is no error: the null annotation leads to a null result.
  const PDAnnot annot = CPDAnnotMgr::fromName(document, page, CEStr(annotName));
  setAnnot(object, result, annot ? gCPDAnnotFactory->fromPDAnnot(page, annot) : nullptr);
  return true;
}

bool getAnnots(QSObject object, const char* name, QSArguments arguments, QSValue result) {
  // The defaults for arguments left out: a negative page stands for all pages, and kFilterAll lets
  // every category through.
  int32_t page = -1, sortBy = 0, filterBy = int32_t(CPDFilterCategory::kFilterAll);
  bool isReversed = false;
  constexpr auto kOptional = QSParameter::kOptional;
  const QSParameter parameters[] = {{"nPage", &page, kOptional},
                                    {"nSortBy", &sortBy, kOptional},
                                    {"bReverse", &isReversed, kOptional},
                                    {"nFilterBy", &filterBy, kOptional},
                                    {}};
  if (!ParseScriptArguments(object, name, arguments, parameters)) return false;
  // The script may pass any integer, so both are checked before they are cast to their
  // enumerations.
  if (sortBy < 0 || sortBy > int32_t(CPDSortBy::kSortByPageAndName) || filterBy < 0 ||
      filterBy > int32_t(CPDFilterCategory::kFilterAll))
    return QSHFT::raiseError(object, name, arguments, kQSMissing, 0, "nSortBy or nFilterBy is out of range");
  const PDDoc document = documentBehind(object);
  if (!document) return QSHFT::raiseError(object, "doGetAnnots", arguments, kQSFailed, 0, nullptr);
  setAnnots(object, result, annotsOf(document, page, CPDSortBy(sortBy), isReversed, CPDFilterCategory(filterBy)));
  return true;
}

bool syncAnnotScan(QSObject object, const char* name, QSArguments arguments, QSValue result) {
  const PDDoc document = documentBehind(object);
  if (!document) return QSHFT::raiseError(object, name, arguments, kQSFailed, 0, nullptr);
  CAnnotScannerSyncScanPDDoc(document);
  QSHFT::setValueBoolean(result, true);
  return true;
}

bool getSelectedAnnots(QSObject object, const char*, QSValue value) {
  const PDDoc document = documentBehind(object);
  const HVDoc shown = document ? HavrView::documentShowing(document) : HVDoc();
  // Stays empty when the document is not shown or no hook is set, and the script then gets null.
  std::vector<CPDAnnot*> annots;
  if (shown && gHQSViewerHooks.selectedAnnots) annots = gHQSViewerHooks.selectedAnnots(shown);
  setAnnots(object, value, annots);
  return true;
}

bool getAnnotFilter(QSObject object, const char*, QSValue value) {
  const PDDoc document = documentBehind(object);
  if (!document) return false;
  // The settings come by reference, so they are read through a const view that cannot add the key.
  // The result goes into a CAgg of its own because CAggToQSVal may change the kind of what it is
  // given.
  CAgg filter = std::as_const(gCPDAnnotFilter->getSettings(document))[Filter_K];
  CAggToQSVal(value, filter);
  return true;
}

bool setAnnotFilter(QSObject object, const char* name, QSValue value) {
  const PDDoc document = documentBehind(object);
  if (!document) return QSHFT::raiseError(object, name, nullptr, kQSFailed, 0, nullptr);
  // A reference into the filter's own settings: the two assignments below change them directly.
  // They have to come before setSimpleFilter, which is told only the document.
  CAgg& settings = gCPDAnnotFilter->getSettings(document);
  settings[Filter_K] = QSValToCAgg(value);
  settings[hidden_K] = false;
  gCPDAnnotFilter->setSimpleFilter(document);
  // A document can be open for scripts without a view; then there is nothing to redraw.
  if (const HVDoc shown = HavrView::documentShowing(document))
    HavrView::invalidate(HavrView::pageViewOf(shown), nullptr);
  return true;
}

// The page as it is placed on a stamp; what the script leaves out stays as it is.
HSFixedMatrix matrixOf(QSObject object) {
  // An object {a: 0.5, d: 0.5} sets these two elements and leaves the other four at their
  // defaults. Properties that are not numbers are skipped.
  HSFixedMatrix matrix;
  const std::pair<const char*, HSFixed*> elements[] = {{"a", &matrix.a}, {"b", &matrix.b}, {"c", &matrix.c},
                                                       {"d", &matrix.d}, {"h", &matrix.h}, {"v", &matrix.v}};
  const ScriptBracket bracket(QSHFT::contextOfObject(object));
  for (const auto& [name, element] : elements)
    if (QSValue value = scriptProperty(object, name); QSHFT::valueType(value) == kQSNumber)
      *element = HavrSupport::doubleToFixed(QSHFT::valueToNumber(value));
  return matrix;
}

// Makes a stamp of a page, for stamps of that name in this document.
bool stampAPFromPage(QSObject object, const char* name, QSArguments arguments, QSValue result) {
  QSObject sourceObject = nullptr, matrixObject = nullptr;
  QSValue box = nullptr;
  HSText stampName = nullptr;
  int32_t number = 0;
  const char* language = nullptr;
  // The parameters point into these options, so a script can change the background and the
  // flattening; dropsRest cannot be set from outside.
  HFPDFormOptions options{.whiteBackground = true, .dropsRest = true};
  constexpr auto kOptional = QSParameter::kOptional;
  const QSParameter parameters[] = {{"doc", &sourceObject, kOptional},
                                    {"nPage", &number, kOptional},
                                    {"cName", &stampName},
                                    {"matrix", &matrixObject, kOptional},
                                    {"cLang", &language, kOptional},
                                    {"rect", &box, kOptional},
                                    {"bIncludeAnnots", &options.flattenAnnotations, kOptional},
                                    {"bWhiteBackground", &options.whiteBackground, kOptional},
                                    {}};
  if (!ParseScriptArguments(object, name, arguments, parameters)) return false;
  const PDDoc document = documentBehind(object);
  if (!document) return QSHFT::raiseError(object, name, arguments, kQSFailed, 0, nullptr);
  // The right is asked of the document that receives the stamp, not of the one that the page comes
  // from.
  if (PDModel::requestPermission(document, kPermAnnotations, kPermCreate, nullptr) != kPermGranted)
    return QSHFT::raiseError(object, name, arguments, kQSNotAllowed, 0, nullptr);
  // Without "doc" the page comes from the same document that gets the stamp.
  const PDDoc source = sourceObject ? documentBehind(sourceObject) : document;
  if (!source) return true;
  // The page number counts in the source, so it is checked there and not in the receiving
  // document.
  if (!hasPage(source, number)) return QSHFT::raiseError(object, name, arguments, kQSMissing, 0, kNoSuchPage);

  // Without a usable rect, options.box keeps its default.
  if (CAgg rect = box ? QSValToCAgg(box) : CAgg(); rect.getType() != CAgg::kVoid) options.box = rect.toFixedRect();
  const HSFixedMatrix matrix = matrixObject ? matrixOf(matrixObject) : HSFixedMatrix();
  std::string failure;
  // The form is built anew in each round, because it is made into an appearance for one rotation
  // and then stored. For 90 it is made with -90 and cached under 90. The cast is needed because
  // negating an int16_t gives an int.
  for (const int16_t rotation : {0, 90, 180, 270}) {
    guarded([&] {
      const MoxObj form = HFPDFormFromPageEx(PDModel::objectStore(document), CSmartPDPage(source, number), options);
      if (!form && HasPermmissionToBeSourceForMoxAppearance(source)) failure = HVErrorText(Core::errorCode());
      HFPDFormMakeStampAppearance(form, int16_t(-rotation), matrix);
      putCachedAP(document, CEStr(stampName), form, rotation, language);
    });
  }
  // Raised after the loop, so the script gets one error for the four rotations, with the text of
  // the last round that set it.
  if (!failure.empty()) return QSHFT::raiseError(object, name, arguments, kQSFailed, 0, failure.c_str());
  return true;
}

using namespace members;

// Each member tells by itself what it gives without a document.
constexpr MemberOf<AnyObject> kMembers[] = {
    method<&addAnnot, Access::ownDocument>("addAnnot"),
    method<&getAnnot, Access::ownDocument>("getAnnot"),
    method<&getAnnots, Access::ownDocument>("getAnnots"),
    method<&stampAPFromPage, Access::ownDocument>("stampAPFromPage"),
    method<&syncAnnotScan, Access::ownDocument>("syncAnnotScan"),
    readOnly<&getSelectedAnnots, Access::ownDocument>("selectedAnnots"),
    property<&getAnnotFilter, &setAnnotFilter, Access::ownDocument>("annotFilter"),
};

}  // namespace

// The table is constexpr at namespace scope and outlives every document object, so the members may
// refer to it for as long as they exist.
void HQSAnnotInit(QSObject document) { addMembers(document, kMembers); }

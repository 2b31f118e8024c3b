/*
 * Keeps the handles in documents_, by document and then by annotation, so that an annotation has
 * one at most. A handle comes about by wrapping an annotation that exists or by making a new one;
 * either way the implementation factory of its subtype builds the CPDAnnotImpl, adopt() stores it,
 * and observers are told. While creating_ is set, nested calls make no further ones, as the
 * annotation in the making has no entry yet. At the end drop() takes the entry out and leaves the
 * handle to delete itself once no function uses it.
 */
#include "plugin/model/CPDAnnotFactory.h"

#include <algorithm>
#include <functional>
#include <string>
#include <utility>
#include <vector>

#include "host/api/HavrSupport.h"
#include "host/api/Mox.h"
#include "host/api/PDModel.h"
#include "host/api/viewer/Appearances.h"
#include "host/api/viewer/BusyPointer.h"
#include "plugin/appearance/objects/CKeepPDDocFlags.h"
#include "plugin/appearance/objects/PIMox.h"
#include "plugin/core/CPDDoc.h"
#include "plugin/core/CSmartPDPage.h"
#include "plugin/core/HostExceptions.h"
#include "plugin/core/Temporarily.h"
#include "plugin/core/miTime.h"
#include "plugin/model/CPDAnnotMgr.h"
#include "plugin/model/WithinReach.h"
#include "plugin/model/scanner/CAnnotScannerMgr.h"
#include "resources/strings/undo.h"

CPDAnnotFactory* gCPDAnnotFactory = nullptr;

namespace {

PDAnnot parentOf(PDAnnot popup) {
  return PDModel::annotationFromObject(Mox::entryValue(PDModel::annotationObject(popup), Parent_K));
}

// "SPI_Square" is what an old version called a Square, with an appearance that others could not read.
void renameOldSubtype(PDAnnot annot) {
  constexpr std::string_view kPrefix = "SPI_";
  const std::string name = CAgg(PDModel::annotationSubtype(annot)).toEStr().utf8();
  if (!name.starts_with(kPrefix)) return;
  const MoxObj dictionary = PDModel::annotationObject(annot);
  // After a failure the annotation is looked up under whatever subtype it then has.
  guarded([&] {
    if (Mox::hasEntry(dictionary, AP_K)) {
      const CPDEntryChange change(annot, AP_K);
      Mox::removeEntry(dictionary, AP_K);
    }
    const CPDEntryChange change(annot, Subtype_K);
    const HSAtom subtype = CAgg(name.substr(kPrefix.size())).toHSAtom();
    Mox::putEntry(dictionary, Subtype_K, Mox::newName(Mox::documentOfObject(dictionary), false, subtype));
  });
}

// On a page that lies too far out as a whole, each place is read as another one, which nobody would see.
void requireWithinReach(PDDoc document, int32_t page) {
  if (page < 0 || page >= PDModel::countPages(document)) return;
  const HSFixedRect box = HFMoxGetCropBox(PDModel::pageObject(CSmartPDPage(document, page)));
  // A direction counts only when both edges have the same value and that value is out of reach. An
  // empty box within reach passes, and so does a box with two different edges.
  const bool isFarOut =
      (box.left == box.right && !IsWithinReach(box.left)) || (box.bottom == box.top && !IsWithinReach(box.top));
  if (isFarOut) raiseHostError(kErrorOutOfReach);
}

// Page first, then position in the page's list, so that pairs sort in that order; a comment on no
// page gives {-1, -1}.
std::pair<int32_t, int32_t> placeOf(const CPDAnnot& annot) {
  const int32_t page = annot.getPage();
  return {page, page < 0 ? -1 : PDModel::annotationIndex(CSmartPDPage(annot.getDoc(), page), annot.getAnnot())};
}

}  // namespace

CPDAnnotFactory::CPDAnnotFactory() {
  nameBadDefaults();
  listen(true);
}

CPDAnnotFactory::~CPDAnnotFactory() {
  // Stops listening before the documents are forgotten. The loop below takes the first entry
  // afresh each time and relies on forget() to remove it.
  listen(false);
  while (!documents_.empty()) forget(documents_.begin()->first);
}

// --- Subtypes ------------------------------------------------------------------------------------------

void CPDAnnotFactory::addImplFactory(HSAtom subtype, std::unique_ptr<CPDAnnotImplFactory> factory) {
  // An earlier factory for the same subtype is deleted.
  implFactories_[subtype] = std::move(factory);
}

std::unique_ptr<CPDAnnotImplFactory> CPDAnnotFactory::removeImplFactory(HSAtom subtype) {
  // The caller becomes the owner. From then on annotations of this subtype get no new handles.
  auto node = implFactories_.extract(subtype);
  return node ? std::move(node.mapped()) : nullptr;
}

std::vector<HSAtom> CPDAnnotFactory::getAnnotTypeVector() const {
  std::vector<HSAtom> subtypes;
  for (const auto& [subtype, factory] : implFactories_) subtypes.push_back(subtype);
  return subtypes;
}

CPDAnnotImplFactory* CPDAnnotFactory::implFactoryOf(HSAtom subtype) const {
  const auto found = implFactories_.find(subtype);
  return found != implFactories_.end() ? found->second.get() : nullptr;
}

// A subtype may be in several classes, so the table holds pairs: Highlight is in Markup and in
// Highlight, but not in Draw. A subtype that it lacks is in no class.
bool CPDAnnotFactory::annotInClass(HSAtom subtype, HSAtom typeClass) {
  static const struct {
    HSAtom subtype, typeClass;
  } kClasses[] = {
      {Line_K, Draw_K},
      {PolyLine_K, Draw_K},
      {Square_K, Draw_K},
      {Circle_K, Draw_K},
      {PolygonCloud_K, Draw_K},
      {Polygon_K, Draw_K},
      {Ink_K, Draw_K},
      {Caret_K, Markup_K},
      {FreeText_K, Markup_K},
      {Stamp_K, Stamp_K},
      {Highlight_K, Markup_K},
      {Highlight_K, Highlight_K},
      {Squiggly_K, Markup_K},
      {Squiggly_K, Highlight_K},
      {StrikeOut_K, Markup_K},
      {StrikeOut_K, Highlight_K},
      {Underline_K, Markup_K},
      {Underline_K, Highlight_K},
      {Redact_K, Markup_K},
      {Redact_K, Highlight_K},
      {Note_K, Comment_K},
      {Text_K, Comment_K},
      {Sound_K, FileAttachment_K},
      {FileAttachment_K, FileAttachment_K},
  };
  return std::ranges::any_of(kClasses,
                             [&](const auto& one) { return one.subtype == subtype && one.typeClass == typeClass; });
}

// --- Finding comments ----------------------------------------------------------------------------------

CPDAnnot* CPDAnnotFactory::find(PDAnnot annot) const {
  // Only looks up: it makes no handle and doesn't test whether the annotation is still valid,
  // which is left to the callers.
  const auto document = documents_.find(CPDDoc(annot));
  if (document == documents_.end()) return nullptr;
  const auto found = document->second.annots.find(annot);
  return found != document->second.annots.end() ? found->second.get() : nullptr;
}

// Tries the known handles, then the parent of a pop-up, and only then makes a handle. A failure on
// the way gives null instead of raising.
CPDAnnot* CPDAnnotFactory::fromPDAnnot(int32_t page, PDAnnot annot) {
  CPDAnnot* found = nullptr;
  guarded([&] {
    CPDAnnot* known = find(annot);
    if (!known && PDModel::annotationSubtype(annot) == Popup_K) {
      // A pop-up leads to the handle of its comment only if that is known already; none is made
      // for the parent.
      known = find(parentOf(annot));
      if (!known || !PDModel::isAnnotationValid(annot)) return;
    }
    // During creation the host may report the annotation before adopt() has stored it. A handle
    // made here would be a second one for it.
    if (!known && (page == kOnlyKnown || creating_)) return;
    if (!PDModel::isAnnotationValid(known ? known->getAnnot() : annot)) return;
    found = known;
    if (found) return;

    std::unique_ptr<CPDAnnotImpl> impl = wrap(annot);
    if (!impl) return;
    CPDAnnot* const made = adopt(std::move(impl));
    // The observers may delete the new comment. This keeps the handle valid for the test of
    // isDying(), after which null is returned for it.
    const CPDAnnot::Use use(*made);
    observers_.tell([made](CPDAnnotFactoryObserver& observer) { observer.didInternAnnot(made); });
    if (!made->isDying()) found = made;
  });
  return found;
}

std::unique_ptr<CPDAnnotImpl> CPDAnnotFactory::wrap(PDAnnot annot) {
  const CPDDoc document(annot);
  // A document that is closing gets no new handles, as they would outlast the clearing up.
  if (const auto known = documents_.find(document); known != documents_.end() && known->second.isClosing)
    return nullptr;
  const CKeepPDDocFlags keepFlags(document);
  // Set before the renaming, since that changes the dictionary and could lead back here.
  const Temporarily creating(creating_, true);
  renameOldSubtype(annot);
  // Read after the renaming, so that "SPI_Square" finds the factory for Square.
  const HSAtom subtype = PDModel::annotationSubtype(annot);
  CPDAnnotImplFactory* const factory = implFactoryOf(subtype);
  return factory ? factory->fromPDAnnot(subtype, annot) : nullptr;
}

CPDAnnot* CPDAnnotFactory::adopt(std::unique_ptr<CPDAnnotImpl> impl) {
  // The keys are taken from impl before it is moved into the handle. A document without an entry
  // gets one here.
  std::unique_ptr<CPDAnnot>& slot = documents_[impl->getDoc()].annots[impl->getAnnot()];
  slot.reset(new CPDAnnot(std::move(impl)));
  return slot.get();
}

// Puts another annotation behind the same handle. The map's node is moved and not copied, so the
// handle keeps its address, and with it its observers and the pointers that others hold.
void CPDAnnotFactory::rebind(CPDAnnot* annot, std::unique_ptr<CPDAnnotImpl> impl) {
  auto& annots = documents_[annot->getDoc()].annots;
  // Must come before impl_ is replaced, because the handle is filed under the old annotation.
  auto node = annots.extract(annot->getAnnot());
  node.key() = impl->getAnnot();
  annots.insert(std::move(node));
  annot->impl_ = std::move(impl);
}

void CPDAnnotFactory::drop(CPDAnnot* annot) {
  const CPDAnnot::Use use(*annot);
  annot->willDie();  // while others can still find it
  const auto document = documents_.find(annot->getDoc());
  if (document == documents_.end()) return;
  auto& annots = document->second.annots;
  const auto known = annots.find(annot->getAnnot());
  if (known == annots.end() || known->second.get() != annot) return;  // an observer was faster
  // The map gives the handle up to itself. It lives on until the last Use lets go, so a caller
  // such as CPDAnnot::destroy can still finish its work with it.
  annot->ended_ = std::move(known->second);
  annots.erase(known);
  // Otherwise changes still under way would keep a pointer to the deleted handle.
  std::erase_if(hostChanges_, [annot](const HostChange& change) { return change.handle == annot; });
}

void CPDAnnotFactory::internPDDoc(PDDoc document) {
  observers_.tell([&](CPDAnnotFactoryObserver& observer) { observer.willInternPDDoc(document); });
  const int32_t count = PDModel::countPages(document);
  for (int32_t page = 0; page < count; page++) internPage(document, page);
  observers_.tell([&](CPDAnnotFactoryObserver& observer) { observer.didInternPDDoc(document); });
}

void CPDAnnotFactory::internPage(PDDoc document, int32_t page) {
  const std::vector<PDAnnot> annots = annotsOfPage(document, page);
  willInternPage(document, page);
  // One that has a handle already is merely found, without a second announcement, so a page can be
  // gone through repeatedly.
  for (PDAnnot annot : annots) fromPDAnnot(page, annot);
  didInternPage(document, page);
}

void CPDAnnotFactory::willInternPage(PDDoc document, int32_t page) {
  observers_.tell([&](CPDAnnotFactoryObserver& observer) { observer.willInternPage(document, page); });
}

void CPDAnnotFactory::didInternPage(PDDoc document, int32_t page) {
  observers_.tell([&](CPDAnnotFactoryObserver& observer) { observer.didInternPage(document, page); });
}

// A copy of the page's list: whoever works through it may change the page.
std::vector<PDAnnot> CPDAnnotFactory::annotsOfPage(PDDoc document, int32_t page) {
  const CSmartPDPage onPage(document, page);
  std::vector<PDAnnot> annots(std::size_t(PDModel::countAnnotations(onPage)));
  for (std::size_t i = 0; i < annots.size(); i++) annots[i] = PDModel::annotationAt(onPage, int32_t(i));
  return annots;
}

std::vector<CPDAnnot*> CPDAnnotFactory::getAnnotVector(PDDoc document) const {
  std::vector<CPDAnnot*> annots;
  const auto known = documents_.find(document);
  if (known == documents_.end()) return annots;
  annots.reserve(known->second.annots.size());
  // In the order of the map, which isn't that of the pages. The pointers hold only until a comment
  // is deleted.
  for (const auto& [annot, handle] : known->second.annots) annots.push_back(handle.get());
  return annots;
}

std::vector<CPDAnnot*> CPDAnnotFactory::getAnnotVectorForPage(PDDoc document, int32_t page) {
  std::vector<CPDAnnot*> annots;
  if (page < 0 || page >= PDModel::countPages(document)) return annots;
  // In the order of the page. Annotations without a handle, pop-ups among them, are left out.
  for (PDAnnot annot : annotsOfPage(document, page))
    if (CPDAnnot* handle = find(annot)) annots.push_back(handle);
  return annots;
}

bool CPDAnnotFactory::hasAnnots(PDDoc document) {
  // Finishes the scan first. The loop then counts annotations of whatever subtype, with or without
  // a handle.
  CAnnotScannerSyncScanPDDoc(document);
  for (int32_t page = 0, count = PDModel::countPages(document); page < count; page++)
    if (PDModel::countAnnotations(CSmartPDPage(document, page)) > 0) return true;
  return false;
}

// --- Making and deleting comments ------------------------------------------------------------------------

std::unique_ptr<CPDAnnotImpl> CPDAnnotFactory::newAnnotImpl(PDDoc document, CAgg& params) {
  std::unique_ptr<CPDAnnotImpl> impl;
  const HSAtom subtype = params[type_K].toHSAtom();
  CPDAnnotImplFactory* const factory = implFactoryOf(subtype);
  // Null stands for a subtype without a factory, for a call during another creation and for a
  // failure, apart from the one raised below.
  if (!factory || creating_) return impl;
  const Temporarily creating(creating_, true);
  const bool isMade = guarded([&] { impl = factory->newAnnot(subtype, document, params); });
  if (!isMade && Core::errorCode() == kErrorOutOfReach) raiseHostError(kErrorOutOfReach);  // the person has to know why
  return impl;
}

CPDAnnot* CPDAnnotFactory::newAnnot(PDDoc document, CAgg params, uint32_t trace) {
  CAgg all = withDefaults(std::move(params));
  // Raises before anything is made. With as_const the page is read without adding an entry to the
  // record.
  requireWithinReach(document, std::as_const(all)[page_K].toHSInt32());
  if (trace & kStampModDate && !CPDAnnotImpl::given(all, modDate_K)) all[modDate_K] = miTimeGetTime();

  std::unique_ptr<CPDAnnotImpl> impl = newAnnotImpl(document, all);
  if (!impl) return nullptr;
  CPDAnnot* const annot = adopt(std::move(impl));
  const CPDAnnot::Use use(*annot);
  if (trace != kNoTrace) PDModel::makeRoomForDrawing(annot->getAnnot());
  // Recorded before the observers are told, so that changes they make follow the creation in the
  // history.
  if (trace & kUndoable) didPerformUndoable(CPDAnnotFactoryObserver::kCreated, annot);
  return announce(annot);
}

// For an annotation that still exists but lost its page. Its handle may have ended with the
// deletion; then a new one is wrapped around it.
CPDAnnot* CPDAnnotFactory::restoreAnnot(int32_t page, PDAnnot annotation) {
  if (!PDModel::isAnnotationValid(annotation)) return nullptr;
  CPDAnnot* annot = find(annotation);
  if (!annot) {
    std::unique_ptr<CPDAnnotImpl> impl = wrap(annotation);
    if (!impl) return nullptr;
    annot = adopt(std::move(impl));
  }
  {
    // While the page takes it in, no other handle or comment can be made.
    const Temporarily creating(creating_, true);
    annot->impl_->addToPage(page);
  }
  return announce(annot);
}

// The order matters: the comment counts as added before observers hear of it, and it is drawn
// after them, so that properties they set are in the drawing. If one of them deletes it, the
// handle lasts to the last line and the answer is null.
CPDAnnot* CPDAnnotFactory::announce(CPDAnnot* annot) {
  const CPDAnnot::Use use(*annot);
  annot->setWasAdded(true);
  observers_.tell([&](CPDAnnotFactoryObserver& observer) { observer.didAddAnnot(annot); });
  annot->generateAppearance(false);
  annot->notifyReplyee();
  return annot->isDying() ? nullptr : annot;
}

void CPDAnnotFactory::destroy(const std::vector<CPDAnnot*>& annots, bool undoable) {
  if (annots.empty()) return;
  std::optional<CPDUndoableBlock> block;
  // Several comments make one step with its own titles, in the document of the first; a single one
  // keeps its ordinary step.
  if (undoable && annots.size() > 1)
    block.emplace(annots.front()->getDoc(), IDS_UNDO_ANNOT_BLOCKDELETE, IDS_REDO_ANNOT_BLOCKDELETE);
  // The last of a page goes first, and Undo then appends one behind the other: no other has to move for either.
  std::vector<std::pair<std::pair<int32_t, int32_t>, PDAnnot>> byPlace;
  byPlace.reserve(annots.size());
  // Notes annotations rather than handles, because deleting one comment may end the handle of
  // another in the list.
  for (const CPDAnnot* annot : annots) byPlace.emplace_back(placeOf(*annot), annot->getAnnot());
  // Places {0,1}, {2,0} and {0,4} are deleted as {2,0}, {0,4}, {0,1}: taking out position 4 leaves
  // position 1 where it was. Comments on no page come last.
  std::ranges::sort(byPlace, std::greater());
  BusyPointer busy;
  for (const auto& [place, annotation] : byPlace) {
    busy.goesOn();
    if (CPDAnnot* annot = find(annotation)) annot->destroy(undoable);  // else an observer deleted it with another
  }
}

void CPDAnnotFactory::generateAllAppearances(PDDoc document, int32_t first, int32_t last) {
  // One negative bound is enough to mean the whole document.
  const bool all = first < 0 || last < 0;
  if (all) CAnnotScannerSyncScanPDDoc(document);
  const int32_t count = PDModel::countPages(document);
  // The last page is included and cut to the document: with 5 pages, 3 to 9 draws pages 3 and 4.
  for (int32_t page = all ? 0 : first; page < (all ? count : std::min(count, last + 1)); page++) {
    // Until the scan is finished the page's comments may have no handles, and find() below would
    // pass them over.
    if (!all && !CAnnotScannerFinishedPDDoc(document)) internPage(document, page);
    for (PDAnnot annotation : annotsOfPage(document, page))
      if (CPDAnnot* annot = find(annotation); annot && !PDModel::namesAppearance(annotation)) annot->getFace(N_K);
  }
}

void CPDAnnotFactory::drawPage(PDDoc document, int32_t page) {
  // Appearances made just to show a page aren't to count as a change of the document.
  const CKeepPDDocFlags unchanged(document);
  generateAllAppearances(document, page, page);
}

// --- What is known about documents -----------------------------------------------------------------------

int32_t CPDAnnotFactory::getAddedAnnotCount(PDDoc document) const {
  const auto known = documents_.find(document);
  return known != documents_.end() ? known->second.addedCount : 0;
}

void CPDAnnotFactory::countAdded(PDDoc document, int32_t difference) {
  // A document without an entry is passed over and gets none.
  if (const auto known = documents_.find(document); known != documents_.end()) known->second.addedCount += difference;
}

void CPDAnnotFactory::setDocNamePrefix(PDDoc document, const CEStr& prefix) {
  // Makes the entry when there is none, so a prefix can be set before any comment of the document
  // is known.
  documents_[document].namePrefix = prefix;
}

void CPDAnnotFactory::setUniqueName(int32_t page, PDAnnot annot) {
  const auto known = documents_.find(CPDDoc(annot));
  CPDAnnotMgr::setUniqueName(page, annot, known != documents_.end() ? known->second.namePrefix : CEStr());
}

// --- Start and end -----------------------------------------------------------------------------------------

void PDAnnotInit() { gCPDAnnotFactory = new CPDAnnotFactory; }

void PDAnnotTerm() {
  // The pointer is cleared only afterwards: handles that end during this reach omniObservers_
  // through it.
  delete gCPDAnnotFactory;
  gCPDAnnotFactory = nullptr;
}

CPDUndoableBlock::CPDUndoableBlock(PDDoc document, bool leavesNoRecord)
    : document_(document), leavesNoRecord_(leavesNoRecord) {
  gCPDAnnotFactory->beginUndoableBlock(document_);
}

// The block is already open when the titles are set, as the other constructor runs first.
CPDUndoableBlock::CPDUndoableBlock(PDDoc document, StrIDS undoTitle, StrIDS redoTitle) : CPDUndoableBlock(document) {
  undoTitle_.set(undoTitle);
  redoTitle_.set(redoTitle);
}

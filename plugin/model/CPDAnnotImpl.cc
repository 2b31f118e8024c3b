/*
 * Wraps a new or an existing annotation, puts it on pages and takes it off, and stores the
 * appearance that a model class has drawn. A new annotation starts on no page and with a dirty
 * appearance; addToPage gives it a free name and its page entry. Moving is a removal followed by
 * an addition, and the pop-up goes along. Changes of the appearance are announced by
 * CPDEntryChange, whose constructor and destructor enclose the write.
 */
#include "plugin/model/CPDAnnotImpl.h"

#include <algorithm>
#include <exception>

#include "host/api/CoreTool.h"
#include "host/api/Mox.h"
#include "host/api/PDModel.h"
#include "plugin/appearance/geometry/HFFixedRect.h"
#include "plugin/appearance/objects/CKeepPDDocFlags.h"
#include "plugin/appearance/objects/PIMox.h"
#include "plugin/appearance/objects/TurnedForm.h"
#include "plugin/core/CPDDoc.h"
#include "plugin/core/CSmartPDPage.h"
#include "plugin/core/HostExceptions.h"
#include "plugin/core/miTime.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/model/CPDAnnotMgr.h"
#include "plugin/model/NameOfContents.h"

namespace {

void removeFromItsPage(PDDoc document, PDAnnot annot) {
  const int32_t page = PDModel::annotationPageNumber(annot);
  if (page < 0) return;
  const CSmartPDPage onPage(document, page);
  PDModel::removeAnnotation(onPage, PDModel::annotationIndex(onPage, annot));
}

}  // namespace

CPDEntryChange::CPDEntryChange(PDAnnot annot, HSAtom key)
    : annot_(annot), key_(key), exceptions_(std::uncaught_exceptions()) {
  PDModel::notifyAnnotationWillChange(annot_, key_);
}

CPDEntryChange::~CPDEntryChange() {
  // Compares with the count at construction, not with zero: a change made while another exception
  // unwinds starts at 1 and, still at 1 in the end, counts as done. A higher count means that an
  // exception is leaving the scope of the change.
  const bool failed = std::uncaught_exceptions() > exceptions_;
  // A destructor must not let an exception out, least of all during unwinding, so the call is
  // guarded.
  guarded([&] { PDModel::notifyAnnotationDidChange(annot_, key_, failed ? kErrorGeneric : 0); });
}

// --- Making one ------------------------------------------------------------------------------------

CPDAnnotImpl::CPDAnnotImpl(PDDoc document, const HSFixedRect& rect, HSAtom subtype) {
  initAnnot(document, rect, subtype);
}

CPDAnnotImpl::CPDAnnotImpl(PDDoc document, std::span<const HSFixedPoint> points, HSAtom subtype) {
  initAnnot(document, calcBBox(points), subtype);
}

CPDAnnotImpl::CPDAnnotImpl(PDAnnot annot)
    : document_(CPDDoc(annot)), annot_(annot), driverType_(getAnnotDriverType(annot)) {
  const int32_t page = getPage();
  if (page < 0) return;
  // Files of others leave out both entries, or name another page. Nobody shall be asked to save for that.
  const CKeepPDDocFlags keepFlags(document_);
  const MoxObj namedPage = Mox::entryValue(getDictionary(), PageFromAnnot_K);
  if (!namedPage || PDModel::pageNumberFromObject(namedPage) != page)
    Mox::putEntry(getDictionary(), PageFromAnnot_K, PDModel::pageObject(CSmartPDPage(document_, page)));
  verifyName(page);
}

void CPDAnnotImpl::initAnnot(PDDoc document, const HSFixedRect& rect, HSAtom subtype) {
  const HSFixedRect upright = HSFixedRectUpright(rect);
  document_ = document;
  annot_ = PDModel::newAnnotation(CSmartPDPage(document, 0), subtype, &upright);
  Mox::putEntry(getDictionary(), F_K, Mox::newInteger(PDModel::objectStore(document), false, kAnnotPrint));
  const HSTimeRec now = miTimeGetTime();
  miTimeMoxDictSetDate(getDictionary(), CreationDate_K, &now, HSTimeForm::pdfDateWithZone);
  appearanceDirty_ = true;
}

MoxObj CPDAnnotImpl::getDictionary() const { return PDModel::annotationObject(annot_); }
HSAtom CPDAnnotImpl::getSubtype() const { return PDModel::annotationSubtype(annot_); }

// Whatever throws or has the wrong type leaves kNoAtom, so an odd /ExData does not keep the model
// from being made.
HSAtom CPDAnnotImpl::getAnnotDriverType(PDAnnot annot) {
  HSAtom driver = kNoAtom;
  guarded([&] {
    const MoxObj data = Mox::entryValue(PDModel::annotationObject(annot), ExData_K);
    if (Mox::objectType(data) != kMoxDictionary) return;
    const MoxObj subtype = Mox::entryValue(data, Subtype_K);
    if (Mox::objectType(subtype) == kMoxName) driver = Mox::nameValue(subtype);
  });
  return driver;
}

// --- Pages -----------------------------------------------------------------------------------------

int32_t CPDAnnotImpl::getPage() const { return PDModel::annotationPageNumber(annot_); }

int16_t CPDAnnotImpl::getPageRotation() const {
  const int32_t page = getPage();
  return page < 0 ? int16_t(0) : int16_t(PDModel::pageRotation(CSmartPDPage(document_, page)));
}

void CPDAnnotImpl::verifyName(int32_t page) {
  if (CPDAnnotMgr::getName(annot_).isEmpty()) NameAfterContents(page, annot_);
}

// On its present page just a missing name is supplied. A page that does not exist is refused
// before anything is removed: with 3 pages, 3 changes nothing, -1 takes the annotation off, and 2
// moves it there.
bool CPDAnnotImpl::addToPage(int32_t page) {
  if (page >= 0 && page == getPage()) {
    verifyName(page);
    return false;
  }
  if (page >= PDModel::countPages(document_)) return false;  // it would be on none, and lost
  removeFromPage();
  if (page < 0) return false;

  const CSmartPDPage newPage(document_, page);
  const CEStr name = CPDAnnotMgr::getName(annot_);
  // Looked up while the annotation is on no page, so that its own name is not taken for a
  // namesake's.
  if (name.isEmpty() || CPDAnnotMgr::nameExists(document_, page, name)) gCPDAnnotFactory->setUniqueName(page, annot_);
  Mox::putEntry(getDictionary(), PageFromAnnot_K, PDModel::pageObject(newPage));
  PDModel::addAnnotation(newPage, PDModel::kAtEnd, annot_);
  // The pop-up came off together with the comment or has just been made; one that lies on a page
  // already is not added twice.
  if (const PDAnnot popup = getPopup(true); popup && PDModel::annotationPageNumber(popup) < 0)
    PDModel::addAnnotation(newPage, PDModel::kAtEnd, popup);
  notifyReplyee();
  return true;
}

void CPDAnnotImpl::removeFromPage() {
  // A count instead of a flag: nested removals keep ignoreRemove true until the outermost ends.
  // The destructor lowers it after an exception, too.
  struct Removal {
    explicit Removal(uint8_t& depth) : depth(depth) { depth++; }
    ~Removal() { depth--; }
    uint8_t& depth;
  } const removal(removalDepth_);
  // With `false`, as leaving a page is no reason to make a pop-up.
  const PDAnnot popup = getPopup(false);
  removeFromItsPage(document_, annot_);
  if (popup) removeFromItsPage(document_, popup);
  if (Mox::hasEntry(getDictionary(), PageFromAnnot_K)) Mox::removeEntry(getDictionary(), PageFromAnnot_K);
}

std::vector<PDAnnot> CPDAnnotImpl::getReplies() const {
  std::vector<PDAnnot> replies;
  const int32_t page = getPage();
  if (page < 0) return replies;
  const CSmartPDPage onPage(document_, page);
  const int32_t count = CoreTool::replyCount(onPage, annot_);
  for (int32_t i = 0; i < count; i++) replies.push_back(CoreTool::replyAtIndex(onPage, annot_, i));
  return replies;
}

void CPDAnnotImpl::notifyReplyee() {
  if (const PDAnnot replyee = getReplyee()) gCPDAnnotFactory->repliesDidChange(replyee);
}

// --- Appearance --------------------------------------------------------------------------------------

MoxObj CPDAnnotImpl::storeAppearance(MoxObj form) {
  if (!form) return {};
  const CPDEntryChange change(annot_, AP_K);
  const MoxObj faces = PIMoxDictEnsure(getDictionary(), AP_K);
  Mox::putEntry(faces, N_K, form);
  // The rollover and pressed looks would still show the old drawing.
  for (HSAtom other : {HSAtom(R_K), HSAtom(D_K)})
    if (Mox::hasEntry(faces, other)) Mox::removeEntry(faces, other);
  // Cleared last: if a write throws, the appearance stays dirty and can be drawn another time.
  appearanceDirty_ = false;
  return faces;
}

void CPDAnnotImpl::turnWithLook(int32_t degrees) {
  // Goes past setRotate, which would mark the appearance dirty. 270 and 90 make 360, hence 0, and
  // for that setInt removes the entry.
  setInt(Rotate_K, (getRotate() + degrees) % 360);
  const MoxObj faces = Mox::entryValue(getDictionary(), AP_K);
  if (Mox::objectType(faces) != kMoxDictionary) return;
  const CPDEntryChange change(annot_, AP_K);
  // A look that is no stream, such as a dictionary of states, stays as it is.
  for (HSAtom key : {HSAtom(N_K), HSAtom(R_K), HSAtom(D_K)})
    if (const MoxObj form = Mox::entryValue(faces, key); Mox::objectType(form) == kMoxStream)
      Mox::putEntry(faces, key, TurnedForm(form, degrees));
}

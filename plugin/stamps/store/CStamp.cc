/*
 * Turns a page of a stamp file into an appearance form for a document, and paints that form for
 * menus. getAP asks the cache of the owning document first; on a miss formFromPage opens the file
 * through the store, lets the form fields calculate and imports the page. Previews take the same
 * path, but with the scratch document as owner and with the store's calculateCache in between.
 * Errors stop at guarded and leave a null form, so drawing then shows nothing.
 */
#include "plugin/stamps/store/CStamp.h"

#include <tuple>

#include "host/api/Forms.h"
#include "host/api/QSHFT.h"
#include "host/api/viewer/HostIcons.h"
#include "plugin/appearance/layout/HFPDFormFromPage.h"
#include "plugin/appearance/objects/CachedAP.h"
#include "plugin/core/CSmartPDPage.h"
#include "plugin/core/GetScratchPDDoc.h"
#include "plugin/core/text/CutAfter.h"
#include "plugin/core/values/HSCab.h"
#include "plugin/stamps/store/CStamps.h"

CStamp::CStamp(CStampsImpl& store, StampEntry entry, CHSText category) : store_(store) {
  setInfo(std::move(entry), std::move(category));
}

// The name is kept beside the entry and the store's map is keyed by it, so the store takes a stamp
// out of its maps before it passes an entry with another name.
void CStamp::setInfo(StampEntry entry, CHSText category) {
  entry_ = std::move(entry);
  name_ = entry_.name();
  category_ = std::move(category);
}

HSAtom CStamp::getNameAtom() const { return Core::atomFromText(name_.utf8().c_str()); }

bool CStamp::IsUserCreatedStamp() const { return store_.isUserFile(entry_.file); }

// Both sides must be longer than zero: a box from 10 to 10 has no width and counts as no picture.
bool CStamp::hasPicture() const { return entry_.box.left < entry_.box.right && entry_.box.bottom < entry_.box.top; }

// --- Its picture -------------------------------------------------------------------------------------------

MoxObj CStamp::getAP(MoxDoc objects, int16_t rotation, PDDoc target, bool forReal) const {
  const PDDoc owner = PDModel::documentFromObjectStore(objects);
  MoxObj form = getCachedAP(owner, name_, rotation);
  if (form || !hasPicture()) return form;
  guarded([&] {
    // The outer variable is set only after the turning has succeeded, so a form that failed
    // halfway is neither cached nor answered, and the next call tries again. A rotation of 90 is
    // passed on as -90.
    const MoxObj made = formFromPage(objects, target, forReal);
    if (made) HFPDFormMakeStampAppearance(made, int16_t(-rotation));
    form = made;
  });
  if (form) putCachedAP(owner, name_, form, rotation);
  return form;
}

// The page is found by its key: another viewer may have changed the file since the store read it.
MoxObj CStamp::formFromPage(MoxDoc objects, PDDoc target, bool forReal) const {
  const StampFile& file = store_.openForReading(entry_.file);
  const int32_t number = file.pageOf(entry_.key);
  if (number < 0) return {};
  // Guarded on its own, so that a failing calculation still lets the page be imported with the
  // values it has.
  guarded([&] { calculate(file.document(), target, forReal); });
  const CSmartPDPage page(file.document(), number);
  HSFixedRect box;
  PDModel::pageCropBox(page, &box);
  return HFPDFormFromPageEx(objects, page, {.box = box, .flattenAnnotations = true, .dropsRest = true});
}

void CStamp::calculate(PDDoc file, PDDoc target, bool forReal) const {
  const HSCabinetOwner event(HSExtra::newCabinet());
  HSExtra::putText(event.get(), "stampName", CHSText(name_.utf8()).release());
  HSExtra::putBoolean(event.get(), "forReal", forReal);
  HSExtra::putAtom(event.get(), "asType", Core::atomFromText("App"));
  HSExtra::putAtom(event.get(), "asName", Core::atomFromText("Calculate"));
  // Without a target the event has no source entry at all, so scripts must be ready to find none.
  if (target) HSExtra::putPointer(event.get(), "qsoSource", "QSObject", QSHFT::documentObject(target), nullptr);
  Forms::calculateFields(file, event.get());
}

MoxObj CStamp::getPreview(PDDoc target) const {
  // The picture that the document already has under this name wins over a fresh one.
  const MoxObj ofDocument = getCachedAP(target, name_);
  return ofDocument ? ofDocument : getOwnPreview(target);
}

MoxObj CStamp::getOwnPreview(PDDoc target) const {
  return store_.calculateCache().form(
      name_, [&] { return getAP(PDModel::objectStore(GetScratchPDDoc(true)), 0, target, false); });
}

HVDimensions CStamp::getScaledAndConstrainedDimensions(int32_t maxWidth, int32_t maxHeight) const {
  // A copy is scaled, side by side; the entry keeps its unscaled box.
  HSFixedRect box = entry_.box;
  for (HSFixed* side : {&box.left, &box.top, &box.right, &box.bottom})
    *side = HavrViewUserInterface::scaledToText(*side);
  return GetScaledAndConstrainedDimensions(box, maxWidth, maxHeight);
}

void CStamp::draw(PDDoc target, HVCanvas canvas, const HVRect& rect) const {
  // Also catches samples too small for their margin: 4 pixels wide less 2 on each side leaves
  // nothing, and only the white paper remains.
  if (rect.left >= rect.right || rect.top >= rect.bottom) return;
  guarded([&] {
    if (const MoxObj form = getPreview(target)) store_.calculateCache().draw(name_, form, canvas, rect);
  });
}

void CStamp::drawSample(PDDoc target, HVCanvas canvas, const HVRect& rect) const {
  constexpr PDColorValue kPaper{kColorGray, {kFixedOne}};
  HavrViewUserInterface::setCanvasColors(canvas, &kPaper);
  HavrViewUserInterface::clearCanvasRect(canvas, &rect);
  draw(target, canvas, {rect.left + kMargin, rect.top + kMargin, rect.right - kMargin, rect.bottom - kMargin});
}

// --- Lists of stamps ---------------------------------------------------------------------------------------

bool CStampPageLess::operator()(const CStamp* a, const CStamp* b) const {
  const auto rank = [](const CStamp* stamp) {
    // The name decides between stamps that share a page, so the order does not depend on which was
    // read first.
    return std::tuple(stamp->getEntry().file.diPath(), stamp->getEntry().page, stamp->getName().utf8());
  };
  return rank(a) < rank(b);
}

CHSText shortenedName(const CHSText& name) { return cutAfter(name, 60); }

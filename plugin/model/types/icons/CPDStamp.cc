#include "plugin/model/types/icons/CPDStamp.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <utility>

#include "host/api/HavrSupport.h"
#include "host/api/Mox.h"
#include "host/api/PDModel.h"
#include "plugin/appearance/geometry/HFFixedMatrix.h"
#include "plugin/appearance/geometry/HFFixedRect.h"
#include "plugin/appearance/objects/CachedAP.h"
#include "plugin/appearance/objects/PIMox.h"
#include "plugin/appearance/objects/TurnedForm.h"
#include "plugin/core/HostExceptions.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/model/types/marks/DistanceToQuad.h"

namespace {

bool isStream(MoxObj object) { return Mox::objectType(object) == kMoxStream; }

CFPRect boxOf(MoxObj form) { return CFPRect::fromFixed(PIMoxGetRect(Mox::streamDictionary(form), BBox_K)); }

CFPRect turnedBoxOf(MoxObj form) {
  const HSFixedMatrix matrix = PIMoxGetMatrix(Mox::streamDictionary(form), Matrix_K);
  const HSFixedRect box = boxOf(form).toFixedRect();
  HSFixedRect turned;
  HavrSupport::transformRect(&turned, &matrix, &box);
  return CFPRect::fromFixed(turned);
}

CFPRect aroundCentre(const CFPPoint& centre, double width, double height) {
  return CFPRect{centre.v, centre.h, centre.h, centre.v}.outset(width / 2, height / 2);
}

// The box, as large as the rectangle allows, and in its middle. A side of no length leaves the choice to the box.
CFPRect fitted(const CFPRect& rect, const CFPRect& box) {
  if (box.width() == 0 || box.height() == 0) return rect;
  const double width = rect.width() > 0 ? rect.width() : box.width();
  const double height = rect.height() > 0 ? rect.height() : box.height();
  const double scale = std::min(width / box.width(), height / box.height());
  return aroundCentre(rect.center(), scale * box.width(), scale * box.height());
}

CAgg* givenForm(CAgg& params) {
  CAgg* const form = CPDAnnotImpl::given(params, APMoxObj_K);
  return form && (form->getType() == CAgg::kMoxObj || form->getType() == CAgg::kCMoxObjShadow) ? form : nullptr;
}

}  // namespace

// --- The form --------------------------------------------------------------------------------------------

MoxObj CPDStamp::getAndCacheStampByName(int16_t rotation) const {
  const CEStr name = CAgg(getStampName()).toEStr();
  const MoxObj cached = getCachedAP(getDoc(), name, rotation);
  return cached || !gGetStampAP ? cached : gGetStampAP(getDoc(), name, rotation);
}

MoxObj CPDStamp::getForm() const {
  if (installsNewForm_) return newForm_;
  MoxObj form;
  guarded([&] { form = Mox::entryValue(Mox::entryValue(getDictionary(), AP_K), N_K); });
  return isStream(form) ? CLayout::maybeUnwrapFromOpacity(form) : MoxObj();
}

void CPDStamp::install(MoxObj form) {
  newForm_ = form;
  installsNewForm_ = fitsRect_ = true;
  setAppearanceDirty();
}

void CPDStamp::getParams(CPDParamsRequest& request) {
  CPDDrawnAnnot::getParams(request);
  request.fill(APMoxObj_K, [this] { return isStream(newForm_) ? newForm_ : getForm(); });
  request.fill(AP_K, [this] { return getStampName(); });
}

// The form comes first: the rectangle follows it. A form without a name does not change what the page shows.
void CPDStamp::setParams(CAgg& params) {
  CAgg* const name = given(params, AP_K);
  const bool isRenamed = name && setName(Name_K, name->toHSAtom(), Draft_K);
  if (CAgg* const value = givenForm(params)) {
    const MoxObj form = value->toMoxObj(PDModel::objectStore(getDoc()));  // a copy when it comes from elsewhere
    if (!name) {
      newForm_ = form;
    } else if (form != getForm()) {
      // The form is turned already, as far as "rotate" says.
      if (CAgg* rotation = given(params, rotate_K)) CPDDrawnAnnot::setRotate(int16_t(rotation->toHSInt32()));
      install(form);
    }
  } else if (isRenamed) {
    if (CAgg* rotation = given(params, rotate_K)) CPDDrawnAnnot::setRotate(int16_t(rotation->toHSInt32()));
    install(getAndCacheStampByName(getRotate()));
  }
  CPDDrawnAnnot::setParams(params);
}

MoxObj CPDStamp::createAppearance() {
  MoxObj form = getForm();
  // One that has lost its name and date must not get those of whoever reads it.
  const bool isDynamic = Core::atomText(getStampName())[0] == '#';
  if (!isStream(form) && !isDynamic) {
    form = getAndCacheStampByName(getRotate());
    fitsRect_ = true;
  }
  newForm_ = {};
  installsNewForm_ = false;
  if (!isStream(form)) return createPlaceholder();
  const CFPRect rect = getRect();
  // The stamp gets the shape of its picture only when somebody has given it another one: a program may have stretched
  // the stamp on purpose.
  if (std::exchange(fitsRect_, false) || rect.width() == 0 || rect.height() == 0)
    CPDAnnotImpl::setRect(fitted(rect, turnedBoxOf(form)));
  return inOpacity(form);
}

// A crossed box, for names that nobody knows.
MoxObj CPDStamp::createPlaceholder() {
  constexpr double kMargin = 32;
  CFPRect rect = getRect();
  if (rect.width() == 0 || rect.height() == 0) rect.outset(kMargin, kMargin);
  CLayout layout;
  const CFPRect box = CFPRect(rect).inset(0.5, 0.5);  // half a line
  layout.rect(box.toFixedRect());
  layout.stroke();
  layout.moveto(box.left, box.top);
  layout.lineto(box.right, box.bottom);
  layout.stroke();
  layout.moveto(box.right, box.top);
  layout.lineto(box.left, box.bottom);
  layout.stroke();
  layout.setBBox(rect.toFixedRect());  // from now on this is the form that the rectangle follows
  CPDAnnotImpl::setRect(rect);
  return layout.createStream(PDModel::objectStore(getDoc()));
}

// --- Place and shape ---------------------------------------------------------------------------------------

// The shape of the form, or the rectangle when another program has stretched the form.
CFPRect CPDStamp::getShape(MoxObj form) {
  constexpr double kSameShape = 0.01;
  const CFPRect own = turnedBoxOf(form), rect = getRect();
  const double area = rect.width() * own.height(), other = rect.height() * own.width();
  const bool isStretched = !fitsRect_ && area > 0 && other > 0 && std::abs(area - other) > kSameShape * area;
  return isStretched ? rect : own;
}

bool CPDStamp::setRect(CFPRect inner, const CFPRect*) {
  const MoxObj form = getForm();
  const bool isShown = isStream(form);
  if (!isShown && !isStream(newForm_)) return false;
  const CFPRect rect = fitted(inner.normalize(), isShown ? getShape(form) : turnedBoxOf(newForm_));
  const bool hadMargins = CPDDrawnAnnot::setRect(RD_K, nullptr);
  return CPDDrawnAnnot::setRect(Rect_K, &rect) || hadMargins;
}

// A stamp that shows the document's form of its name gets the one for the new rotation. Any other has a picture of its
// own, with a name and a date perhaps, and keeps it.
void CPDStamp::setRotate(int16_t degrees) {
  const int turn = degrees - getRotate();
  if (const MoxObj form = getForm(); turn != 0 && isStream(form)) {
    const CEStr name = CAgg(getStampName()).toEStr();
    const bool isShared = form == getCachedAP(getDoc(), name, getRotate());
    MoxObj next = isShared ? getCachedAP(getDoc(), name, degrees) : MoxObj();
    if (!next) next = TurnedForm(form, turn);
    if (isShared && degrees % 90 == 0) putCachedAP(getDoc(), name, next, degrees);
    install(next);
  }
  CPDDrawnAnnot::setRotate(degrees);
}

void CPDStamp::turnWithLook(int32_t degrees) {
  const bool fitsRect = fitsRect_;
  setRotate(int16_t((getRotate() + degrees) % 360));
  fitsRect_ = fitsRect;
}

CPDRectRotatePair CPDStamp::getRectRotatePair() {
  CPDRectRotatePair pair = CPDDrawnAnnot::getRectRotatePair();
  const MoxObj form = pair.rotation % 90 == 0 ? MoxObj() : getForm();
  if (!form) return pair;
  // The rectangle is the box round a slanting stamp; the form tells its proportions.
  const double angle = pair.rotation * std::numbers::pi / 180;
  const CFPRect box = boxOf(form), rect = getRect();
  const double span = box.width() * std::abs(std::cos(angle)) + box.height() * std::abs(std::sin(angle));
  const double scale = span > 0 ? rect.width() / span : 1;
  pair.rect = aroundCentre(rect.center(), scale * box.width(), scale * box.height()).toFixedRect();
  return pair;
}

HSFixedQuad CPDStamp::getQuad() {
  const CPDRectRotatePair pair = getRectRotatePair();
  const HSFixedPoint centre = HFFixedRectGetMidPoint(pair.rect);
  HSFixedMatrix matrix;
  HFFixedMatrixTranslate(matrix, -centre.h, -centre.v);
  HFFixedMatrixRotate(matrix, pair.rotation);
  HFFixedMatrixTranslate(matrix, centre.h, centre.v);
  return HFFixedMatrixTransformQuad(matrix, HFFixedRectToFixedQuad(pair.rect));
}

HSFixed CPDStamp::hitTest(HSFixedPoint point) { return DistanceToQuad(getQuad(), point); }

void CPDStamp::doInMovementLayout(CLayout& layout, double dx, double dy, double) {
  HSFixedMatrix matrix;
  HFFixedMatrixTranslate(matrix, HavrSupport::doubleToFixed(dx), HavrSupport::doubleToFixed(dy));
  const HSFixedQuad moved = HFFixedMatrixTransformQuad(matrix, getQuad());
  doInRotateLayout(layout, 0, &moved);
}

bool isStampKnown(PDDoc document, const CEStr& name) {
  return !gIsStampStored || gIsStampStored(name) || getCachedAP(document, name);
}

void PDStampInit() {
  gCPDAnnotFactory->addImplFactory(Stamp_K, std::make_unique<CPDAnnotImplFactoryOf<CPDStamp>>());
  gCPDAnnotFactory->addBadDefault(APMoxObj_K);  // a form is one document's own
  gCPDAnnotFactory->addBadGenericDefault(AP_K);
}

void PDStampTerm() { gCPDAnnotFactory->removeImplFactory(Stamp_K); }

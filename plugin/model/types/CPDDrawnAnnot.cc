/*
 * Draws an annotation anew when that is due: generateAppearance() has the model build a form in
 * createAppearance(), stores it and then gives back the form it replaces. On the way, createForm()
 * turns the model's layout into that form and fits the annotation's rectangle to the drawn box.
 * The setter of the fill colour draws nothing itself; it marks the appearance dirty, and a later
 * generateAppearance() does the work.
 */
#include "plugin/model/types/CPDDrawnAnnot.h"

#include <utility>

#include "host/api/MoxMemory.h"
#include "host/api/PDModel.h"
#include "host/api/viewer/LongDrawings.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/model/GivenLook.h"

namespace {

// The file has margins round the inner rectangle on all sides, or none: a drawing that reaches beyond it on two sides
// gets a little room on the others. Else the inner rectangle would be forgotten.
void makeRoomRound(const CFPRect& inner, CLayout& layout) {
  constexpr double kLeastMargin = 0.01;
  const CFPRect drawn = CFPRect::fromFixed(layout.getAdjustedBBox());
  if (inner.contains(drawn)) return;
  // With an inner width from 10 to 20 and a drawing from 10 to 25, the box becomes 9.99 to 25: the
  // side that was reached keeps its place, the other gets the margin.
  layout.setBBox(drawn.unionWith(CFPRect(inner).outset(kLeastMargin, kLeastMargin)).toFixedRect());
}

}  // namespace

MoxObj CPDDrawnAnnot::generateAppearance(bool force) {
  // Force skips only the question whether the appearance is dirty. An annotation on no page, or
  // without room for a drawing, gets the null object all the same.
  if (getPage() < 0 || (!force && !isAppearanceDirty()) || !PDModel::hasRoomForDrawing(getAnnot())) return {};
  const MoxObj form = createAppearance();
  const MoxObj faces = storeAppearance(form);
  // The old form goes only after its successor is stored. A null form leaves drawn_ alone, and a
  // form that comes back a second time must not be discarded, as it is in use.
  if (form && form != drawn_ && drawsItsForm()) {
    const MoxObj old = std::exchange(drawn_, form);
    GivenLook::wasDrawn(form, old);
    if (old) Mox::discardForm(old);
  }
  return faces;
}

MoxObj CPDDrawnAnnot::createForm(CLayout& layout, const CFPRect* inner) {
  const HSFixedRect& drawn = layout.getBBox();
  // Left beyond right marks a box that nothing was added to. This is settled first, since
  // setBBox() below gives the layout a proper box.
  const bool isEmpty = drawn.left > drawn.right;
  if (isEmpty)
    layout.setBBox(getFixedRect());
  else if (inner)
    makeRoomRound(*inner, layout);
  const MoxObj form = layout.createStream(PDModel::objectStore(getDoc()));
  if (!form || isEmpty) return form;
  const CFPRect bounds = CFPRect::fromFixed(layout.getAdjustedBBox());
  // This is not the model's own setRect, which would move what has just been drawn.
  CPDAnnotImpl::setRect(inner ? *inner : bounds, &bounds);
  return form;
}

MoxObj CPDDrawnAnnot::inOpacity(MoxObj form, HSAtom blendMode) const {
  return form ? CLayout::maybeWrapForOpacity(form, getOpacity(), blendMode) : form;
}

HSAtom CPDDrawnAnnot::getBlendMode() const {
  static constinit const CLazyAtom BM_K("BM");
  HSAtom mode = Normal_K;
  guarded([&] {
    const MoxObj form = Mox::entryValue(Mox::entryValue(getDictionary(), AP_K), N_K);
    if (Mox::objectType(form) != kMoxStream) return;
    const MoxObj resources = Mox::entryValue(Mox::streamDictionary(form), Resources_K);
    // One graphics state with Multiply among the resources is enough, whether or not the content
    // uses it. The result travels through the untyped pointer, because the function captures
    // nothing.
    const auto look = [](MoxObj, MoxObj state, void* found) {
      const MoxObj value = Mox::entryValue(state, BM_K);
      const bool isMultiplied = Mox::objectType(value) == kMoxName && Mox::nameValue(value) == Multiply_K;
      if (isMultiplied) *static_cast<HSAtom*>(found) = Multiply_K;
      return !isMultiplied;
    };
    if (const MoxObj states = Mox::entryValue(resources, ExtGState_K); Mox::objectType(states) == kMoxDictionary)
      Mox::enumerateEntries(states, look, &mode);
  });
  return mode;
}

CAgg CPDDrawnAnnot::getShownParams(std::initializer_list<HSAtom> keys) {
  if (const CPDAnnot* handle = knownComment(getAnnot())) return handle->getParams(keys);
  CPDParamsRequest request(keys);
  getParams(request);
  return std::move(request).takeParams();
}

void CPDFilledAnnot::getParams(CPDParamsRequest& request) {
  CPDDrawnAnnot::getParams(request);
  request.fill(fillColor_K, [this] { return getFillColor(); });
}

void CPDFilledAnnot::setParams(CAgg& params) {
  CPDDrawnAnnot::setParams(params);
  if (CAgg* color = given(params, fillColor_K)) setFillColor(color->toPDColorValueRec());
}

void CPDFilledAnnot::setFillColor(const PDColorValue& color) {
  // Setting the colour that is there already should cost no new drawing, so the result of
  // setColor() decides.
  if (setColor(IC_K, color)) setAppearanceDirty();
}

AppearanceParams CPDFilledAnnot::getAppearanceParams() {
  const AppearanceParams params{.borderEffect = getBorderEffect(),
                                .border = getBorder(),
                                .fill = getFillColor(),
                                .stroke = getStrokeColor(),
                                .endings = {}};
  return params.withSomeBorder();
}

/*
 * Connects host pickers to the colour and opacity of comments. Two of the widgets read the
 * subject's params on a reset and write a pick back through setParams. The pop-up widget goes
 * round the subject: it finds its comment through the active text field, anew on each reset and
 * each pick because that field can change in between, and so it checks permission and opens the
 * repeatable change itself.
 */
#include "plugin/ui/propbar/ColorWidgets.h"

#include <algorithm>

#include "host/api/views/HVTextEditView.h"
#include "plugin/core/values/HFPDColorValue.h"
#include "plugin/model/CHVUndoMgr.h"
#include "plugin/model/CPDAnnotFactory.h"

// --- CColorWidget --------------------------------------------------------------------------------

CColorWidget::CColorWidget(HSAtom type, const CLazyAtom* key, HVColorPickerType viewType, bool disableAtZeroWidth)
    : CPropWidget(type), key_(*key), viewType_(viewType), disableAtZeroWidth_(disableAtZeroWidth) {}

void CColorWidget::init(HVView parent) {
  const bool isFill = key_ == fillColor_K;
  view_.SetHVBaseView(HVColorSelectView::create(parent, viewType_, isFill ? viewId("cwfc") : viewId("cwsc")));
  view_.ShowTransparentButton(isFill);
  view_.SetExecuteProc(&onSelectedCB, this);
}

void CColorWidget::resetAux(bool enable) {
  CAgg params = getParams({key_});
  // A null colour tells the view that the params hold no single value, as when the selected
  // comments differ.
  view_.SetColor(params.has(key_) ? &params[key_].toPDColorValueRec() : nullptr);
  view_.Enable(enable && !(disableAtZeroWidth_ && hasZeroWidth()));
}

void CColorWidget::onSelectedCB(const PDColorValue* color, void* widget) {
  const auto& self = *static_cast<CColorWidget*>(widget);
  if (color) self.setParams(CAgg::HSAtomMap{{self.key_, *color}});
}

// --- COpacityWidget ------------------------------------------------------------------------------

void COpacityWidget::init(HVView parent) {
  view_.SetHVBaseView(HVTransparencySelectView::create(parent, viewId("opts")));
  view_.SetExecuteProc(&onSelectedCB, this);
}

void COpacityWidget::resetAux(bool enable) {
  const CAgg params = getParams({opacity_K});
  // The flag, not the number, tells that the opacity is mixed. The clamp keeps a stored value such
  // as 1.5 at 1.0.
  view_.SetTransparency(std::clamp(params[opacity_K].todouble(), 0.0, 1.0), /*mixed=*/!params.has(opacity_K));
  view_.Enable(enable);
}

void COpacityWidget::onSelectedCB(float opacity, void* widget) {
  static_cast<COpacityWidget*>(widget)->setParams(CAgg::HSAtomMap{{opacity_K, std::clamp(double(opacity), 0.0, 1.0)}});
}

// --- CPopupColorWidget ---------------------------------------------------------------------------

void CPopupColorWidget::init(HVView parent) {
  view_.SetHVBaseView(HVColorSelectView::create(parent, kPickMarkupColor, viewId("ppcl")));
  view_.SetExecuteProc(&onSelectedCB, this);
}

// Each step hands a null handle to the next, so a missing document, page view or text field ends
// in the same early return.
CPDAnnot* CPopupColorWidget::getComment() const {
  const HVPageView pageView = getDoc() ? HavrView::pageViewOf(getDoc()) : HVPageView{};
  const HVTextField field = pageView ? HavrViewUserInterface::activeTextField(pageView) : HVTextField{};
  if (!field) return nullptr;
  const PDAnnot annot = HavrViewUserInterface::annotationOfTextField(field);
  return PDModel::isAnnotationValid(annot) ? knownComment(annot) : nullptr;
}

void CPopupColorWidget::resetAux(bool enable) {
  const CPDAnnot* const comment = getComment();
  if (comment) {
    const PDColorValue color = comment->getParam(strokeColor_K).toPDColorValueRec();
    view_.SetColor(&color);
  }
  view_.Enable(comment && enable);
  view_.Show(comment != nullptr);
}

void CPopupColorWidget::onSelectedCB(const PDColorValue* color, void* widget) {
  const auto& self = *static_cast<CPopupColorWidget*>(widget);
  CPDAnnot* const comment = color && self.mayEdit() ? self.getComment() : nullptr;
  // Picking the colour that the comment already has returns before the change object exists, so
  // nothing is written or recorded for it.
  if (!comment || HFPDColorValueEqual(*color, comment->getParam(strokeColor_K).toPDColorValueRec())) return;
  const HVRepeatableChange change({strokeColor_K});
  comment->setParam(strokeColor_K, *color, kUserEdit);
}

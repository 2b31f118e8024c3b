/*
 * Moves typed and ticked values between dialog items and the properties of the panel. For the
 * fields, a reset compares the property with the value last shown and rewrites the item only if
 * they differ. A change by the person or a write forgets that value, so the next reset shows what
 * then holds. The tick box remembers nothing and is set at every reset.
 */
#include "plugin/ui/properties/edits/FieldEdits.h"

#include <algorithm>

#include "plugin/core/CLazyAtom.h"
#include "plugin/ui/framework/dialogs/TDMUtils.h"
#include "plugin/ui/properties/CTDMMarqelPropsPanel.h"

namespace {

bool isVoid(const CAgg& value) { return value.getType() == CAgg::kVoid; }

}  // namespace

// --- CTDMFieldEdit -------------------------------------------------------------------------------

CAgg CTDMFieldEdit::getValue() const { return panel_.getParams({key()})[key()]; }

// If 2 was shown and the person is typing 35, a reset leaves the text alone while the property is
// still 2, and replaces it once the property is 3.
void CTDMFieldEdit::reset() {
  CAgg value = getValue();
  if (!shown_ || *shown_ != value) show(value);
  shown_ = std::move(value);
  item_.enable(isEnabled());
}

// Forgets the shown value before changed() runs, so that the next reset puts the old value back
// even if nothing gets written.
void CTDMFieldEdit::PanelNotify(ITDMItem item) {
  if (item != item_) return;
  shown_.reset();
  changed();
}

// Forgets the value here too, because the opacity slider gets here without passing through
// CTDMFieldEdit::PanelNotify().
void CTDMFieldEdit::write(CAgg value) {
  shown_.reset();
  if (isEnabled()) panel_.setParams(CAgg::HSAtomMap{{key(), std::move(value)}});
}

// --- CTDMTextEdit --------------------------------------------------------------------------------

CAgg CTDMTextEdit::getValue() const {
  const CAgg value = CTDMFieldEdit::getValue();
  // Void stays void only for several comments, where it means that they differ. For one comment or
  // a tool it is turned into text like any other value.
  return isVoid(value) && panel_.getSubject()->getAnnots().size() > 1 ? value : CAgg(value.toEStr());
}

void CTDMTextEdit::show(const CAgg& value) {
  TDMUtils::SetHSText(item_, isVoid(value) ? MarqelPropsUIUtil::getVaryingText() : value.toCHSText());
}

void CTDMTextEdit::changed() { write(TDMUtils::GetEStrText(item_)); }

// --- CTDMLengthEdit ------------------------------------------------------------------------------

CTDMLengthEdit::CTDMLengthEdit(CTDMMarqelPropsPanel& panel, const char* id, HSAtom key, int32_t minimum,
                               int32_t maximum)
    : CTDMFieldEdit(panel, id, {key}) {
  item_.setUnits(kTDMPointUnits);
  item_.setRange(minimum, maximum);
  TDMItemSuite::setStep(item_, 1);
}

void CTDMLengthEdit::show(const CAgg& value) {
  item_.setFloat(isVoid(value) ? 1 : float(value.todouble()));  // the arrows go on from there
  // Has to follow setFloat(), which would otherwise put the 1 into the emptied field.
  if (isVoid(value)) item_.setText(CHSText());
}

void CTDMLengthEdit::changed() { write(double(item_.getFloat())); }

// --- CTDMOpacityEdit -----------------------------------------------------------------------------

CTDMOpacityEdit::CTDMOpacityEdit(CTDMMarqelPropsPanel& panel)
    : CTDMFieldEdit(panel, "opac", {opacity_K}), slider_(panel.getPanelItem("opas")) {
  item_.setUnits(kTDMPercentUnits);
  TDMItemSuite::setDigitsOnly(item_, true);
  for (const ITDMItem item : {item_, slider_}) {
    item.setRange(0, 100);
    TDMItemSuite::setStep(item, 1);
  }
}

// The base greys only its own item, so the slider has to follow here.
void CTDMOpacityEdit::reset() {
  CTDMFieldEdit::reset();
  slider_.enable(isEnabled());
}

void CTDMOpacityEdit::show(const CAgg& value) {
  // Adding 0.499 and not 0.5 undoes the half percent that writePercent() adds: 37 is written as
  // 0.375, and 37.5 + 0.499 = 37.999 is cut to 37, where 0.5 would give 38. A plain 0.5 still
  // shows as 50.
  const int32_t percent = isVoid(value) ? 50 : int32_t(std::clamp(value.todouble(), 0.0, 1.0) * 100 + 0.499);
  slider_.setInteger(percent);
  isVoid(value) ? item_.setText(CHSText()) : item_.setInteger(percent);
}

// The base knows nothing of the slider and would ignore it. The field catches up with the slider
// at the next reset.
void CTDMOpacityEdit::PanelNotify(ITDMItem item) {
  item == slider_ ? writePercent(slider_.getInteger()) : CTDMFieldEdit::PanelNotify(item);
}

void CTDMOpacityEdit::changed() { writePercent(item_.getInteger()); }

// The middle of the percent, so that readers that cut the fraction off show the same number.
void CTDMOpacityEdit::writePercent(int32_t percent) { write(std::min((percent + 0.5) / 100, 1.0)); }

// --- CTDMCheckEdit -------------------------------------------------------------------------------

void CTDMCheckEdit::reset() {
  item_.setBoolean(panel_.getParams({key()})[key()].toHSBool());
  item_.enable(isEnabled());
}

// Needs no test of its own for the right to edit, as the panel's setParams() makes it.
void CTDMCheckEdit::changed() { panel_.setParams(CAgg::HSAtomMap{{key(), item_.getBoolean()}}); }

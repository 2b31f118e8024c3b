/*
 * Carries a colour between the viewer's picker and one property. A reset reads it through the
 * panel; a choice arrives in a static callback, which finds the edit in its client data and writes
 * through the panel.
 */
#include "plugin/ui/properties/edits/CTDMColorEdit.h"

#include "plugin/core/CLazyAtom.h"
#include "plugin/ui/properties/CTDMMarqelPropsPanel.h"

CTDMColorEdit::CTDMColorEdit(CTDMMarqelPropsPanel& panel, const char* id, HSAtom key)
    : CTDMPropsEdit(panel, id, {key}) {
  const HVColorPickerParameters params{
      .item = item_, .offersNoColor = key == fillColor_K, .changed = &onColorChangedCB, .clientData = this};
  picker_ = HavrViewUserInterface::newColorPicker(&params);
}

void CTDMColorEdit::reset() {
  CAgg params = panel_.getParams({key()});
  // The picker gets null when the panel has no value for the key. The address may lie within
  // `params`, which therefore has to outlast the call.
  HavrViewUserInterface::setColorOfPicker(picker_, params.has(key()) ? &params[key()].toPDColorValueRec() : nullptr);
  item_.enable(isEnabled());
}

void CTDMColorEdit::onColorChangedCB(const PDColorValue* color, void* edit) {
  const auto& self = *static_cast<CTDMColorEdit*>(edit);
  HavrViewUserInterface::updateProperties();  // the picker goes back to what holds, should nothing be written
  // A null colour writes nothing.
  if (color && self.isEnabled()) self.panel_.setParams(CAgg::HSAtomMap{{self.key(), *color}});
}

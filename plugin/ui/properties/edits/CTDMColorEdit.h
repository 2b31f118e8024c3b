// Makes a picture button a colour picker for one property. "No Color" is offered for "fillColor" only.
#pragma once

#include "host/api/views/HVColorPicker.h"
#include "plugin/ui/properties/edits/CTDMPropsEdit.h"

class CTDMColorEdit : public CTDMPropsEdit {
 public:
  CTDMColorEdit(CTDMMarqelPropsPanel& panel, const char* id, HSAtom key);
  void reset() override;

 private:
  static void onColorChangedCB(const PDColorValue* color, void* edit);

  HVColorPicker picker_;  // ends with the item
};

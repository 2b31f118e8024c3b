// The colour picker of HVColorSelectView, on a picture button of a dialog.
#pragma once

#include "host/api/HavrViewUserInterface.h"
#include "host/api/dialogs/TDMTypes.h"

using HVColorPicker = HostHandle<struct HVColorPickerTag>;  // dies with its item

struct HVColorPickerParameters {
  uint32_t size = sizeof(HVColorPickerParameters);
  TDMItem item = {};
  PDColorValue color = {kColorRGB, {0, 0, 0, 0}};  // that it shows at first
  bool offersNoColor = false;
  bool offersOtherColors = true;
  void (*changed)(const PDColorValue* color, void* clientData) = nullptr;  // only for a choice of the user
  void* clientData = nullptr;
};

namespace HavrViewUserInterface {
HOST_OPERATION(gHavrViewUserInterfaceHFT, 362, newColorPicker,
               HVColorPicker(const HVColorPickerParameters* parameters));
// A null colour shows "mixed"; "no colour" is a colour of the space kColorNone.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 363, setColorOfPicker, void(HVColorPicker picker, const PDColorValue* color));
}  // namespace HavrViewUserInterface

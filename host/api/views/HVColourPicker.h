// The colour picker of HVColorSelectView, on a picture button of a dialog.
#pragma once

#include "host/api/HavrViewUserInterface.h"
#include "host/api/dialogs/TDMTypes.h"

using HVColourPicker = HostHandle<struct HVColourPickerTag>;  // dies with its item

struct HVColourPickerParameters {
  uint32_t size = sizeof(HVColourPickerParameters);
  TDMItem item = {};
  PDColorValue colour = {kColorRGB, {0, 0, 0, 0}};  // that it shows at first
  bool offersNoColour = false;
  bool offersOtherColours = true;
  void (*changed)(const PDColorValue* colour, void* clientData) = nullptr;  // only for a choice of the user
  void* clientData = nullptr;
};

namespace HavrViewUserInterface {
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 362,
                               HVColourPicker(const HVColourPickerParameters* parameters)>
    newColourPicker{"newColourPicker"};
// A null colour shows "mixed"; "no colour" is a colour of the space kColorNone.
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 363, void(HVColourPicker picker, const PDColorValue* colour)>
    setColourOfPicker{"setColourOfPicker"};
}  // namespace HavrViewUserInterface

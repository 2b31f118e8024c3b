// The text in the pop-up note that has the keyboard (see activeTextField), for a plug-in that types into it.
#pragma once

#include "host/api/views/HVTextEditView.h"

using HVTextObject = HVView;  // the editor of the note

namespace HavrViewUserInterface {

HOST_OPERATION(gHavrViewUserInterfaceHFT, 194, textObjectOfField, HVTextObject(HVTextField field));
// The state is the runs of the rich text. Writing it counts as typing.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 195, setTextState, void(HVTextObject object, HSCabinet state));
HOST_OPERATION(gHavrViewUserInterfaceHFT, 196, textState, void(HVTextObject object, HSCabinet state));
// The ends are counted in characters; -1 is the end of the text.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 199, selectInTextObject,
               void(HVTextObject object, int32_t start, int32_t end));

}  // namespace HavrViewUserInterface

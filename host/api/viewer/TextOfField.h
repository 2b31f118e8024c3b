// The text in the pop-up note that has the keyboard (see activeTextField), for a plug-in that types into it.
#pragma once

#include "host/api/views/HVTextEditView.h"

using HVTextObject = HVView;  // the editor of the note

namespace HavrViewUserInterface {

inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 194, HVTextObject(HVTextField field)> textObjectOfField{
    "textObjectOfField"};
// The state is the runs of the rich text. Writing it counts as typing.
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 195, void(HVTextObject object, HSCabinet state)>
    setTextState{"setTextState"};
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 196, void(HVTextObject object, HSCabinet state)> textState{
    "textState"};
// The ends are counted in characters; -1 is the end of the text.
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 199, void(HVTextObject object, int32_t start, int32_t end)>
    selectInTextObject{"selectInTextObject"};

}  // namespace HavrViewUserInterface

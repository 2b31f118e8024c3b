// The text cursor in the text of pages, and the commands that plug-ins offer at it or on selected text.
//
// Each page view has one cursor. It has two ends; what lies between them is the document's selection "Text".
#pragma once

#include <compare>

#include "host/api/HavrViewUserInterface.h"

// A place between two characters. Places compare as they come in the text.
struct HVTextPosition {
  int32_t page = 0;
  int32_t word = 0;
  int32_t offset = 0;  // from the beginning of the word
  auto operator<=>(const HVTextPosition&) const = default;
};

// The cursor as it is drawn, in device space: from the top of its line to the base.
struct HVCaretLine {
  int32_t topX = 0, topY = 0;
  int32_t baseX = 0, baseY = 0;
};

// A command in the context menu of the page's text.
struct HVTextOpRec {
  uint32_t size = sizeof(HVTextOpRec);
  HSAtom selectionType = kNoAtom;  // "Text": for selected text. None: for the cursor
  HSAtom group = kNoAtom;          // the tool that offers it: "Select" or "TextEdits"
  HVIconBundle icon = nullptr;
  HSText title = nullptr;
  HSAtom name = kNoAtom;
  HSAtom kind = kNoAtom;  // "Markup"
  void* executeData = nullptr;
  HavrView::ExecuteProcedure* execute = nullptr;
  void* enabledData = nullptr;
  HavrView::ConditionProcedure* enabled = nullptr;
  int32_t order = 0;  // the lowest comes first
};

namespace HavrViewUserInterface {

// True when a tool that selects text is at work, and nothing but text is selected.
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 215, bool(HVInsertionPoint cursor)> insertionPointIsActive{
    "insertionPointIsActive"};
// False while text is selected: the cursor does not show then.
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 219, bool(HVInsertionPoint cursor, HVCaretLine* line)>
    caretLine{"caretLine"};

// These four move the cursor as the arrow keys do with Shift.
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 242, void(HVInsertionPoint cursor, int32_t count)>
    extendByCharacter{"extendByCharacter"};
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 243, void(HVInsertionPoint cursor, int32_t count)>
    extendBackByCharacter{"extendBackByCharacter"};
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 244, void(HVInsertionPoint cursor, int32_t count)>
    extendByWord{"extendByWord"};
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 245, void(HVInsertionPoint cursor, int32_t count)>
    extendBackByWord{"extendBackByWord"};

// These read and set the end where selecting began, and the other one, which moves. With equal ends no text is
// selected.
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 252, void(HVInsertionPoint cursor, HVTextPosition* position)>
    oneEndOfRange{"oneEndOfRange"};
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 253,
                               void(HVInsertionPoint cursor, const HVTextPosition* position)>
    setOneEndOfRange{"setOneEndOfRange"};
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 254, void(HVInsertionPoint cursor, HVTextPosition* position)>
    otherEndOfRange{"otherEndOfRange"};
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 255,
                               void(HVInsertionPoint cursor, const HVTextPosition* position)>
    setOtherEndOfRange{"setOtherEndOfRange"};

inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 367, int32_t(HVInsertionPoint cursor)> pageOfInsertionPoint{
    "pageOfInsertionPoint"};
// The host copies the record and its title. If a plug-in adds an item with the same procedure and data to the context
// menu "Select", that item stands for the operation.
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 479, void(const HVTextOpRec* operation)>
    registerTextOperation{"registerTextOperation"};
// Gives the base of the cursor, in device space.
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 740, void(HVInsertionPoint cursor, int32_t* x, int32_t* y)>
    positionOfInsertionPoint{"positionOfInsertionPoint"};

}  // namespace HavrViewUserInterface

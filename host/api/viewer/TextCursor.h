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
HOST_OPERATION(gHavrViewUserInterfaceHFT, 215, insertionPointIsActive, bool(HVInsertionPoint cursor));
// False while text is selected: the cursor does not show then.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 219, caretLine, bool(HVInsertionPoint cursor, HVCaretLine* line));

// These four move the cursor as the arrow keys do with Shift.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 242, extendByCharacter, void(HVInsertionPoint cursor, int32_t count));
HOST_OPERATION(gHavrViewUserInterfaceHFT, 243, extendBackByCharacter, void(HVInsertionPoint cursor, int32_t count));
HOST_OPERATION(gHavrViewUserInterfaceHFT, 244, extendByWord, void(HVInsertionPoint cursor, int32_t count));
HOST_OPERATION(gHavrViewUserInterfaceHFT, 245, extendBackByWord, void(HVInsertionPoint cursor, int32_t count));

// These read and set the end where selecting began, and the other one, which moves. With equal ends no text is
// selected.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 252, oneEndOfRange, void(HVInsertionPoint cursor, HVTextPosition* position));
HOST_OPERATION(gHavrViewUserInterfaceHFT, 253, setOneEndOfRange,
               void(HVInsertionPoint cursor, const HVTextPosition* position));
HOST_OPERATION(gHavrViewUserInterfaceHFT, 254, otherEndOfRange,
               void(HVInsertionPoint cursor, HVTextPosition* position));
HOST_OPERATION(gHavrViewUserInterfaceHFT, 255, setOtherEndOfRange,
               void(HVInsertionPoint cursor, const HVTextPosition* position));

HOST_OPERATION(gHavrViewUserInterfaceHFT, 367, pageOfInsertionPoint, int32_t(HVInsertionPoint cursor));
// The host copies the record and its title. If a plug-in adds an item with the same procedure and data to the context
// menu "Select", that item stands for the operation.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 479, registerTextOperation, void(const HVTextOpRec* operation));
// Gives the base of the cursor, in device space.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 740, positionOfInsertionPoint,
               void(HVInsertionPoint cursor, int32_t* x, int32_t* y));

}  // namespace HavrViewUserInterface

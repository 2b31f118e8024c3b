// The marks of a proof-reader, made from the selected text or at the text cursor: a deletion is a StrikeOut, an
// insertion a Caret, and a replacement a group of both, the Caret with the intent "Replace" first.
//
// Each function makes one undoable step, and answers null or false when it has made nothing.
#pragma once

#include <optional>

#include "host/api/PDModel.h"
#include "host/api/viewer/TextCursor.h"
#include "plugin/appearance/geometry/FixedQuadVector.h"
#include "plugin/core/values/CAgg.h"
#include "resources/StrIDS.h"
#include "resources/strings/text-edits.h"

class CPDAnnot;

FixedQuadVector ToQuads(CAgg quads);  // of the property "quads"

// --- What there is to work on --------------------------------------------------------------------
PDTextSelect GetTextSelection(HVDoc document);                  // the document's own; null when no text is selected
HVInsertionPoint GetActiveInsertionPoint(HVPageView pageView);  // null when the text cursor takes no keys

// Whether commands are enabled that edit the selected text, or insert at the text cursor: the active document has one,
// and may be commented on.
bool GenericTextEditsEnabledProc(void* clientData = nullptr);
bool GenericTextInsertsEnabledProc(void* clientData = nullptr);

// --- Carets --------------------------------------------------------------------------------------
// A place between two characters: from the top of their line to its base, in the user space of the page.
struct CaretPlace {
  int32_t page;
  HSFixedPoint top, base;
};
std::optional<CaretPlace> CaretPlaceAtCursor(HVPageView pageView);  // nothing while text is selected

// The caret stands on the base of the line, turned by the nearest multiple of 90 degrees.
void FindCaretBounds(const HSFixedPoint& top, const HSFixedPoint& base, HSFixedRect& rect, int16_t& rotation);
CPDAnnot* CreateCaret(HVPageView pageView, const CaretPlace& place, CAgg richContents,
                      StrIDS subject = IDS_CARET_UINAME);

// --- Deletions and replacements ------------------------------------------------------------------
// Makes one deletion for each page that the selection touches.
std::vector<CPDAnnot*> CreateDeletion(HVPageView pageView, PDTextSelect selection, HSAtom intent = kNoAtom);
// Lengthens a deletion that lies beside the selection, where that is this person's own, may be changed, and is not
// part of a group.
bool ExtendAdjacentDeletion(HVPageView pageView, PDTextSelect selection);

// These two go on with the tool "TextEdits". Without selected text a replacement is an insertion at the cursor. The
// answer is the caret, whose note has the keyboard.
bool DeleteSelection(HVPageView pageView);
CPDAnnot* ReplaceSelection(HVPageView pageView, CAgg richContents = {});
CAgg RichContentsOfText(const CEStr& text);

void CollapseInsertionRange(HVPageView pageView, bool forward);  // the cursor goes to one end of the selected text
void FocusNoteOfMark(HVDoc document, CPDAnnot& mark);            // opens it, with the keyboard behind its text

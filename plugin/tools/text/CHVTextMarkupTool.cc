/*
 * Turns a drag, a multiple click or an existing selection into marks on the page's text. doClick
 * and createFromSel find the selection, and createFromTextSelect does the rest: it turns the
 * selection into records, ends it, and adds the comments within one undoable block. Then it opens
 * the note of at most one mark.
 */
#include "plugin/tools/text/CHVTextMarkupTool.h"

#include <algorithm>
#include <cstdlib>

#include "host/api/OCR.h"
#include "plugin/interaction/drivers/AnnotDriverTable.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/platform/unix/Cursors.h"
#include "plugin/tools/text/EditingMarks.h"
#include "plugin/tools/text/TextCommands.h"
#include "plugin/viewer/HFHVSelection.h"
#include "plugin/viewer/PDTextSelectParams.h"

HSAtom CHVTextMarkupTool::getAnnotIntentForTool() {
  const HSAtom subtype = getAnnotSubtypeForTool();
  // If the underline tool's chosen style is Squiggly, say, the intent is Squiggly as well; the
  // tool HighlightNote, which keeps to its own subtype Highlight, yields HighlightNote.
  return subtype == subtype_ ? getToolType() : subtype;
}

bool CHVTextMarkupTool::adjustCursor(HVPageView pageView, int32_t x, int32_t y) {
  constexpr int32_t kCursorForDrivers = -2;
  if (shouldDeferAdjustCursorToAnnot(pageView, x, y)) return false;
  DriverSetCursor(getDriver(), {}, kCursorForDrivers, mdGetCursor(kTextMarqueeCursor));
  return true;
}

bool CHVTextMarkupTool::doClick(HVPageView pageView, int32_t x, int32_t y, int16_t modifiers, int16_t clicks) {
  if (shouldDeferDoClickToAnnot(pageView, x, y, modifiers, clicks)) return true;
  const PDTextSelect selection = clicks == 1 ? HFHVPageViewTrackText(pageView, x, y, modifiers & kAltModifier)
                                             : HFHVPageViewCreateSelectionFromWords(pageView);
  // A single click that selects nothing, and that no annotation takes, starts recognition of the
  // page if the OCR library is there.
  if (selection)
    createFromTextSelect(HavrView::documentOfPageView(pageView), selection);
  else if (clicks == 1 && !shouldDeferDoClickToAnnot(pageView, x, y, modifiers, 1) && gOCRLibraryHFT)
    OCR::recognisePage(HavrView::pageOfPageView(pageView));
  return true;
}

void CHVTextMarkupTool::createFromTextSelect(HVDoc document, PDTextSelect selection) {
  const PDDoc model = HavrView::modelDocumentOf(document);
  // The records must be made before the next line clears the selection they are read from.
  std::vector<CAgg> records = markupParamsFromPDTextSelect(selection, shouldGrabSelectionText(model), false);
  HavrView::clearSelection(document, true);
  if (records.empty()) return;

  // One note opens at most: that on the current page, or on the nearest one that is marked.
  const auto pageOf = [](const CAgg& record) { return record[page_K].toHSInt32(); };
  const int32_t current = HavrView::pageNumberOfPageView(HavrView::pageViewOf(document));
  // With marks on pages 3, 4 and 5 and page 7 current, the distances are 4, 3 and 2, so page 5 is
  // chosen; of equal distances the first record wins.
  const int32_t pageOfNote = pageOf(
      *std::ranges::min_element(records, {}, [&](const CAgg& record) { return std::abs(pageOf(record) - current); }));
  CPDAnnot* noted = nullptr;
  const CPDUndoableBlock block(model);
  for (CAgg& record : records) {
    const bool mayShowNote = pageOf(record) == pageOfNote;
    if (!mayShowNote) record[popupOpen_K] = false;
    CPDAnnot* const mark = addComment(document, std::move(record));
    if (mayShowNote) noted = mark;
  }
  // Null when the comment on that page could not be made: marks on other pages stay, but no note
  // opens.
  if (!noted) return;
  maybeOpenPopup(document, noted);
  if (shouldDoPopup() || noted->getParam(popupOpen_K).toHSBool()) FocusNoteOfMark(document, *noted);
  if (isInDoClick()) maybePersistThisTool();
}

void CHVTextMarkupTool::createFromSel() {
  const HVDoc document = GetDocumentToCommentOn();
  if (const PDTextSelect selection = document ? GetTextSelection(document) : nullptr)
    createFromTextSelect(document, selection);
}

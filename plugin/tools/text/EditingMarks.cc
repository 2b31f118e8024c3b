/*
 * Makes the marks that stand for edits of the page's text: cross-outs for deletions, carets for
 * insertions, and a caret grouped with a cross-out for a replacement. A place for the caret comes
 * from the selection's last quadrilateral or from the text cursor, and FindCaretBounds turns it
 * into a rectangle and a rotation. DeleteSelection and ReplaceSelection read the selection first,
 * add the comments, and collapse the cursor's range last, because that ends the selection.
 * Functions that find no selection, cursor or place answer null, false or nothing, and add no
 * comment.
 */
#include "plugin/tools/text/EditingMarks.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <string>
#include <utility>

#include "host/api/CoreTool.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/core/geometry/CFPPoint.h"
#include "plugin/model/CHVPrefMgr.h"
#include "plugin/model/CHVReviewRules.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/model/HFHVGenericBoolProc.h"
#include "plugin/model/PrepNewAnnotParams.h"
#include "plugin/ui/comments/CommentSelection.h"
#include "plugin/ui/comments/NewComments.h"
#include "plugin/viewer/CHVPageViewPageSwitch.h"
#include "plugin/viewer/HFHVSelection.h"
#include "plugin/viewer/PDTextSelectParams.h"
#include "resources/strings/text-edits.h"

namespace {

namespace Interface = HavrViewUserInterface;

// The conditions are added to the one that comments are allowed at all; the permission to create
// annotations is asked without a message.
bool mayCreateInActiveDocument(uint32_t conditions) {
  return HFHVGenericBoolProc(HFHVConditions(kMayComment | conditions)) &&
         Interface::permitsQuietly(HavrView::activeDocument(), kPermAnnotations, kPermCreate);
}

// Whether the text's last letter belongs to a script that runs leftwards: Hebrew, Arabic and those beside them.
bool endsLeftwards(const std::u16string& text) {
  const auto isIn = [](char16_t c, char16_t first, char16_t last) { return c >= first && c <= last; };
  // Goes backwards to the first character that decides. Spaces, digits and ASCII punctuation do
  // not: a Hebrew word followed by " 12." is still found to run leftwards. Empty text, or text
  // without a deciding character, counts as rightwards.
  for (auto c = text.rbegin(); c != text.rend(); ++c) {
    if (isIn(*c, 0x5D0, 0x8FF) || isIn(*c, 0xFB1D, 0xFDFF) || isIn(*c, 0xFE70, 0xFEFC)) return true;
    // Setting the bit 0x20 turns capitals into small letters, 'A' (0x41) into 'a' (0x61), so one
    // range covers both. Any other character beyond ASCII also counts as rightwards.
    if (*c > 0x7F || isIn(*c | 0x20, 'a', 'z')) return false;
  }
  return false;
}

std::optional<CaretPlace> placeBehind(PDTextSelect selection) {
  std::optional<std::pair<int32_t, HSFixedQuad>> last;
  // Each quadrilateral overwrites the one before, so the last remains. The lambda captures
  // nothing, as a plain function pointer is needed, and gets the variable through the data
  // pointer.
  PDModel::enumerateSelectionQuads(
      selection,
      [](int32_t page, const HSFixedQuad* quad, void* found) {
        *static_cast<decltype(last)*>(found) = {page, *quad};
        return true;
      },
      &last);
  if (!last) return std::nullopt;
  const auto& [page, quad] = *last;
  // Behind the text means at the left edge of the last quadrilateral for leftward scripts and at
  // its right edge for others.
  return endsLeftwards(PDTextSelectToEStr(selection).utf16()) ? CaretPlace{page, quad.topLeft, quad.bottomLeft}
                                                              : CaretPlace{page, quad.topRight, quad.bottomRight};
}

void continueWithTextEdits() {
  HVTool* const tool = HavrView::toolOfType(TextEdits_K);
  if (tool && tool != HavrView::activeTool()) HavrView::setActiveTool(tool, false);
}

// --- Lengthening a deletion ----------------------------------------------------------------------

// Quadrilaterals join over a gap as wide as their line is high.
FixedQuadVector joinedByLines(FixedQuadVector quads) {
  FixedQuadVectorGlom(quads, {.widestGap = 1, .level = 1.0 / 16});
  return quads;
}

// No result when none of the added ones lies beside one that is there.
std::optional<FixedQuadVector> MergeQuadLists(const FixedQuadVector& existing, const FixedQuadVector& added) {
  FixedQuadVector all = existing;
  all.insert(all.end(), added.begin(), added.end());
  FixedQuadVector merged = joinedByLines(std::move(all));
  // Both lists are joined by themselves first, so that pieces which merge within one list do not
  // pass for neighbours. Two lines there and one piece added beside the second join to 2, less
  // than 2 + 1, and are merged; a piece far off leaves 3, and there is no result.
  if (merged.size() >= joinedByLines(existing).size() + joinedByLines(added).size()) return std::nullopt;
  return merged;
}

// A deletion that belongs to a replacement is grouped with its caret, so its group has more than
// one member and it is left as it is. The same goes for another author's deletion and for one that
// is filtered out of view.
bool mayExtend(HVDoc document, CPDAnnot& deletion) {
  return groupMembersOf(deletion).size() == 1 &&
         deletion.getParam(author_K).toEStr().utf8() == authorOfNewAnnots(document).utf8() &&
         gCPDAnnotFilter->should(CPDFilterCategory::kFilterView, &deletion) &&
         gCHVReviewRules->should(document, CPDFilterCategory::kFilterModify, &deletion);
}

}  // namespace

FixedQuadVector ToQuads(CAgg quads) {
  FixedQuadVector result;
  for (CAgg& quad : quads.toVector()) result.push_back(quad.toFixedQuad());
  return result;
}

PDTextSelect GetTextSelection(HVDoc document) {
  // The type must be tested before the cast: the host's selection data is a text selection only
  // for this type.
  return HavrView::selectionType(document) == Text_K ? static_cast<PDTextSelect>(HavrView::selectionData(document))
                                                     : nullptr;
}

HVInsertionPoint GetActiveInsertionPoint(HVPageView pageView) {
  const HVInsertionPoint cursor = pageView ? Interface::insertionPoint(pageView) : nullptr;
  return cursor && Interface::insertionPointIsActive(cursor) ? cursor : nullptr;
}

bool GenericTextEditsEnabledProc(void*) { return mayCreateInActiveDocument(kHasSelectedText); }

bool GenericTextInsertsEnabledProc(void*) {
  return mayCreateInActiveDocument(0) && GetActiveInsertionPoint(HavrView::pageViewOf(HavrView::activeDocument()));
}

// --- Carets --------------------------------------------------------------------------------------

std::optional<CaretPlace> CaretPlaceAtCursor(HVPageView pageView) {
  const HVInsertionPoint cursor = GetActiveInsertionPoint(pageView);
  HVCaretLine line;
  if (!cursor || !Interface::caretLine(cursor, &line)) return std::nullopt;
  // A line without length has no direction, from which FindCaretBounds could tell neither rotation
  // nor size.
  if (line.topX == line.baseX && line.topY == line.baseY) return std::nullopt;
  CaretPlace place{Interface::pageOfInsertionPoint(cursor), {}, {}};
  // Must come before the two conversions, which then refer to the cursor's page even if another
  // one is current.
  const CHVPageViewPageSwitch onItsPage(pageView, place.page);
  HavrView::pointToPage(pageView, line.topX, line.topY, &place.top);
  HavrView::pointToPage(pageView, line.baseX, line.baseY, &place.base);
  return place;
}

void FindCaretBounds(const HSFixedPoint& top, const HSFixedPoint& base, HSFixedRect& rect, int16_t& rotation) {
  const CFPPoint foot = CFPPoint::fromFixed(base), head = CFPPoint::fromFixed(top);
  // Upright text has its head above its foot, which gives 90 degrees. Adding 315 makes the sum
  // positive and centres each quarter turn: 405 % 360 = 45 falls into quarter 0, so the rotation
  // is 0. A head to the left of the foot gives 0, then 315, quarter 3, and 360 - 270 = 90.
  const double degrees = std::atan2(head.v - foot.v, foot.h - head.h) * 180 / std::numbers::pi;
  rotation = int16_t((360 - int(std::floor(degrees + 315)) % 360 / 90 * 90) % 360);
  const double length = foot.distanceTo(head);
  // Built around the origin as if the foot were there, then turned and moved to it. A foot at
  // (100, 200) with the head 20 above it gives 93 to 107 across and 200 to 211 upwards.
  CFPRect box{.bottom = 0, .left = -0.35 * length, .right = 0.35 * length, .top = 0.55 * length};
  rect = box.rotate(rotation).offset(foot.h, foot.v).toFixedRect();
}

CPDAnnot* CreateCaret(HVPageView pageView, const CaretPlace& place, CAgg richContents, StrIDS subject) {
  HSFixedRect rect;
  int16_t rotation = 0;
  FindCaretBounds(place.top, place.base, rect, rotation);
  CAgg params;
  params[type_K] = Caret_K;
  params[page_K] = place.page;
  params[rect_K] = rect;
  params[rotate_K] = int32_t{rotation};
  params[subject_K].toCHSText().set(subject);
  params[popupOpen_K] = gCHVPrefMgr->getPref("autoOpenOther").toHSBool();
  // Void contents leave the key out altogether, so the caret has no text rather than an empty one.
  if (richContents.getType() != CAgg::kVoid) params[richContents_K] = std::move(richContents);
  CPDAnnot* const caret = HVAddCommentWith(HavrView::documentOfPageView(pageView), std::move(params));
  if (caret) caret->generateAppearance(true);
  return caret;
}

// --- Deletions and replacements ------------------------------------------------------------------

std::vector<CPDAnnot*> CreateDeletion(HVPageView pageView, PDTextSelect selection, HSAtom intent) {
  const HVDoc document = HavrView::documentOfPageView(pageView);
  std::vector<CAgg> records = markupParamsFromPDTextSelect(selection, false, false);
  // Leaves before the undoable block is opened, as there is nothing to undo.
  if (records.empty()) return {};
  std::vector<CPDAnnot*> deletions;
  const CPDUndoableBlock block(HavrView::modelDocumentOf(document));
  for (CAgg& record : records) {
    record[type_K] = StrikeOut_K;
    if (intent != kNoAtom) record[intent_K] = intent;
    // A comment that could not be made is left out, so the result can be shorter than the list of
    // records and must not be matched to it by index.
    if (CPDAnnot* made = HVAddCommentWith(document, std::move(record))) deletions.push_back(made);
  }
  return deletions;
}

bool ExtendAdjacentDeletion(HVPageView pageView, PDTextSelect selection) {
  const std::vector<CAgg> records = markupParamsFromPDTextSelect(selection, false, false);
  // A selection over several pages is not used to lengthen a deletion, nor is one that yields no
  // record.
  if (records.size() != 1) return false;
  const FixedQuadVector added = ToQuads(records.front()[quads_K]);
  const int32_t number = records.front()[page_K].toHSInt32();
  const HVDoc document = HavrView::documentOfPageView(pageView);
  const CSmartPDPage page(HavrView::modelDocumentOf(document), number);
  for (int32_t index = 0, count = PDModel::countAnnotations(page); index < count; ++index) {
    const PDAnnot annot = PDModel::annotationAt(page, index);
    if (PDModel::annotationSubtype(annot) != StrikeOut_K) continue;
    CPDAnnot* const deletion = gCPDAnnotFactory->fromPDAnnot(number, annot);
    const auto merged = deletion ? MergeQuadLists(ToQuads(deletion->getParam(quads_K)), added) : std::nullopt;
    // Being adjacent is not enough; the search goes on until a neighbour is found that may also be
    // changed, and the first such one is lengthened.
    if (!merged || !mayExtend(document, *deletion)) continue;
    deletion->setParam(quads_K, *merged, kUserEdit);
    return true;
  }
  return false;
}

bool DeleteSelection(HVPageView pageView) {
  const PDTextSelect selection = GetTextSelection(HavrView::documentOfPageView(pageView));
  if (!selection) return false;
  CreateDeletion(pageView, selection);
  // Puts the cursor behind the deleted text, so that a repeated command goes on from there.
  CollapseInsertionRange(pageView, true);
  continueWithTextEdits();
  return true;
}

CPDAnnot* ReplaceSelection(HVPageView pageView, CAgg richContents) {
  const HVDoc document = HavrView::documentOfPageView(pageView);
  const PDTextSelect selection = GetTextSelection(document);
  // Found before anything is created or collapsed, while the selection can still be read.
  std::optional<CaretPlace> place = selection ? placeBehind(selection) : std::nullopt;
  const bool replaces = place.has_value();
  if (!replaces) {
    CollapseInsertionRange(pageView, true);  // a line end may be all that is selected
    place = CaretPlaceAtCursor(pageView);
  }
  if (!place) return nullptr;

  CPDAnnot* caret = nullptr;
  {
    const CPDUndoableBlock block(HavrView::modelDocumentOf(document));
    // The intent marks these cross-outs as part of a text edit. Without a selected text there is
    // nothing to cross out, and a caret alone is made at the cursor.
    const auto deletions =
        replaces ? CreateDeletion(pageView, selection, StrikeOutTextEdit_K) : std::vector<CPDAnnot*>();
    // The caret's partner is the deletion on its own page. For a selection from page 3 to page 4
    // the caret stands on page 4 and is grouped with the cross-out there; that on page 3 stays by
    // itself.
    const auto partner = std::ranges::find(deletions, place->page, &CPDAnnot::getPage);
    const bool hasPartner = partner != deletions.end();
    caret = CreateCaret(pageView, *place, std::move(richContents), hasPartner ? IDS_REPLACE_UINAME : IDS_CARET_UINAME);
    if (caret && hasPartner) {
      caret->setParam(intent_K, Replace_K, kUserEdit);
      CoreTool::addToGroup(caret->getPDPage(), caret->getAnnot(), (*partner)->getAnnot());
    }
  }
  // The block has ended by now, so moving the cursor, changing the tool and opening the note lie
  // outside the undoable step.
  CollapseInsertionRange(pageView, true);
  continueWithTextEdits();
  if (caret) FocusNoteOfMark(document, *caret);
  return caret;
}

CAgg RichContentsOfText(const CEStr& text) {
  // An empty text becomes a void value, which CreateCaret takes as no contents; any other becomes
  // a list with a single run.
  return text.isEmpty() ? CAgg() : CAgg(CAgg::Vector{CAgg(CAgg::Map{{"text", text}})});
}

void CollapseInsertionRange(HVPageView pageView, bool forward) {
  const HVInsertionPoint cursor = Interface::insertionPoint(pageView);
  if (!cursor) return;
  HVTextPosition one, other;
  Interface::oneEndOfRange(cursor, &one);
  Interface::otherEndOfRange(cursor, &other);
  if (one == other) return;
  // The end that is already in the right place stays and the opposite one is moved onto it. For a
  // range from 5 to 9, forward leaves both at 9 and backward both at 5, whichever end was set
  // first.
  const HVTextPosition end = forward ? std::max(one, other) : std::min(one, other);
  (end == one ? Interface::setOtherEndOfRange(cursor, &end) : Interface::setOneEndOfRange(cursor, &end));
}

void FocusNoteOfMark(HVDoc document, CPDAnnot& mark) {
  if (const PDAnnot popup = mark.getPopup()) HFHVFocusNote(document, mark.getAnnot(), popup);
}

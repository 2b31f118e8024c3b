// How a comment answers the pointer: clicks, drags, the cursor, coming and going.
#include <algorithm>
#include <array>

#include "host/api/CoreTool.h"
#include "host/api/viewer/LongDrawings.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/interaction/CHVMgr.h"
#include "plugin/interaction/dragging/AnnotDragger.h"
#include "plugin/interaction/dragging/AnnotRotater.h"
#include "plugin/interaction/dragging/AnnotStretcher.h"
#include "plugin/interaction/dragging/AnnotVertexDragger.h"
#include "plugin/interaction/dragging/DragTracking.h"
#include "plugin/interaction/drivers/AnnotDriverTable.h"
#include "plugin/interaction/handlers/CHVAnnotAnnotHandler.h"
#include "plugin/interaction/tools/CHVTool.h"
#include "plugin/model/CHVPrefMgr.h"
#include "plugin/ui/comments/CommentSelection.h"

namespace {

// Answers the pointer over a comment: presses, the cursor's shape, and entering or leaving. A
// press and a cursor request each pass a prefilter first, which refuses them, answers them in full
// for a selection of several, or hands back an empty optional so that the path for a single
// comment goes on. On that path a press first runs the drag to its end, then changes the
// selection, and then acts on a double click. The selection is kept by the host for each document
// and is asked for anew at each step, so the order of these steps decides what each of them sees.
constexpr int16_t kSelectionModifiers = kShiftModifier | kControlModifier;

// The length is deduced from the braced list, so a word can be added to a list without a count to
// keep in step.
template <std::size_t Count>
std::array<HSAtom, Count> atomsOf(const char* const (&words)[Count]) {
  std::array<HSAtom, Count> atoms;
  std::ranges::transform(words, atoms.begin(), Core::atomFromText);
  return atoms;
}

// A tool qualifies if the plugin's manager knows it or if its type is one of the listed host
// tools. The words become atoms once, at the first call.
bool toolShowsTooltips() {
  static const auto kHostTools =
      atomsOf({"Hand", "Select", "TextEdits", "MeasureLine", "MeasurePolyline", "MeasurePolygon"});
  HVTool* const tool = HavrView::activeTool();
  return (gCHVMgr && gCHVMgr->getCHVTool(tool)) || std::ranges::count(kHostTools, HavrView::toolType(tool));
}

// The callback gets no comment and no page view, so nothing it was handed can be gone by the time
// the delayed call comes.
void AdjustThatCursor(void*) { HavrViewUserInterface::readjustCursor(); }

bool isInGroup(PDAnnot annot, HVPageView pageView) {
  return CoreTool::isInGroup(HavrView::pageOfPageView(pageView), annot);
}

// The selected comments; none unless all of them can be dragged together.
std::vector<CPDAnnot*> draggableSelection(HVPageView pageView) {
  const HVDoc document = HavrView::documentOfPageView(pageView);
  const int32_t page = HavrView::pageNumberOfPageView(pageView);
  std::vector<CPDAnnot*> annots = hvDocSelectionToCPDAnnotVector(document);
  // Each comment must lie on the page of this view, have a handler that allows moving, and have
  // room for its drawing. The handler is tested before it is used, since a subtype may have none.
  const bool canMove = std::ranges::all_of(annots, [page](const CPDAnnot* annot) {
    const CHVAnnotAnnotHandler* const handler = CHVAnnotAnnotHandler::fromSubtype(annot->getSubtype());
    return annot->getPage() == page && handler && handler->getHVAuthoringEditOps() & kEditOpMove &&
           PDModel::hasRoomForDrawing(annot->getAnnot());
  });
  // One refusal empties the whole list, so callers get either the full selection or nothing and
  // never drag a part of it.
  if (!canMove || !gCHVReviewRules->should(document, CPDFilterCategory::kFilterModify, annots)) annots.clear();
  return annots;
}

// The visual of a comment is out of the way of its ghost, and back on every way out.
class WithoutSelectionVisual {
 public:
  WithoutSelectionVisual(const CPDAnnot& annot, HVPageView pageView)
      : document_(HavrView::documentOfPageView(pageView)) {
    // Only the document is kept for the way back. The destructor refreshes the visuals of the
    // whole document and so does not need the comment to exist still.
    CHVAnnotAnnotHandler::clearSelectionVisual(annot);
  }
  ~WithoutSelectionVisual() {
    // A destructor is noexcept by default, so an exception that left it would end the program;
    // hence the call goes through guarded.
    guarded([this] { CHVAnnotAnnotHandler::updateSelectionVisuals(document_); });
  }
  // A copy would bring the visual back when it died, while the drag of the first object was still
  // running.
  WithoutSelectionVisual(const WithoutSelectionVisual&) = delete;
  WithoutSelectionVisual& operator=(const WithoutSelectionVisual&) = delete;

 private:
  HVDoc document_;
};

}  // namespace

// --- Whose click it is ---------------------------------------------------------------------------

bool CHVAnnotAnnotHandler::shouldRespondToToolType(HSAtom toolType) {
  static const auto kToolTypes = atomsOf({"Hand",
                                          "Select",
                                          "Ink",
                                          "EraseInk",
                                          "Line",
                                          "LineArrow",
                                          "Circle",
                                          "Square",
                                          "PolyLine",
                                          "Polygon",
                                          "PolygonCloud",
                                          "SquareCloud",
                                          "Squiggly",
                                          "FileAttachment",
                                          "Caret",
                                          "HighlightNote",
                                          "Highlight",
                                          "StrikeOut",
                                          "RedactText",
                                          "RedactContent",
                                          "Underline",
                                          "TextEdits",
                                          "Text",
                                          "FreeText",
                                          "FreeTextCallout",
                                          "FreeTextTypewriter",
                                          "StampFromClipboard",
                                          "Stamp",
                                          "MeasureLine",
                                          "MeasurePolygon",
                                          "MeasurePolyline"});
  return std::ranges::count(kToolTypes, toolType);
}

bool CHVAnnotAnnotHandler::ShouldToolIgnoreHovering(HSAtom toolType) const {
  return toolType == Hand_K || toolType == Select_K;
}

// Hand and Select get their answer at once. With another tool the comment takes the pointer only
// while the hover value is at most three delays: with a delay of 100, a value of 300 still gives
// true and one of 301 gives false.
bool CHVAnnotAnnotHandler::ShouldRespondToClickOrAdjust(HSAtom toolType, HVPageView pageView, int32_t, int32_t) {
  if (ShouldToolIgnoreHovering(toolType) || !HavrViewUserInterface::hoverIsTracked(pageView)) return true;
  const uint32_t delay = HavrViewUserInterface::hoverDelay();
  if (HavrViewUserInterface::hoverValue(pageView) > 3 * delay) return false;
  HavrViewUserInterface::callDelayed(&AdjustThatCursor, nullptr, int32_t(delay));  // the tool's turn comes by itself
  return true;
}

bool CHVAnnotAnnotHandler::typesNext(const HVClickParams& click) { return click.toolType == TextEdits_K; }

bool CHVAnnotAnnotHandler::isMultiSelect(HVDoc document) { return selectedPDAnnots(document).size() > 1; }

// --- Clicks --------------------------------------------------------------------------------------

bool CHVAnnotAnnotHandler::doClickEx(PDAnnot annotation, HVPageView pageView, const HVClickParams& click) {
  // A value from the prefilter is the final answer, even when it is false; only an empty optional
  // lets the click go on here.
  if (const auto handled = doClickExPrefilter(annotation, pageView, click)) return *handled;
  // Read before the drag and the selection change, because the test below asks how things stood at
  // the press.
  const bool wasSelected = IsAnnotSelected(pageView, annotation);
  if (CPDAnnot* annot = commentOf(annotation)) manipulateAnnot(*annot, click, pageView);
  // Shift and Control say how a selected one is dragged, and nothing about the selection.
  if (wasSelected && click.modifiers & kSelectionModifiers && pointerIsAwayFrom(pageView, {click.x, click.y}))
    return true;
  // A Control click on a selected comment gets here only if the pointer stayed near the press, and
  // then deselects it. The comment is looked up again, so no pointer to it is held across the
  // drag.
  updateSelect(click.modifiers, HavrView::documentOfPageView(pageView), commentOf(annotation), click.clicks);
  if (CPDAnnot* annot = isDoubleClick(click) ? commentOf(annotation) : nullptr) doDoubleClick(*annot, pageView, click);
  return true;
}

// A group is a selection of several from the first press on: else a drag would tear one member out of it.
std::optional<bool> CHVAnnotAnnotHandler::doClickExPrefilter(PDAnnot annot, HVPageView pageView,
                                                             const HVClickParams& click) {
  if (!shouldRespondToToolType(click.toolType)) return false;
  // With several selected, the hover test is skipped and the click goes to the multiple path, even
  // if it fell on a comment outside the selection.
  if (!isMultiSelect(HavrView::documentOfPageView(pageView))) {
    if (!ShouldRespondToClickOrAdjust(click.toolType, pageView, click.x, click.y)) return false;
    if (!isInGroup(annot, pageView)) return {};
  }
  multiSelectDoClick(annot, pageView, click);
  return true;
}

void CHVAnnotAnnotHandler::multiSelectDoClick(PDAnnot annot, HVPageView pageView, const HVClickParams& click) {
  const HVDoc document = HavrView::documentOfPageView(pageView);
  const bool isPlain = !(click.modifiers & kSelectionModifiers);
  // A plain press on a selected comment leaves the selection alone, so that all of it can be
  // dragged. With A and B selected, a press on B keeps both, while a press on C leaves only C.
  if (!isPlain || !HavrViewUserInterface::annotationIsSelected(document, annot))
    updateSelect(click.modifiers, document, commentOf(annot), click.clicks);
  // A press with a modifier may just have deselected this comment, and then there is nothing to
  // drag.
  if (!HavrViewUserInterface::annotationIsSelected(document, annot)) return;

  // Taken before the drag, because the list is needed afterwards to select the same comments
  // again.
  const std::vector<PDAnnot> selected = selectedPDAnnots(document);
  const std::vector<CPDAnnot*> annots = draggableSelection(pageView);
  if (!annots.empty() && AnnotDragger(pageView, {click.x, click.y}, annots).run()) {
    // A comment that goes to another page leaves the selection on its way.
    HavrViewUserInterface::selectAnnotations(document, -1, selected.data(), int32_t(selected.size()));
  } else if (isPlain && isDoubleClick(click) && isInGroup(annot, pageView)) {
    togglePopupOpen(pageView, annot, typesNext(click));
  }
}

void CHVAnnotAnnotHandler::manipulateAnnot(CPDAnnot& annot, const HVClickParams& click, HVPageView pageView) {
  const CHVPoint press(click.x, click.y);
  // A comment that may not be reshaped is not even hit-tested, so the press only selects it.
  const std::optional<Hit> hit = mayReshape(annot) ? hitTestNew(annot, pageView, press) : std::nullopt;
  if (!hit || hit->type == kHVDragNone) return;
  // A body hit outside a quad moves the whole comment. One inside a quad goes on to the vertex
  // dragger below.
  if (hit->type == kHVDragBody && !hit->inQuad) {
    AnnotDragger(pageView, press, &annot).run();
    return;
  }
  // This must stay a named local: it lives until the function returns, and so until the dragger's
  // run is over.
  const WithoutSelectionVisual hidden(annot, pageView);
  // Rotation is tested first, so it wins even if the hit is also in a quad. What is neither
  // rotation, vertex nor quad stretches the comment.
  if (hit->type == kHVDragRotate)
    AnnotRotater(pageView, press, &annot).run();
  else if (hit->type == kHVDragVertex || hit->inQuad)
    AnnotVertexDragger(pageView, hit->point, press, &annot, hit->subCode, hit->otherPoints).run();
  else
    AnnotStretcher(pageView, getMaintainAspectRatio(), press, hit->type, &annot).run();
}

void CHVAnnotAnnotHandler::updateSelect(int16_t modifiers, HVDoc document, CPDAnnot* comment, int16_t clicks) {
  if (!comment) return;
  const PDAnnot annot = comment->getAnnot();
  const int32_t page = comment->getPage();
  const bool isSelected = HavrViewUserInterface::annotationIsSelected(document, annot);
  if (!(modifiers & kSelectionModifiers)) {
    // A comment that is the only one selected is not cleared first. In other cases a plain click
    // drops the old selection, so that just this comment remains.
    if (!isSelected || isMultiSelect(document)) HavrViewUserInterface::clearAnnotationSelection(document);
  } else if (isSelected && clicks <= 1) {
    HavrViewUserInterface::deselectAnnotations(document, &annot, 1);
    return;
  }
  // The second click of a Control double click comes here with clicks at 2 and selects instead of
  // deselecting, so the comment ends up selected whether or not it was so before.
  HavrViewUserInterface::selectAnnotations(document, page, &annot, 1);
  makeMissingSelectionVisuals(document, {&annot, 1});
}

// --- The cursor ----------------------------------------------------------------------------------

bool CHVAnnotAnnotHandler::adjustCursorEx(PDAnnot annotation, HVPageView pageView, const HVAdjustCursorParams& cursor) {
  if (const auto handled = adjustCursorExPrefilter(annotation, pageView, cursor)) return *handled;
  CPDAnnot* const annot = commentOf(annotation);
  if (!annot) return false;
  // Close beside its shape a click still selects the comment.
  const std::optional<Hit> hit = hitTestNew(*annot, pageView, {cursor.x, cursor.y});
  HavrView::setCursor(hit && mayReshape(*annot) ? hit->cursor : HavrView::standardCursor(kCursorPointAtComment));
  return true;
}

std::optional<bool> CHVAnnotAnnotHandler::adjustCursorExPrefilter(PDAnnot annot, HVPageView pageView,
                                                                  const HVAdjustCursorParams& cursor) {
  // The tests follow the order of the click prefilter, so the cursor is refused with the same
  // tools and hover values as a click. Groups are not looked at here.
  if (!shouldRespondToToolType(cursor.toolType)) return false;
  if (isMultiSelect(HavrView::documentOfPageView(pageView))) {
    multiSelectAdjustCursor(annot, pageView);
    return true;
  }
  if (!ShouldRespondToClickOrAdjust(cursor.toolType, pageView, cursor.x, cursor.y)) return false;
  return {};
}

// This runs at every move of the pointer, so it stops at the first comment that cannot be dragged along.
void CHVAnnotAnnotHandler::multiSelectAdjustCursor(PDAnnot annot, HVPageView pageView) {
  const int32_t page = HavrView::pageNumberOfPageView(pageView);
  // A lighter test than the one in draggableSelection, which also asks the handlers and the review
  // rules once the button is pressed.
  const auto canMove = [page](PDAnnot selected) {
    const CPDAnnot* const comment = commentOf(selected);
    return comment && comment->getPage() == page && !comment->hasTextRelatedSubtype();
  };
  CPDAnnot* const below = commentOf(annot);
  // The comment below the pointer must itself be selected, for a press on another one would change
  // the selection first.
  const bool drags = below && IsAnnotSelected(pageView, annot) && mayChange(*below) &&
                     std::ranges::all_of(selectedPDAnnots(HavrView::documentOfPageView(pageView)), canMove);
  const int32_t number = drags ? kCursorMoveComment : kCursorPointAtComment;
  DriverSetCursor(kNoAtom, annot, number, HavrView::standardCursor(number));
}

void CHVAnnotAnnotHandler::cursorEnter(PDAnnot member, HVPageView pageView) {
  if (!toolShowsTooltips()) return;
  // Any member of a group shows the tip of its master, and it is the master that is repainted.
  const PDAnnot master = GetAnnotOrGroupMaster(pageView, member);
  CPDAnnot* const annot = wantsTooltip() ? commentOf(master) : nullptr;
  // The tip stays away while the popup is open, or if the preference opens popups on rollover.
  if (annot && !HavrViewUserInterface::popupOfCommentIsOpen(master) &&
      !CHVPrefMgr::getPref(kOpenPopupsOnRollover).toHSBool())
    showTooltip(*annot, pageView);
  if (shouldInvalOnCursorEnterExit(pageView, master)) invalidate(pageView, master);
}

// The tool tip goes at once: a deferred call would take that of the next comment with it.
void CHVAnnotAnnotHandler::cursorExit(PDAnnot member, HVPageView pageView) {
  HavrViewUserInterface::hideTooltip(pageView);
  // The active tool is not asked here, so a tip shown under one tool is also hidden after a change
  // to another.
  const PDAnnot master = GetAnnotOrGroupMaster(pageView, member);
  if (shouldInvalOnCursorEnterExit(pageView, master)) invalidate(pageView, master);
}

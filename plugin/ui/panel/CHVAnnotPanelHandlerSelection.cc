// The selected rows of the comments list, and how they and the selection on the pages follow each other.
#include <algorithm>
#include <iterator>

#include "plugin/core/CLazyAtom.h"
#include "plugin/core/Temporarily.h"
#include "plugin/model/CHVReviewRules.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/ui/comments/CommentSelection.h"
#include "plugin/ui/panel/CHVAnnotPanelHandler.h"
#include "plugin/ui/panel/rows/CHVPanelAnnotItem.h"

using namespace HavrViewUserInterface;

namespace {

using Comments = CHVAnnotPanelHandler::Comments;

// Both lists are sorted.
std::vector<PDAnnot> onlyIn(const std::vector<PDAnnot>& these, const std::vector<PDAnnot>& others) {
  // Needs both lists in the same ascending order: {1, 2, 3} without {2} gives {1, 3}.
  std::vector<PDAnnot> annotations;
  std::ranges::set_difference(these, others, std::back_inserter(annotations));
  return annotations;
}

}  // namespace

// --- Reading it ----------------------------------------------------------------------------------------

std::vector<CHVPanelItem*> CHVAnnotPanelHandler::selectedRows() const {
  // The first call, without a buffer, only counts; the second fills a buffer of that size. The
  // result is a snapshot, so callers can deselect rows while they walk through it.
  std::vector<HVPanelItem> items(std::size_t(selectedPanelItems(getPanelView(), nullptr, 0)));
  selectedPanelItems(getPanelView(), items.data(), int32_t(items.size()));
  std::vector<CHVPanelItem*> rows;
  rows.reserve(items.size());
  for (HVPanelItem item : items) rows.push_back(getCHVPanelItem(item));
  return rows;
}

// Computes each reading once and keeps it in selection_, which is reset when rows or comments
// change. The reference dies with that reset, so whoever changes comments while using the result
// has to copy it first.
const Comments& CHVAnnotPanelHandler::selectionToCPDAnnotVector(Reading reading) {
  if (const auto known = selection_.comments.find(reading); known != selection_.comments.end()) return known->second;
  Comments comments;
  if (reading.withGroups) {
    // Starts from the same reading without groups, which is cached in turn. This is a copy, so
    // filling in group members leaves that entry as it is.
    comments = selectionToCPDAnnotVector({.expandHeaders = reading.expandHeaders});
    FillInGroupHoles(comments);
  } else {
    const auto add = [&](CHVPanelItem& row) {
      if (row.getType() == CHVPanelItem::kAnnot) comments.push_back(row.getData());
    };
    for (CHVPanelItem* row : selectedRows()) {
      add(*row);
      if (reading.expandHeaders && row->getType() == CHVPanelItem::kSort) forEachRowBelow(row, add);
    }
    // A comment turns up twice when both it and its header are selected. Sorting brings the
    // duplicates together, as unique() needs, and gives an order in which two selections can be
    // compared.
    std::ranges::sort(comments);
    comments.erase(std::unique(comments.begin(), comments.end()), comments.end());
  }
  return selection_.comments[reading] = std::move(comments);
}

CPDAnnot* CHVAnnotPanelHandler::singleSelection() {
  const Comments& comments = selectionToCPDAnnotVector({});
  return comments.size() == 1 ? comments.front() : nullptr;
}

bool CHVAnnotPanelHandler::mayAddComments() const {
  return HavrView::documentPermits(getHVDoc(), kPermAnnotations, kPermCreate) &&
         gCHVReviewRules->should(getHVDoc(), CPDFilterCategory::kFilterModify);
}

bool CHVAnnotPanelHandler::hasEditableAnnotSelection() {
  // Asked each time and not cached: the rules for the document may change while the selection
  // stays the same. Only the answer for the selected comments is kept, until selection_ is reset.
  if (!gCHVReviewRules->should(getHVDoc(), CPDFilterCategory::kFilterModify)) return false;
  if (!selection_.isEditable) selection_.isEditable = canDeleteSelection();
  return *selection_.isEditable;
}

// Judges the selection with its groups filled in, the same reading that deleteSelection()
// destroys. An empty selection can't be deleted.
bool CHVAnnotPanelHandler::canDeleteSelection() {
  const Comments& comments = selectionToCPDAnnotVector({.withGroups = true});
  return !comments.empty() && gCHVReviewRules->should(getHVDoc(), CPDFilterCategory::kFilterModify, comments);
}

bool CHVAnnotPanelHandler::hasAppendableAnnotSelection() { return hasAnnotSelection() && mayAddComments(); }

bool CHVAnnotPanelHandler::hasReplyableSelection() {
  const CPDAnnot* const annot = singleSelection();
  if (!annot || !mayAddComments()) return false;
  // The handler may be missing, and its getFlags callback may be null. Either way the comment
  // counts as one that takes no replies.
  HVAnnotHandler* const handler = HavrView::annotationHandlerOfSubtype(listedSubtype(*annot));
  return handler && handler->getFlags && handler->getFlags(handler, annot->getAnnot()) & kAnnotMayHaveReplies;
}

// --- Changing it ---------------------------------------------------------------------------------------

CHVPanelAnnotItem* CHVAnnotPanelHandler::queryChangeSelection(SelectionDir direction) {
  // There has to be exactly one selected comment to start from; otherwise neither direction leads
  // anywhere.
  const CHVPanelItem* const start = CHVPanelAnnotItem::of(singleSelection());
  if (!start) return nullptr;
  const auto step = [&](HVPanelItem item) {
    return direction == SelectionDir::kSelectNext ? nextPanelItem(getPanelView(), item)
                                                  : previousPanelItem(getPanelView(), item);
  };
  // Passes over headers, states and other rows that are no comments, until a comment is found or
  // the list ends.
  for (HVPanelItem item = step(start->item()); item; item = step(item))
    if (CHVPanelAnnotItem* const row = CHVPanelAnnotItem::of(getCHVPanelItem(item)->getData())) return row;
  return nullptr;
}

void CHVAnnotPanelHandler::changeSelection(SelectionDir direction) {
  if (CHVPanelAnnotItem* const target = queryChangeSelection(direction)) selectOnly(*target);
}

// Ends by bringing the pages in line, which may run other code that removes rows. Don't use the
// row after this call without looking it up again, as editContents() does.
void CHVAnnotPanelHandler::selectOnly(CHVPanelItem& row) {
  for (CHVPanelItem* other : selectedRows())
    if (other != &row) other->setSelected(false);
  row.setSelected(true);
  scrollToPanelItem(getPanelView(), row.item());
  focusPanel(getPanelView());
  listSelectionChanged();
}

bool CHVAnnotPanelHandler::deleteSelection() {
  prepareCommand();
  // True here as well: the command counts as handled even when nothing may be deleted.
  if (!canDeleteSelection()) return true;
  const Update update(*this);
  // Keeps the clearing of the page selection below from being followed by the list, whose selected
  // rows are still needed to find the comments.
  const Temporarily selecting(isSelecting_, true);
  HavrView::clearSelection(getHVDoc(), true);  // what is being typed is a change, and comes before this one
  // A copy, not a reference: each dying comment resets selection_ in willDie(), which would
  // destroy the list while destroy() is still reading it.
  const Comments comments = selectionToCPDAnnotVector({.withGroups = true});
  gCPDAnnotFactory->destroy(comments, true);
  return true;
}

// --- The pages follow the list ---------------------------------------------------------------------------

// Shift selects the headers between two comments with them. An open one would stand for all comments under it, also for
// those that nobody has selected.
void CHVAnnotPanelHandler::leavePassedHeadersOut() {
  const auto isHeader = [](const CHVPanelItem* row) { return row->getType() == CHVPanelItem::kSort; };
  const std::vector<CHVPanelItem*> rows = selectedRows();
  // When nothing but headers is selected, they were chosen on purpose and stay. This also covers
  // an empty selection.
  if (std::ranges::all_of(rows, isHeader)) return;
  // A closed header stays selected, since it stands for comments that can't be seen one by one.
  // With a comment, an open header and a comment below it selected, just the two comments remain.
  for (CHVPanelItem* row : rows)
    if (isHeader(row) && row->isOpen()) row->setSelected(false);
}

// The headers have to go first, or the pages would be matched to a selection that is about to
// shrink. The page is scrolled for a single comment only, as several have no common place.
void CHVAnnotPanelHandler::listSelectionChanged() {
  leavePassedHeadersOut();
  syncDocToSelection(false);
  const Comments& comments = selectionToCPDAnnotVector({.expandHeaders = false});
  if (comments.size() != 1) return;
  // A reply has no place of its own on the page.
  CPDAnnot* const shown = CHVPanelAnnotItem::of(comments.front())->threadRoot().getData();
  HVScrollToCPDAnnot(HavrView::pageViewOf(getHVDoc()), shown, false);
}

void CHVAnnotPanelHandler::syncDocToSelection(bool expandHeaders) {
  // Selecting on the pages reports back to this class. The flag stops that report, and also a
  // second run inside this one.
  if (isSelecting_) return;
  const Temporarily selecting(isSelecting_, true);
  // A check still waiting from an earlier clearing would carry the old page selection back into
  // the list.
  HavrView::unregisterIdle(&DoSelectionChangedOnIdle, this);
  const HVDoc document = getHVDoc();
  if (HavrView::selectionType(document) != Authoring_K) HavrView::clearSelection(document, true);
  std::vector<PDAnnot> onPages = selectedPDAnnots(document), inList;
  for (const CPDAnnot* annot : selectionToCPDAnnotVector({.expandHeaders = expandHeaders, .withGroups = true}))
    inList.push_back(annot->getAnnot());
  // Sorted here by annotation, because onlyIn() needs it and the comments were sorted by their own
  // pointers.
  std::ranges::sort(onPages);
  std::ranges::sort(inList);
  // Only the difference is touched: with A and B selected on the pages and B and C in the list, A
  // is deselected, C selected, and B left alone. Either part may be empty, and then front() must
  // not be called.
  const std::vector<PDAnnot> going = onlyIn(onPages, inList), coming = onlyIn(inList, onPages);
  if (!going.empty()) deselectAnnotations(document, going.data(), int32_t(going.size()));
  if (!coming.empty())
    selectAnnotations(document, PDModel::annotationPageNumber(coming.front()), coming.data(), int32_t(coming.size()));
}

// --- The list follows the pages --------------------------------------------------------------------------

void CHVAnnotPanelHandler::pageSelectionChanged(HVDoc document) {
  // Ignores other documents, and changes that this class is just making itself.
  if (document != getHVDoc() || isSelecting_) return;
  const Update update(*this);
  // Only noted here. The end of the outermost Update calls syncToDocSelection(), so several
  // changes within one update are followed once.
  pageSelectionIsNews_ = true;
}

// Most often another selection follows at once; then the list changes only once. But who clears it to end all typing,
// such as a publish, reads the comments right afterwards.
void CHVAnnotPanelHandler::pageSelectionWillBeCleared(HVDoc document) {
  if (document != getHVDoc() || isSelecting_) return;
  // During an undo nothing is written, as that would be a new change in the middle of it.
  if (!HavrView::isUndoing(document)) writeTextsSoFar();
  // If no new selection follows, the idle call lets the list drop its selection, too.
  HavrView::registerIdle(&DoSelectionChangedOnIdle, this, 0);
}

void CHVAnnotPanelHandler::DoSelectionChangedOnIdle(void* data) {
  // Idle procedures stay registered until they are removed, so this one removes itself first and
  // runs once. The pair of procedure and handler has to match the one registered.
  HavrView::unregisterIdle(&DoSelectionChangedOnIdle, data);
  auto& handler = *static_cast<CHVAnnotPanelHandler*>(data);
  handler.pageSelectionChanged(handler.getHVDoc());
}

void CHVAnnotPanelHandler::syncToDocSelection() {
  const Comments onPages = hvDocSelectionToCPDAnnotVector(getHVDoc());
  // Equal selections end the exchange between list and pages here. Both sides have to be sorted
  // alike for this, and the binary search below relies on that order as well.
  if (onPages == selectionToCPDAnnotVector({.expandHeaders = false, .withGroups = true})) return;
  // A comment selected on the page may have no row yet.
  addComments(onPages);
  for (CHVPanelItem* row : selectedRows())
    if (!std::ranges::binary_search(onPages, row->getData())) row->setSelected(false);
  const CHVPanelItem* shown = nullptr;  // one that has just been selected, if there is any
  for (CPDAnnot* annot : onPages) {
    CHVPanelItem* const row = CHVPanelAnnotItem::of(annot);
    // Still without a row when the filter keeps it out of the list.
    if (!row) continue;
    // Has to come before setSelected(), which would hide that the row is new. The first row is a
    // fallback and each newly selected one replaces it: with A selected before and B and C new, C
    // is scrolled to.
    if (!shown || !row->isSelected()) shown = row;
    row->setSelected(true);
  }
  if (shown) scrollToPanelItem(getPanelView(), shown->item());
}

// What the toolbar and the menus of the comments list do. Each command tests the rights again when it runs.
#include "plugin/core/CLazyAtom.h"
#include "plugin/core/Temporarily.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/model/ChangeComments.h"
#include "plugin/model/StateModels.h"
#include "plugin/model/scanner/CAnnotScannerMgr.h"
#include "plugin/reports/commands/SummarizeCommand.h"
#include "plugin/review/exchange/FormsGlue.h"
#include "plugin/ui/comments/CAlert.h"
#include "plugin/ui/comments/CommentSelection.h"
#include "plugin/ui/comments/CommentTips.h"
#include "plugin/ui/comments/NewComments.h"
#include "plugin/ui/panel/CHVAnnotPanelHandler.h"
#include "plugin/ui/panel/PanelTexts.h"
#include "plugin/ui/panel/rows/CHVPanelAnnotItem.h"
#include "plugin/viewer/HVDocQueries.h"
#include "resources/strings/comments-list.h"

namespace {

// The states come by annotation, not by handle: a change may end other comments, and an alert lets anything happen.
void setStates(PDDoc document, HSAtom modelName, const std::map<PDAnnot, HSAtom>& states) {
  // A model that the document does not know leaves everything unchanged.
  const CHVActionHandler* const model = findStateModel(document, modelName);
  if (!model) return;
  std::vector<PDAnnot> annotations;
  for (const auto& [annotation, state] : states) annotations.push_back(annotation);
  // states.at throws for an annotation that is not a key, so the list given to ChangeComments has
  // to be made from the same map.
  ChangeComments(document, annotations, [&](CPDAnnot& annot) { model->setState(&annot, states.at(annot.getAnnot())); });
}

}  // namespace

void CHVAnnotPanelHandler::sortExecute(CommentSorting sorting) {
  // Read before the sorting is moved away in the next line. The warning itself comes last, as an
  // alert may end the handler.
  const bool warns = sorting.type != SortType::kSortByMarked;
  setSorting(std::move(sorting));
  if (warns) showSortWarning();
}

// Called before each command: writes what was typed, and lists all comments if a header is selected, which stands for
// those below it.
void CHVAnnotPanelHandler::prepareCommand() {
  endEdit(Writing::kNow);
  // Comments that still wait for idle time have no rows yet, and a command on their header would
  // miss them.
  if (std::ranges::any_of(selectedRows(),
                          [](const CHVPanelItem* row) { return row->getType() == CHVPanelItem::kSort; }))
    listAllNow();
}

void CHVAnnotPanelHandler::replyExecute() {
  endEdit(Writing::kNow);
  if (!hasReplyableSelection()) {
    // Explains the refusal only if one comment is selected and comments may be added, so that the
    // comment itself is the reason. Otherwise the command ends silently.
    if (singleSelection() && mayAddComments()) CAlert::Message(getHVDoc(), IDS_PANEL_TAKES_NO_REPLIES);
    return;
  }
  // Taken before the reply is added, because the selection is only good until something changes.
  const PDAnnot answered = singleSelection()->getAnnot();
  const CSmartPDPage page = singleSelection()->getPDPage();
  PDAnnot reply;
  {
    // While isSelecting_ is set, the list and the pages do not follow each other's selection. The
    // braces end the undoable block, and with it the update it holds open, before editContents
    // looks for the new row.
    const Temporarily selecting(isSelecting_, true);
    const CPDUndoableBlock block(pdDoc_);
    reply = AddReplyAnnot(HavrView::pageViewOf(getHVDoc()), page, answered);
  }
  editContents(commentOf(reply));
}

// --- Review states and checkmarks --------------------------------------------------------------------------

void CHVAnnotPanelHandler::setStatusExecute(HSAtom model, HSAtom state) {
  prepareCommand();
  if (!hasAppendableAnnotSelection()) return;
  std::map<PDAnnot, HSAtom> states;
  for (const CPDAnnot* annot : selectionToCPDAnnotVector({.withGroups = true})) states[annot->getAnnot()] = state;
  setStates(pdDoc_, model, states);
  const std::vector<CHVPanelItem*> rows = selectedRows();
  // Scrolling is only for a single open row that has something below it.
  if (rows.size() != 1 || !rows.front()->isOpen() || !rows.front()->firstChild()) return;
  // The row itself comes second, so if both do not fit, it is the one that is shown.
  for (const CHVPanelItem* row : {rows.front()->firstChild(), rows.front()})  // the new status, too
    HavrViewUserInterface::scrollToPanelItem(getPanelView(), row->item());
}

bool CHVAnnotPanelHandler::setStatusMarked(HSAtom model, HSAtom state) {
  const CHVActionHandler* const known = findStateModel(pdDoc_, model);
  return known && singleSelection() && known->isStateSet(singleSelection(), state);
}

bool CHVAnnotPanelHandler::isMarked(const CPDAnnot& annot) {
  // The name serves twice: as that of the model, and as that of the state within it.
  const CHVActionHandler* const model = findStateModel(annot.getDoc(), Marked_K);
  return model && model->isStateSet(&annot, Marked_K);
}

void CHVAnnotPanelHandler::markedToggleSelection() {
  prepareCommand();
  markedToggle(selectionToCPDAnnotVector({}));
}

// A group has one row, and so one mark.
void CHVAnnotPanelHandler::markedToggle(const Comments& comments) {
  if (comments.empty() || !mayAddComments()) return;
  std::map<PDAnnot, HSAtom> states;
  // Each comment given is toggled by its own mark, and its group follows it. With A marked, and B
  // unmarked in a group with C, A becomes unmarked while B and C become marked. All of this is
  // worked out before endEdit, since the comments may be the cached selection, which a change
  // would drop.
  for (const CPDAnnot* annot : comments)
    for (const CPDAnnot* member : groupMembersOf(*annot))
      states[member->getAnnot()] = isMarked(*annot) ? Unmarked_K : Marked_K;
  // Kept in a local so that, after the information has been shown, the document can be tested
  // without asking the handler for it.
  const HVDoc document = getHVDoc();
  endEdit(Writing::kNow);
  showCheckmarkInfo();
  if (HavrView::documentIsLive(document)) setStates(pdDoc_, Marked_K, states);
}

// --- Opening and closing rows --------------------------------------------------------------------------------

void CHVAnnotPanelHandler::setSelectionOpen(bool open) {
  if (CHVPanelItem* const row = CHVPanelAnnotItem::of(singleSelection())) row->setOpen(open);
}

void CHVAnnotPanelHandler::setAllOpen(bool open) {
  // Comments still waiting are listed first, or they would be left out. The update then has the
  // host lay out the tree once for all rows.
  listAllNow();
  const Update update(*this);
  forEachRowBelow(nullptr, [open](CHVPanelItem& row) { row.setOpen(open); });
}

// --- Others ----------------------------------------------------------------------------------------------------

bool CHVAnnotPanelHandler::exportEnabled() {
  return hasAnnotSelection() && HavrView::documentPermits(getHVDoc(), kPermAnnotations, kPermExport);
}

void CHVAnnotPanelHandler::exportExecute() {
  prepareCommand();
  if (!exportEnabled()) return;
  Comments withStates = selectionToCPDAnnotVector({.withGroups = true});
  // The loop runs over a copy, because appending to the vector it walks would invalidate its
  // iterators. Two comments, the first with three states, give five entries to export.
  for (const CPDAnnot* annot : Comments(withStates))
    std::ranges::copy(CHVActionHandler::getStates(annot), std::back_inserter(withStates));
  ExportSelectedNotes(getHVDoc(), withStates);
}

void CHVAnnotPanelHandler::propertiesExecute() {
  prepareCommand();
  // Brings the selection on the pages in line with the list, headers expanded to their comments,
  // before the properties are shown.
  syncDocToSelection(true);
  HavrViewUserInterface::showPanelSelectionProperties(getPanelView());
}

// A document in a browser may still lack pages, so it cannot be summarized.
bool CHVAnnotPanelHandler::summEnabled() {
  return getHVDoc() && !HavrView::isInBrowser(getHVDoc()) && MarqelDocAllowsSummarize(pdDoc_);
}

void CHVAnnotPanelHandler::summExecute(bool prints) { MarqelSummarize(prints); }

bool CHVAnnotPanelHandler::scanEnabled() {
  // Offered only in a browser, and not while a scan of this document is already running.
  return !CAnnotScannerScanningPDDoc(pdDoc_) && HavrView::isInBrowser(getHVDoc());
}

void CHVAnnotPanelHandler::scanExecute() { CAnnotScannerUserScanPDDoc(pdDoc_); }

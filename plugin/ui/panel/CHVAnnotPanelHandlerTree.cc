// Which rows the comments list has, and where they stand.
//
// Threads may be ten thousand replies deep, so that nothing here recurses or climbs a whole thread for each of its
// comments. They have no cycles: the host takes one link of a cycle for absent.
#include <algorithm>
#include <chrono>
#include <ranges>

#include "host/api/CoreTool.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/model/StateModels.h"
#include "plugin/model/scanner/CAnnotScannerMgr.h"
#include "plugin/ui/comments/CommentSelection.h"
#include "plugin/ui/framework/CHVCursor.h"
#include "plugin/ui/panel/CHVAnnotPanelHandler.h"
#include "plugin/ui/panel/PanelTexts.h"
#include "plugin/ui/panel/rows/CHVPanelAnnotItem.h"
#include "plugin/ui/panel/rows/CHVPanelStateItem.h"
#include "plugin/ui/panel/rows/CHVPanelStatusItem.h"
#include "plugin/ui/panel/rows/CHVPanelTextItem.h"
#include "resources/strings/comments-list.h"

namespace {

using Comments = CHVAnnotPanelHandler::Comments;

constexpr std::chrono::milliseconds kSlice{15};
constexpr std::size_t kCommentsAtOnce = 100;

bool isHidden(const CPDAnnot& annot) { return PDModel::annotationFlags(annot.getAnnot()) & kAnnotHidden; }

bool isStateAnnot(const CPDAnnot& annot) {
  if (annot.getSubtype() != Text_K) return false;
  CAgg params = annot.getParams({state_K, stateModel_K});
  return !params[state_K].toEStr().isEmpty() && !params[stateModel_K].toEStr().isEmpty();
}

CPDAnnot* answeredBy(const CPDAnnot& annot) {
  return CHVPanelAnnotItem::answersComment(annot) ? annot.getInReplyTo() : nullptr;
}

// A review state answers the state before it, the first one the comment. Null when that is gone.
CPDAnnot* commentAbove(const CPDAnnot& annot) {
  CPDAnnot* above = answeredBy(annot);
  while (above && !CHVPanelAnnotItem::of(above) && isStateAnnot(*above)) above = answeredBy(*above);
  return above;
}

// Comments with all their replies, each before its own.
class Threads {
 public:
  // Begins with the highest comment above this one that has no row yet.
  void add(CPDAnnot* annot) {
    if (above_.contains(annot)) return;
    for (CPDAnnot* answered; (answered = answeredBy(*annot)) && !CHVPanelAnnotItem::of(answered);) annot = answered;
    const CSmartPDPage page = annot->getPDPage();
    const int32_t pageNumber = annot->getPage();
    std::vector<std::pair<CPDAnnot*, CPDAnnot*>> waiting{{annot, commentAbove(*annot)}};  // the next one last
    while (!waiting.empty()) {
      const auto [next, above] = waiting.back();
      waiting.pop_back();
      if (!next || next->isDying() || !above_.emplace(next, above).second) continue;
      const bool isState = isStateAnnot(*next);
      if (!isState && !isHidden(*next)) comments.push_back(next);
      for (int32_t i = CoreTool::replyCount(page, next->getAnnot()); i-- > 0;) {
        const PDAnnot reply = CoreTool::replyAtIndex(page, next->getAnnot(), i);
        waiting.emplace_back(gCPDAnnotFactory->fromPDAnnot(pageNumber, reply), isState ? above : next);
      }
    }
  }
  CPDAnnot* above(CPDAnnot* annot) const { return above_.at(annot); }

  Comments comments;  // without review states and hidden ones

 private:
  std::unordered_map<CPDAnnot*, CPDAnnot*> above_;
};

// The notes of the states that count, one for each person and model, as their rows stand.
Comments currentStateNotes(const CPDAnnot& annot) {
  Comments notes;
  const Comments states = CHVActionHandler::getStates(&annot);
  if (states.empty()) return notes;
  for (const auto& [name, model] : stateModelsOf(annot.getDoc())) {
    if (model.isHidden()) continue;
    for (const auto& [author, record] : model.currentStateInternal(states)) {
      CPDAnnot* const note = knownComment(record[Annot_K].toPDAnnot());
      if (note && !note->isDying()) notes.push_back(note);
    }
  }
  std::ranges::reverse(notes);
  return notes;
}

// The one child of a comment's row that is its state or holds its states; null when it has none.
CHVPanelItem* statesRowOf(const CHVPanelAnnotItem& row) {
  CHVPanelItem* const first = row.firstChild();
  return first && first->getType() != CHVPanelItem::kAnnot ? first : nullptr;
}

Comments notesShownBy(const CHVPanelItem* states) {
  if (states && states->getData()) return {states->getData()};
  Comments notes;
  for (const CHVPanelItem* row = states ? states->firstChild() : nullptr; row; row = row->nextSibling())
    notes.push_back(row->getData());
  return notes;
}

template <class Row, class... Arguments>
Row& insertRow(HVPanelItemType position, CHVPanelItem* relative, Arguments&&... arguments) {
  auto row = std::make_unique<Row>(std::forward<Arguments>(arguments)...);
  row->insert(position, relative);
  return *row.release();
}

}  // namespace

// --- Updates ---------------------------------------------------------------------------------------------

CHVAnnotPanelHandler::Update::~Update() {
  guarded([this] { handler_.endUpdate(); });
}

void CHVAnnotPanelHandler::beginUpdate() {
  HavrViewUserInterface::suspendPanelUpdates(getPanelView());
  updateDepth_++;
}

void CHVAnnotPanelHandler::endUpdate() {
  if (updateDepth_ == 0) return;  // it began before the list was shown
  if (updateDepth_ == 1) {
    guarded([this] {
      refreshChanged();
      refreshNotices();
      if (std::exchange(treeChanged_, false))
        for (CHVPanelItem* row : rowsWithViews_) row->childrenChanged();
      if (std::exchange(pageSelectionIsNews_, false)) syncToDocSelection();
    });
    if (!savedComments_.empty()) savedComments_ = {};
  }
  updateDepth_--;
  HavrViewUserInterface::resumePanelUpdates(getPanelView());
}

void CHVAnnotPanelHandler::refreshNotices() {
  const auto keep = [this](CHVPanelItem*& row, bool isWanted, StrIDS text, HVBrush background) {
    if (row && !isWanted) removeItem(*row);
    if (!row && isWanted)
      row = &insertRow<CHVPanelPropertyItem>(kPanelFirstChild, nullptr, *this, localized(text), background);
  };
  const bool isFiltered = gCPDAnnotFilter->isFilterSet(pdDoc_) || gCPDAnnotFilter->isEmptyRule(pdDoc_);
  const bool isAwaiting = isAwaitingFirstComment();
  keep(filteredItem_, isFiltered, IDS_PANEL_COLLAB_NUM_COMMENTS_FILTERED, kBrushStripe);
  keep(emptyPanelItem_, !isFiltered && headers_.empty() && !isAwaiting, IDS_PANEL_NO_COMMENTS, kBrushList);
  if (isAwaiting) addOnIdle();
}

// A list that is empty while the document is still being read does not say that there are no comments.
bool CHVAnnotPanelHandler::isAwaitingFirstComment() const {
  return headers_.empty() && (!pendingComments_.empty() || CAnnotScannerScanningPDDoc(pdDoc_));
}

// --- Sorting ---------------------------------------------------------------------------------------------

void CHVAnnotPanelHandler::setSorting(CommentSorting sorting) {
  if (sorting == sorting_) return;
  rebuild(std::move(sorting));
  const HVPanelItem first = HavrViewUserInterface::nextPanelItem(getPanelView(), {});
  if (first && selectedRows().empty()) HavrViewUserInterface::scrollToPanelItem(getPanelView(), first);
}

void CHVAnnotPanelHandler::rebuild(CommentSorting sorting) {
  guarded([this] { endEdit(Writing::kNow); });
  const CHVCursor waiting;
  const Update update(*this);
  HavrViewUserInterface::removePanelItem(getPanelView(), {});
  if (sorting != sorting_) savedHeaders_.clear();
  sorting_ = std::move(sorting);
  pendingComments_ = {};
  changedComments_ = {};
  leftBehind_ = {};
  staying_ = {};
  addComments(gCPDAnnotFactory->getAnnotVector(pdDoc_));
}

void CHVAnnotPanelHandler::filterChanged(CPDFilterCategory category, PDDoc document) {
  if (category == CPDFilterCategory::kFilterList && (!document || document == pdDoc_)) resort();
}

// --- Adding rows -------------------------------------------------------------------------------------------

bool CHVAnnotPanelHandler::care(const CPDAnnot* annot) const { return annot->getDoc() == pdDoc_; }

CHVPanelAnnotItem* CHVAnnotPanelHandler::getPanelItemForAnnot(CPDAnnot* annot) {
  if (annot && !CHVPanelAnnotItem::of(annot)) {
    const Update update(*this);
    addComments({annot});
  }
  return CHVPanelAnnotItem::of(annot);
}

// Lists each comment with those that it answers and with its replies, as far as they are for the list.
void CHVAnnotPanelHandler::addComments(const Comments& comments) {
  Threads threads;
  for (CPDAnnot* annot : comments)
    if (care(annot) && !annot->isDying() && !CHVPanelItem::of(annot) && annot->getPage() >= 0)
      guarded([&] { threads.add(annot); });
  gCPDAnnotFilter->keep(CPDFilterCategory::kFilterList, threads.comments);
  for (CPDAnnot* annot : threads.comments) guarded([&] { addCPDAnnot(annot, threads.above(annot)); });
}

void CHVAnnotPanelHandler::addCPDAnnot(CPDAnnot* annot, CPDAnnot* answered) {
  CHVPanelAnnotItem* const answeredRow = CHVPanelAnnotItem::of(answered);
  if (CHVPanelItem* const listed = CHVPanelItem::of(annot)) {  // as a reply whose comment has just come back
    if (listed->getType() == CHVPanelItem::kAnnot && (!answeredRow || listed->parent() == answeredRow)) return;
    removeItem(*listed);
  }
  const CommentPlace place = CommentPlace::of(*annot, sorting_.type);
  CHVPanelItem& parent =
      answeredRow ? static_cast<CHVPanelItem&>(*answeredRow) : getHeader(CommentGroup::of(*annot, sorting_));
  auto& row = *new CHVPanelAnnotItem(*this, annot, parent, place);
  treeChanged_ = true;
  selection_ = {};
  if (const auto saved = savedComments_.find(annot); saved != savedComments_.end()) {
    row.setOpen(saved->second.isOpen);
    row.setSelected(saved->second.isSelected);
  } else if (HavrViewUserInterface::annotationIsSelected(getHVDoc(), annot->getAnnot())) {
    pageSelectionIsNews_ = true;  // it has left its group, which was selected as a whole, or was hidden
  }
  if (answeredRow) openForNewChild(*answeredRow);
  refreshStateItems(row);
}

void CHVAnnotPanelHandler::openForNewChild(CHVPanelAnnotItem& row) {
  if (!savedComments_.contains(row.getData())) row.setOpen(true);
}

CHVPanelSortItem& CHVAnnotPanelHandler::getHeader(const CommentGroup& group) {
  if (const auto known = headers_.find(group); known != headers_.end()) return *known->second;
  const auto next = headersInOrder_.upper_bound(group);
  const bool isLast = next == headersInOrder_.end();
  auto& header = insertRow<CHVPanelSortItem>(isLast ? kPanelLastChild : kPanelBefore, isLast ? nullptr : next->second,
                                             *this, group);
  headers_.emplace(group, &header);
  headersInOrder_.emplace_hint(next, group, &header);
  const auto saved = savedHeaders_.find(group);
  header.setOpen(saved != savedHeaders_.end() ? saved->second : sorting_.type == SortType::kSortByPage);
  return header;
}

void CHVAnnotPanelHandler::refreshStateItems(CHVPanelAnnotItem& row) {
  const Comments notes = currentStateNotes(*row.getData());
  CHVPanelItem* const states = statesRowOf(row);
  if (notes == notesShownBy(states) &&
      (!states || (states->getType() == CHVPanelItem::kStatus) == (notes.size() > 1))) {
    for (CPDAnnot* note : notes) CHVPanelItem::of(note)->refresh();
    return;
  }
  if (states) removeItem(*states);
  if (notes.empty()) return;
  const bool areSeveral = notes.size() > 1;
  CHVPanelItem* parent = &row;
  if (areSeveral) {
    parent = &insertRow<CHVPanelStatusItem>(kPanelFirstChild, &row, *this);
    parent->setOpen(true);
  }
  for (CPDAnnot* note : notes | std::views::reverse) {
    if (CHVPanelItem* const elsewhere = CHVPanelItem::of(note)) removeItem(*elsewhere);
    insertRow<CHVPanelStateItem>(kPanelFirstChild, parent, *this, note, areSeveral);
  }
  treeChanged_ = true;
  openForNewChild(row);
}

// Removes the row with all below it, and with its header when that has no other comment.
void CHVAnnotPanelHandler::removeItem(CHVPanelItem& row) {
  CHVPanelItem* const parent = row.parent();
  HavrViewUserInterface::removePanelItem(getPanelView(), row.item());
  if (parent && parent->getType() == CHVPanelItem::kSort && parent->commentRows().empty())
    HavrViewUserInterface::removePanelItem(getPanelView(), parent->item());
}

// --- Following the comments ----------------------------------------------------------------------------------

void CHVAnnotPanelHandler::didInternAnnot(CPDAnnot* annot) {
  if (!care(annot)) return;
  pendingComments_.add(annot);
  addOnIdle();
}

void CHVAnnotPanelHandler::didAddAnnot(CPDAnnot* annot) {
  if (!care(annot) || annot->isDying()) return;
  const Update update(*this);
  changedComments_.add(annot);
  for (CPDAnnot* member : groupMembersOf(*annot)) changedComments_.add(member);  // it may be back to lead them
}

// A new reply or state is told to every comment above it, as a change of "refType" without a value.
void CHVAnnotPanelHandler::paramsDidChange(CPDAnnot* annot, const CAgg& change) {
  if (!care(annot) || annot->isDying()) return;
  const CAgg::HSAtomMap* const keys = change.getIf<CAgg::kHSAtomMap>();
  const bool isOfReplies = keys && keys->size() == 1 && keys->contains(refType_K);
  if (isOfReplies && !CHVPanelAnnotItem::of(annot)) return didInternAnnot(annot);
  const Update update(*this);
  if (editedRow_ && editedRow_->getData() == annot && !isWritingText_)
    editedRow_->followText(HavrView::isUndoing(getHVDoc()));
  changedComments_.add(annot);
}

void CHVAnnotPanelHandler::willDie(CPDAnnot* annot) {
  if (!care(annot)) return;
  pendingComments_.remove(annot);
  changedComments_.remove(annot);
  leftBehind_.remove(annot);
  staying_.remove(annot);
  savedComments_.erase(annot);
  selection_ = {};
  for (CPDAnnot* member : groupMembersOf(*annot))  // the others are listed when their first one goes
    if (member != annot && !member->isDying()) leftBehind_.add(member);
  if (CHVPanelAnnotItem* const row = CHVPanelAnnotItem::of(annot)) {
    for (const auto& [place, reply] : row->commentRows()) leftBehind_.add(reply->getData());
  } else if (CPDAnnot* const comment = commentAbove(*annot)) {
    leftBehind_.add(comment);
  }
  if (CHVPanelItem* const row = CHVPanelItem::of(annot)) removeItem(*row);
  addOnIdle();
}

void CHVAnnotPanelHandler::didDie(CPDAnnot*) {
  if (leftBehind_.empty() || !HavrView::documentIsLive(getHVDoc())) return;
  const Update update(*this);
  for (CPDAnnot* annot : leftBehind_.take(SIZE_MAX)) changedComments_.add(annot);
}

void CHVAnnotPanelHandler::refreshChanged() {
  while (!changedComments_.empty()) {
    Comments unlisted;
    for (CPDAnnot* annot : changedComments_.take(SIZE_MAX)) {
      guarded([&] {
        if (CHVPanelAnnotItem* const row = CHVPanelAnnotItem::of(annot)) {
          refreshCPDAnnot(*row);
        } else if (CPDAnnot* const comment = isStateAnnot(*annot) ? commentAbove(*annot) : nullptr) {
          changedComments_.add(comment);
        }
      });
      if (!CHVPanelItem::of(annot)) unlisted.push_back(annot);
    }
    addComments(unlisted);
  }
}

// Whoever judges a comment goes on with it: its row stays while it or one below it is selected. A selected header does
// not hold it: what is done to "Unchecked" is not meant for a comment that has just been checked. Among the pages it
// goes along at once when somebody moves the comment.
bool CHVAnnotPanelHandler::staysForNow(const CHVPanelAnnotItem& row) {
  if (sorting_.type == SortType::kSortByPage) return false;
  bool isSelected = row.isSelected();
  forEachRowBelow(&row, [&](const CHVPanelItem& below) { isSelected |= below.isSelected(); });
  if (isSelected) staying_.add(row.getData());
  return isSelected;
}

// A row that no longer stands where it should is removed; whoever called lists its comment anew.
void CHVAnnotPanelHandler::refreshCPDAnnot(CHVPanelAnnotItem& row) {
  CPDAnnot* const annot = row.getData();
  const auto hasItsParent = [&] {
    if (const CHVPanelAnnotItem* const answered = CHVPanelAnnotItem::of(commentAbove(*annot)))
      return row.parent() == answered;  // the filter treats a reply as it treats its comment
    return row.parent()->getType() == CHVPanelItem::kSort &&
           gCPDAnnotFilter->should(CPDFilterCategory::kFilterList, annot) &&
           (static_cast<CHVPanelSortItem*>(row.parent())->group() == CommentGroup::of(*annot, sorting_) ||
            staysForNow(row));
  };
  const bool isGroupMember = answeredBy(*annot) && annot->getParam(refType_K).toHSAtom() == Group_K;
  if (annot->getPage() >= 0 && !isHidden(*annot) && !isGroupMember &&
      row.isReply() == CHVPanelAnnotItem::answersComment(*annot) && hasItsParent() &&
      (row.takePlace(CommentPlace::of(*annot, sorting_.type)) || staysForNow(row))) {
    refreshStateItems(row);
    row.refresh();
    selection_ = {};  // the members of its group may be others now
    return;
  }
  // Replies on its page are listed with it. Others stay where they are when it goes, and lose their row, too.
  for (const auto& [place, reply] : row.commentRows())
    if (reply->getData()->getPage() != annot->getPage()) changedComments_.add(reply->getData());
  removeItem(row);
}

// --- Idle time -----------------------------------------------------------------------------------------------

// Call it before you do something with all comments, or with all below a header.
void CHVAnnotPanelHandler::listAllNow() {
  if (CAnnotScannerFinishedPDDoc(pdDoc_) && pendingComments_.empty()) return;
  const CHVCursor waiting;
  const Update update(*this);
  CAnnotScannerSyncScanPDDoc(pdDoc_);
  addComments(pendingComments_.take(SIZE_MAX));
}

void CHVAnnotPanelHandler::addOnIdle() { HavrView::registerIdle(&DoAddAnnotsOnIdle, this, 0); }

void CHVAnnotPanelHandler::DoAddAnnotsOnIdle(void* handler) {
  static_cast<CHVAnnotPanelHandler*>(handler)->addQueuedForAWhile();
}

void CHVAnnotPanelHandler::addQueuedForAWhile() {
  HavrView::unregisterIdle(&DoAddAnnotsOnIdle, this);
  const Update update(*this);
  for (CPDAnnot* annot : staying_.take(SIZE_MAX)) changedComments_.add(annot);
  refreshChanged();
  const auto deadline = std::chrono::steady_clock::now() + kSlice;
  do {
    addComments(pendingComments_.take(kCommentsAtOnce));
  } while (!pendingComments_.empty() && std::chrono::steady_clock::now() < deadline);
  if (!pendingComments_.empty()) addOnIdle();
}

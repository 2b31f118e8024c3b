/*
 * Ties one panel of the host to the rows of a document's comments list. The host's items carry a
 * CHVPanelItem as client data; callbacks look it up and hand the event to it, and freeItem deletes
 * it. The constructor queues the comments, starts listening and lists a first batch; the
 * destructor goes the other way. Selection changes and removed rows drop the cached selection_,
 * and text being edited is written at once or later, depending on whether rows may move during the
 * call.
 */
#include "plugin/ui/panel/CHVAnnotPanelHandler.h"

#include <algorithm>

#include "host/api/Notifications.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/core/PluginIdentity.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/ui/panel/rows/CHVPanelAnnotItem.h"
#include "plugin/ui/panel/rows/CHVPanelTextItem.h"

namespace {

constexpr int32_t kClosedCommentHeight = 44;
constexpr int32_t kOpenCommentHeight = 88;
constexpr int32_t kLineHeight = 26;
constexpr int32_t kRowWidth = 400;
constexpr int32_t kBeforeOthers = -100;

CHVAnnotPanelHandler& self(void* handler) { return *static_cast<CHVAnnotPanelHandler*>(handler); }

// Name and size come as one pair, so that prefWasSet can compare both at once.
std::pair<std::string, double> currentListFont() {
  CHSText name;
  double size = 0;
  HavrViewUserInterface::listFont(name.get(), &size);
  return {name.utf8(), size};
}

}  // namespace

// The comments come in idle time, the first page first, so that the first rows show at once however many there are.
CHVAnnotPanelHandler::CHVAnnotPanelHandler(HVPanelView panel)
    : CHVPanelHandler(panel), pdDoc_(HavrView::modelDocumentOf(getHVDoc())), listFont_(currentListFont()) {
  std::vector<std::pair<int32_t, CPDAnnot*>> byPage;
  for (CPDAnnot* annot : gCPDAnnotFactory->getAnnotVector(pdDoc_)) byPage.emplace_back(annot->getPage(), annot);
  // Only the page is compared, and a stable sort keeps the factory's order within a page. Comments
  // a, b, c, d on pages 2, 0, 2, 0 are queued as b, d, a, c.
  std::ranges::stable_sort(byPage, {}, [](const auto& entry) { return entry.first; });
  for (const auto& [page, annot] : byPage) pendingComments_.add(annot);
  listen(true);
  pageSelectionIsNews_ = true;
  guarded([this] { addQueuedForAWhile(); });
}

CHVAnnotPanelHandler::~CHVAnnotPanelHandler() {
  // Listening ends first, so that the writing below is not reported back to a handler that is
  // going. The text is written with kNow, because a later call would be cancelled at the end.
  listen(false);
  guarded([this] { endEdit(Writing::kNow); });
  guarded([this] { HavrViewUserInterface::removePanelItem(getPanelView(), {}); });
  // These come last: the steps above may still have registered one of them, for instance when
  // freeItem ends an edit with kLater, and each holds this handler's address.
  for (auto* call : {&DoAddAnnotsOnIdle, &DoSelectionChangedOnIdle, &EditCommitDoIt})
    HavrView::unregisterIdle(call, this);
}

CHVAnnotPanelHandler* CHVAnnotPanelHandler::getCHVAnnotPanelHandler(HVDoc document) {
  // The cast relies on CHVAnnotPanelHandlerInit, whose panel of this name creates handlers of this
  // class only.
  return static_cast<CHVAnnotPanelHandler*>(
      fromPanelView(HavrViewUserInterface::panelOfDocument(document, AnnotManager_K)));
}

// Starting and stopping share one list of notifications, so that one added here is also ended. The
// observers above need a line in both branches.
void CHVAnnotPanelHandler::listen(bool start) {
  if (start) {
    gCPDAnnotFactory->addOmniObserver(this);
    gCPDAnnotFactory->addObserver(this);
    gCPDAnnotFilter->addObserver(this);
    gCHVPrefMgr->addObserver(this);
    gCHVReviewRules->addObserver(this);
  } else {
    gCPDAnnotFactory->removeOmniObserver(this);
    gCPDAnnotFactory->removeObserver(this);
    gCPDAnnotFilter->removeObserver(this);
    gCHVPrefMgr->removeObserver(this);
    gCHVReviewRules->removeObserver(this);
  }
  // A lambda without captures turns into the same function address at each call, so stopListening
  // names the very function that listen was given.
  const auto hear = [&](const auto& notification, auto* handler, int32_t priority = 0) {
    start ? notification.listen(gExtensionID, handler, this, priority)
          : notification.stopListening(gExtensionID, handler, this);
  };
  const auto itemChanged =
      +[](HVDoc document, HSAtom, void*, void*, void* handler) { self(handler).pageSelectionChanged(document); };
  hear(Notifications::itemWasAddedToSelection, itemChanged);
  hear(Notifications::itemWasRemovedFromSelection, itemChanged);
  hear(
      Notifications::selectionWasSet,
      +[](HVDoc document, HSAtom, void*, void* handler) { self(handler).pageSelectionChanged(document); });
  hear(
      Notifications::selectionWillBeCleared,
      +[](HVDoc document, HSAtom, void*, void* handler) { self(handler).pageSelectionWillBeCleared(document); });
  // Text still being typed has to be in the document before it is saved. The notification comes
  // for other documents as well, hence the test.
  hear(
      Notifications::modelDocumentWillBeSaved,
      +[](PDDoc document, const PDSaveParameters*, void* handler) {
        if (document == self(handler).pdDoc_) self(handler).writeTextsSoFar();
      },
      kBeforeOthers);
}

void CHVAnnotPanelHandler::prefWasSet(const CEStr&) {
  // Whichever preference was set, the font is read again and the old one compared with it. A
  // change from size 9 to 11 refreshes the rows; any other preference costs only the comparison.
  if (const auto font = currentListFont(); std::exchange(listFont_, font) != font) refreshRows();
}

// The review decides who may change which comment.
void CHVAnnotPanelHandler::reviewChanged(HVDoc document) {
  if (document == getHVDoc()) refreshRows();
}

void CHVAnnotPanelHandler::refreshRows() {
  for (CHVPanelItem* row : rowsWithViews_) row->refresh();
  HavrViewUserInterface::layOutPanelItem(getPanelView(), {});
}

// --- Rows ----------------------------------------------------------------------------------------------

CHVPanelItem* CHVAnnotPanelHandler::getCHVPanelItem(HVPanelItem item) const {
  return item ? static_cast<CHVPanelItem*>(HavrViewUserInterface::panelItemClientData(getPanelView(), item)) : nullptr;
}

void CHVAnnotPanelHandler::forEachRowBelow(const CHVPanelItem* row,
                                           const std::function<void(CHVPanelItem&)>& visit) const {
  using Visitor = std::function<void(CHVPanelItem&)>;
  // The host takes a plain function and one pointer, so the visitor travels as that pointer. The
  // const_cast only fits it to void*; the callback casts it back to const.
  HavrViewUserInterface::enumeratePanelItems(
      getPanelView(), row ? row->item() : HVPanelItem(),
      [](HVPanelView panel, HVPanelItem item, void* visitor) {
        auto* const found = static_cast<CHVPanelItem*>(HavrViewUserInterface::panelItemClientData(panel, item));
        (*static_cast<const Visitor*>(visitor))(*found);
        return true;
      },
      const_cast<Visitor*>(&visit));
}

// Counts at any depth, so the states and replies below a reply are included. A header over one
// comment with two replies and one state gives 1, 2 and 1. Headers and notices count as nothing.
CHVAnnotPanelHandler::Counts CHVAnnotPanelHandler::classifyChildren(const CHVPanelItem* row) const {
  Counts counts;
  forEachRowBelow(row, [&](CHVPanelItem& below) {
    if (below.getType() == CHVPanelItem::kState) counts.states++;
    if (below.getType() == CHVPanelItem::kAnnot)
      (static_cast<CHVPanelAnnotItem&>(below).isReply() ? counts.replies : counts.comments)++;
  });
  return counts;
}

// --- What the host asks and tells ------------------------------------------------------------------------

void CHVAnnotPanelHandler::stateChanged(HVPanelState state, bool value) {
  if (state == kPanelIsShown && !value) endEdit(Writing::kNow);
}

void CHVAnnotPanelHandler::itemStateChanged(HVPanelItem item, HVPanelItemState state) {
  CHVPanelItem& row = *getCHVPanelItem(item);
  // Opening or closing does not change what is selected, so the cached selection is kept.
  if (state == kPanelItemOpen) return row.openStateChanged();
  selection_ = {};
  // Rows in staying_ wait for the selection to leave them; this change may be that moment, but
  // they are moved in idle time, not inside the host's call.
  if (!staying_.empty()) addOnIdle();
  // kLater, since no row may move during the present call.
  if (&row == editedRow_ && !row.isSelected()) endEdit(Writing::kLater);
  row.selectedStateChanged();
}

void CHVAnnotPanelHandler::itemAction(HVPanelItem item) { getCHVPanelItem(item)->execute(); }

bool CHVAnnotPanelHandler::highlightItem(HVPanelItem item) { return !getCHVPanelItem(item)->isNotice(); }

bool CHVAnnotPanelHandler::canOpenItem(HVPanelItem item) { return getCHVPanelItem(item)->canOpen(); }

// The host has let go of the item, so the row is owned here and deleted on return. Before that,
// each member below that still points to it has to be cleared. What is remembered of it lets a
// rebuild bring the row back open or selected as it was.
void CHVAnnotPanelHandler::freeItem(HVPanelItem item) {
  const std::unique_ptr<CHVPanelItem> row(getCHVPanelItem(item));
  treeChanged_ = true;
  selection_ = {};
  if (row.get() == editedRow_) endEdit(Writing::kLater);
  if (row.get() == filteredItem_) filteredItem_ = nullptr;
  if (row.get() == emptyPanelItem_) emptyPanelItem_ = nullptr;
  // A dying comment will not be listed again, and its address must not stay behind as a key.
  if (row->getType() == CHVPanelItem::kAnnot && !row->getData()->isDying())
    savedComments_[row->getData()] = {row->isOpen(), row->isSelected()};
  if (row->getType() == CHVPanelItem::kSort) {
    // The reference points into the row, which lives until the end of the function. Both maps hold
    // the same pointer, so both have to lose it.
    const CommentGroup& group = static_cast<CHVPanelSortItem&>(*row).group();
    savedHeaders_[group] = row->isOpen();
    headers_.erase(group);
    headersInOrder_.erase(group);
  }
}

void CHVAnnotPanelHandler::attachViewToHVPanelItem(HVPanelItem item, HVView view) {
  CHVPanelItem* const row = getCHVPanelItem(item);
  // insert reports false when the row already has a view; the old one is then detached before the
  // new one is attached.
  if (!rowsWithViews_.insert(row).second) row->willDetach();
  row->attach(view);
}

void CHVAnnotPanelHandler::detachViewFromHVPanelItem(HVPanelItem item) {
  CHVPanelItem* const row = getCHVPanelItem(item);
  rowsWithViews_.erase(row);
  row->willDetach();
}

// A closed comment counts as 44, an open one as 88, and headers, states and notices as 26.
int32_t CHVAnnotPanelHandler::estimateItemHeight(HVPanelItem item) {
  const CHVPanelItem& row = *getCHVPanelItem(item);
  if (row.getType() != CHVPanelItem::kAnnot) return kLineHeight;
  return row.isOpen() ? kOpenCommentHeight : kClosedCommentHeight;
}

int32_t CHVAnnotPanelHandler::estimateItemWidth(HVPanelItem) { return kRowWidth; }

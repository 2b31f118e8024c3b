#include "host/view/panels/Panel.h"

#include <unordered_set>
#include <utility>

#include "host/core/InterfaceState.h"

namespace viewer {
namespace {

constexpr int32_t kUsualHeight = 26;
constexpr size_t kMostUnestimated = 10'000;  // beyond that all rows are asked

uint32_t nextSerial() {
  static uint32_t serial = 0;
  return ++serial;
}

}  // namespace

Panel::Panel(HVDoc document, const HVPanelHandler& handler)
    : serial_(nextSerial()), document_(document), handler_(handler) {}

PanelItem& Panel::item(HVPanelItem handle) {
  PanelItem* const found = items_.find(handle);
  if (!found) raise(kErrorBadParameter, "the panel has no such item");
  return *found;
}

void Panel::changed() {
  if (display_ && !isSuspended()) display_->rowsChanged();
}

// Rows that have moved went and came again: the list and the keys follow those that are selected.
void Panel::resume() {
  if (suspensions_ == 1 && hasLostCursor_ && items_.selectedCount() > 0) reveal(items_.selected().front());
  if (suspensions_ > 0) suspensions_--;
  changed();
}

// --- Items ---------------------------------------------------------------------------------------

HVPanelItem Panel::insert(HVPanelItemType position, HVPanelItem relative) {
  PanelItem* const near = relative || position == kPanelBefore ? &item(relative) : nullptr;
  if (near && near->isLeaving) raise(kErrorBadState, "the item is being removed");
  PanelItem* const parent = position == kPanelBefore ? near->parent() : near;
  PanelItem* const before = position == kPanelBefore       ? near
                            : position == kPanelFirstChild ? items_.firstChildOf(near)
                                                           : nullptr;
  const HVPanelItem made = items_.insert(parent, before).handle();
  layOut(made);
  return made;
}

// Removes an item, or all for null. Children are removed before their parent.
void Panel::remove(HVPanelItem handle) {
  if (handle) item(handle);  // raises for a stale one
  HVPanelItem at = handle;
  for (;;) {
    PanelItem* leaf = items_.find(at);
    if (!leaf) leaf = handle ? items_.find(handle) : items_.firstChildOf(nullptr);
    if (!leaf) break;
    while (leaf->firstChild()) leaf = leaf->firstChild();
    at = leaf->handle() == handle ? handle : handleOf(leaf->parent());
    removeLeaf(leaf->handle());
  }
  changed();
  interfaceChanged();
}

void Panel::removeLeaf(HVPanelItem handle) {
  moveCursorOff(item(handle));
  if (!std::exchange(item(handle).isLeaving, true)) {
    if (display_) display_->rowWillGo(handle);
    if (items_.find(handle)) ask(handler_.items->free, handle);
  }
  if (PanelItem* const leaf = items_.find(handle)) items_.remove(*leaf);
}

// After a deletion the keys go on from where the row was.
void Panel::moveCursorOff(const PanelItem& going) {
  if (cursor_ != going.handle()) return;
  const PanelItem* last = &going;
  while (last && !last->nextSibling()) last = last->parent();
  hasLostCursor_ = true;
  cursor_ = handleOf(last ? last->nextSibling() : items_.previous(going));
}

void Panel::setFlag(HVPanelItem handle, HVPanelItemState state, bool value) {
  PanelItem& changing = item(handle);
  if (value == (state == kPanelItemOpen ? changing.isOpen() : changing.isSelected())) return;
  if (state == kPanelItemOpen) {
    items_.setOpen(changing, value);
    layOut(handle);
  } else {
    items_.setSelected(changing, value);
    changed();
    interfaceChanged();
  }
  ask(handler_.items->stateChanged, handle, state);
}

void Panel::reveal(HVPanelItem handle) {
  std::vector<HVPanelItem> closed;
  if (items_.placeOf(item(handle)).isHidden)
    for (const PanelItem* above = item(handle).parent(); above; above = above->parent())
      if (!above->isOpen()) closed.push_back(above->handle());
  for (HVPanelItem above : closed)
    if (items_.find(above)) setFlag(above, kPanelItemOpen, true);
  if (cursor_ != handle) cursor_ = rangeStart_ = handle;
  hasLostCursor_ = false;
  if (display_) display_->reveal(handle);
}

// --- Heights -------------------------------------------------------------------------------------

void Panel::layOut(HVPanelItem handle) {
  if (!handle || unestimated_.size() >= kMostUnestimated) {
    allUnestimated_ = true;
    unestimated_.clear();
  }
  if (!allUnestimated_) unestimated_.push_back(handle);
  changed();
}

void Panel::estimateHeights() {
  std::vector<HVPanelItem> waiting = std::exchange(unestimated_, {});
  if (std::exchange(allUnestimated_, false))
    for (const PanelItem* each = items_.next(nullptr); each; each = items_.next(each))
      waiting.push_back(each->handle());
  for (HVPanelItem handle : waiting) {
    if (!items_.find(handle) || (display_ && display_->hasView(handle))) continue;
    const int32_t height = ask(handler_.items->estimateHeight, handle);
    if (PanelItem* const row = items_.find(handle)) items_.setHeight(*row, height > 0 ? height : kUsualHeight);
  }
}

// --- What a person does --------------------------------------------------------------------------

std::vector<HVPanelItem> Panel::rowsBetween(const PanelItem& one, const PanelItem& other) const {
  const int64_t a = items_.placeOf(one).top, b = items_.placeOf(other).top;
  std::vector<HVPanelItem> rows;
  for (int64_t y = std::min(a, b); y <= std::max(a, b);) {
    const PanelItem* const row = items_.at(y);
    if (!row) break;
    rows.push_back(row->handle());
    y += row->height();
  }
  return rows;
}

void Panel::select(const std::vector<HVPanelItem>& chosen, bool keepsOthers) {
  const auto set = [this](HVPanelItem handle, bool value) {
    if (items_.find(handle)) setFlag(handle, kPanelItemSelected, value);
  };
  if (!keepsOthers) {
    const std::unordered_set<HVPanelItem> staying(chosen.begin(), chosen.end());
    for (HVPanelItem handle : items_.selected())
      if (!staying.contains(handle)) set(handle, false);
  }
  for (HVPanelItem handle : chosen) set(handle, true);
  ask(handler_.selection->didChange);
}

void Panel::choose(HVPanelItem handle, Choice choice) {
  const PanelItem* const row = items_.find(handle);
  if (!row) return;
  cursor_ = handle;
  hasLostCursor_ = false;
  changed();
  const PanelItem* const start = items_.find(rangeStart_);
  if (start && (choice == Choice::kRange || choice == Choice::kAddRange))
    return select(rowsBetween(*start, *row), choice == Choice::kAddRange);
  if (choice == Choice::kPass) return;
  rangeStart_ = handle;
  if (choice != Choice::kToggle) return select({handle}, false);
  setFlag(handle, kPanelItemSelected, !row->isSelected());
  ask(handler_.selection->didChange);
}

void Panel::selectAll() {
  std::vector<HVPanelItem> all;
  for (const PanelItem* each = items_.next(nullptr); each; each = items_.next(each)) all.push_back(each->handle());
  select(all, true);
}

void Panel::selectNone() { select({}, false); }

bool Panel::canOpen(HVPanelItem handle) { return item(handle).firstChild() || ask(handler_.items->canOpen, handle); }

void Panel::deleteSelection() {
  if (ask(handler_.selection->canDelete)) ask(handler_.selection->doDelete);
}

}  // namespace viewer

#include "host/view/panels/ItemTree.h"

#include <algorithm>
#include <utility>

namespace viewer {

PanelItem* ItemTree::find(HVPanelItem handle) {
  return handle && handle.index < slots_.size() && slots_[handle.index].handle_ == handle ? &slots_[handle.index]
                                                                                          : nullptr;
}

PanelItem& ItemTree::insert(PanelItem* parent, PanelItem* before) {
  static uint32_t generation = 0;  // one count for all trees, so that an item of another panel is stale here
  if (freeSlots_.empty()) {
    freeSlots_.push_back(uint32_t(slots_.size()));
    slots_.emplace_back();
  }
  PanelItem& item = slots_[freeSlots_.back()];
  item.handle_ = {freeSlots_.back(), ++generation};
  freeSlots_.pop_back();

  PanelItem::Children& siblings = childrenOf(parent);
  item.parent_ = parent;
  item.depth_ = parent ? parent->depth_ + 1 : 0;
  item.next_ = before;
  item.previous_ = std::exchange(before ? before->previous_ : siblings.last, &item);
  (item.previous_ ? item.previous_->next_ : siblings.first) = &item;

  rows_.insert(item.end_, before ? static_cast<RowSequence::Mark*>(before) : parent ? &parent->end_ : nullptr);
  rows_.insert(item, &item.end_);
  setOpen(item, false);
  return item;
}

void ItemTree::remove(PanelItem& item) {
  PanelItem::Children& siblings = childrenOf(item.parent_);
  (item.previous_ ? item.previous_->next_ : siblings.first) = item.next_;
  (item.next_ ? item.next_->previous_ : siblings.last) = item.previous_;
  rows_.remove(item);
  rows_.remove(item.end_);
  if (item.isSelected_) selected_.erase(&item);
  freeSlots_.push_back(item.handle_.index);
  item = PanelItem();
}

void ItemTree::setOpen(PanelItem& item, bool open) {
  item.isOpen_ = open;
  rows_.setStep(item, open ? 0 : 1);
  rows_.setStep(item.end_, open ? 0 : -1);
}

void ItemTree::setSelected(PanelItem& item, bool selected) {
  item.isSelected_ = selected;
  if (selected) {
    selected_.insert(&item);
  } else {
    selected_.erase(&item);
  }
}

std::vector<HVPanelItem> ItemTree::selected() const {
  std::vector<std::pair<int32_t, HVPanelItem>> ordered;
  ordered.reserve(selected_.size());
  for (const PanelItem* item : selected_) ordered.emplace_back(placeOf(*item).index, item->handle_);
  std::ranges::sort(ordered);
  std::vector<HVPanelItem> handles;
  handles.reserve(ordered.size());
  for (const auto& [index, handle] : ordered) handles.push_back(handle);
  return handles;
}

PanelItem* ItemTree::next(const PanelItem* item, const PanelItem* within) const {
  if (PanelItem* const child = firstChildOf(item)) return child;
  while (item != within && !item->next_) item = item->parent_;
  return item != within ? item->next_ : nullptr;
}

PanelItem* ItemTree::previous(const PanelItem& item) const {
  PanelItem* found = item.previous_;
  if (!found) return item.parent_;
  while (found->children_.last) found = found->children_.last;
  return found;
}

}  // namespace viewer

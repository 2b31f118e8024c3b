// The items of a panel: their relations, which are open and selected, and where their rows lie. No operation walks
// through the list, and none recurses.
#pragma once

#include <deque>
#include <unordered_set>
#include <vector>

#include "host/api/viewer/Panels.h"
#include "host/view/panels/RowSequence.h"

namespace viewer {

class PanelItem : private RowSequence::Mark {
 public:
  HVPanelItem handle() const { return handle_; }
  PanelItem* parent() const { return parent_; }  // null at the top level
  PanelItem* firstChild() const { return children_.first; }
  PanelItem* nextSibling() const { return next_; }
  int32_t depth() const { return depth_; }
  bool isOpen() const { return isOpen_; }
  bool isSelected() const { return isSelected_; }
  using Mark::height;

  void* clientData = nullptr;
  bool isLeaving = false;  // the plug-in has been told that it goes

 private:
  friend class ItemTree;
  struct Children {
    PanelItem *first = nullptr, *last = nullptr;
  };

  HVPanelItem handle_;
  PanelItem *parent_ = nullptr, *previous_ = nullptr, *next_ = nullptr;
  Children children_;
  int32_t depth_ = 0;
  bool isOpen_ = false, isSelected_ = false;
  RowSequence::Mark end_;
};

inline HVPanelItem handleOf(const PanelItem* item) { return item ? item->handle() : HVPanelItem(); }

class ItemTree {
 public:
  using Place = RowSequence::Place;

  ItemTree() = default;
  ItemTree(const ItemTree&) = delete;
  ItemTree& operator=(const ItemTree&) = delete;

  PanelItem* find(HVPanelItem handle);  // null for a stale one
  // The item is closed, and of no height. A null parent is the top level; without a sibling to go before it is the
  // last.
  PanelItem& insert(PanelItem* parent, PanelItem* before);
  void remove(PanelItem& item);  // one without children

  void setOpen(PanelItem& item, bool open);
  void setHeight(PanelItem& item, int32_t height) { rows_.setHeight(item, height); }
  void setSelected(PanelItem& item, bool selected);
  size_t selectedCount() const { return selected_.size(); }
  std::vector<HVPanelItem> selected() const;  // in list order

  // In list order each item is followed by its children, also when it is closed.
  PanelItem* firstChildOf(const PanelItem* parent) const { return parent ? parent->children_.first : top_.first; }
  PanelItem* next(const PanelItem* item, const PanelItem* within = nullptr) const;
  PanelItem* previous(const PanelItem& item) const;

  // Answers the height of the rows that show.
  int64_t height() const { return rows_.height(); }
  Place placeOf(const PanelItem& item) const { return rows_.placeOf(item); }
  PanelItem* at(int64_t y) const { return static_cast<PanelItem*>(rows_.at(y)); }  // second marks have no height

 private:
  PanelItem::Children& childrenOf(PanelItem* parent) { return parent ? parent->children_ : top_; }

  std::deque<PanelItem> slots_;
  std::vector<uint32_t> freeSlots_;
  PanelItem::Children top_;
  RowSequence rows_;
  std::unordered_set<const PanelItem*> selected_;
};

}  // namespace viewer

/*
 * Keeps a tree of entries as plain records. Each level is an EntryList that owns its entries, and
 * an entry owns the level below it. The selection, the choice between one and many, the drawing
 * and the callback live in the top list, which lower levels reach through top_. Changes go to that
 * callback as Contents or Selection, so that the control knows whether its rows must be made anew.
 */
#include "host/widgets/controls/EntryList.h"

#include <algorithm>

#include "host/widgets/HandleTable.h"
#include "host/widgets/Widget.h"

namespace viewer {

using Change = EntryList::Change;

Entry::Entry(EntryList& list) : list_(list), handle_(HandleTable<Entry>::add(this)) {}

Entry::~Entry() {
  HandleTable<Entry>::remove(handle_);
  // The set holds bare pointers, so an entry must leave it before it goes. selected_ is declared
  // before entries_ and so outlives them.
  if (isSelected_) list_.top_.selected_.erase(this);
  if (picture_) g_object_unref(picture_);
}

Entry* Entry::find(Handle handle) { return HandleTable<Entry>::find(handle); }

int Entry::index() const {
  return int(std::ranges::find(list_.entries_, this, &std::unique_ptr<Entry>::get) - list_.entries_.begin());
}

const std::string& Entry::text(size_t column) const {
  static const std::string none;
  return column < texts_.size() ? texts_[column] : none;
}

void Entry::setText(std::string text, size_t column) {
  if (column >= texts_.size()) texts_.resize(column + 1);
  texts_[column] = std::move(text);
  list_.changed(Change::Contents);
}

void Entry::setPicture(GdkPixbuf* picture) {
  // The new reference comes first, so that setting the same picture again cannot free it.
  if (picture) g_object_ref(picture);
  if (picture_) g_object_unref(picture_);
  picture_ = picture;
  list_.changed(Change::Contents);
}

void Entry::setSeparator(bool on) {
  isSeparator_ = on;
  list_.changed(Change::Contents);
}

void Entry::mark(bool on) {
  // The mark is read when a cell is drawn, so a redraw is enough and the rows stay.
  if (std::exchange(isMarked_, on) != on) list_.owner().redraw();
}

void Entry::select(bool on) {
  if (on == isSelected_) return;
  if (on && !list_.allowsMany()) return list_.selectOnly(this);
  isSelected_ = on;
  if (on)
    list_.top_.selected_.insert(this);
  else
    list_.top_.selected_.erase(this);
  list_.changed(Change::Selection);
}

void Entry::expand(bool on) {
  // Counts as a change of Selection, since the control can expand a row without making new ones.
  if (std::exchange(isExpanded_, on) != on) list_.changed(Change::Selection);
}

EntryList& Entry::makeChildren() {
  if (!children_) children_ = std::make_unique<EntryList>(*this);
  return *children_;
}

EntryList::EntryList(Widget& owner, std::function<void(Change)> changed)
    : owner_(owner), top_(*this), handle_(HandleTable<EntryList>::add(this)), changed_(std::move(changed)) {}

EntryList::EntryList(Entry& parent)
    : owner_(parent.list().owner_),
      parent_(&parent),
      top_(parent.list().top_),
      handle_(HandleTable<EntryList>::add(this)) {}

EntryList::~EntryList() { HandleTable<EntryList>::remove(handle_); }

EntryList* EntryList::find(Handle handle) { return HandleTable<EntryList>::find(handle); }

Entry* EntryList::at(int index) const {
  return index >= 0 && index < count() ? entries_[size_t(index)].get() : nullptr;
}

Entry& EntryList::insert(std::string text, int index) {
  // at() is null for -1 and for count(), so both append. setText() then reports the change.
  Entry& entry =
      **entries_.insert(at(index) ? entries_.begin() + index : entries_.end(), std::make_unique<Entry>(*this));
  entry.setText(std::move(text));
  return entry;
}

void EntryList::remove(int index) {
  if (!at(index)) return;
  entries_.erase(entries_.begin() + index);
  changed(Change::Contents);
}

void EntryList::clear() {
  entries_.clear();
  changed(Change::Contents);
}

void EntryList::forEach(const std::function<void(Entry&)>& visit) const {
  for (const auto& entry : entries_) {
    visit(*entry);
    if (entry->children_) entry->children_->forEach(visit);
  }
}

Entry* EntryList::firstSelected() const {
  // The set has no order, so from two entries on, the first is found by walking the tree.
  if (top_.selected_.size() < 2) return top_.selected_.empty() ? nullptr : *top_.selected_.begin();
  Entry* first = nullptr;
  top_.forEach([&](Entry& entry) {
    if (!first && entry.isSelected_) first = &entry;
  });
  return first;
}

void EntryList::selectOnly(Entry* entry) {
  for (Entry* selected : std::exchange(top_.selected_, {})) selected->isSelected_ = false;
  if (entry) {
    entry->isSelected_ = true;
    top_.selected_.insert(entry);
  }
  changed(Change::Selection);
}

void EntryList::allowMany(bool on) {
  top_.allowsMany_ = on;
  if (!on) selectOnly(firstSelected());
  // Contents, not Selection, because the list box sets its selection mode along with a new model.
  changed(Change::Contents);
}

void EntryList::drawEntries(int width, int height, Painter painter) {
  top_.drawing_ = {width, height, std::move(painter)};
  changed(Change::Contents);
}

}  // namespace viewer

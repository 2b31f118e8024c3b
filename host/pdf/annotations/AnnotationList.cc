/*
 * Keeps a page's /Annots array and an index of it in memory in step. The items hold the listed
 * annotations in array order, a map leads from each to its slot, and both must change together
 * with the slot count. refresh() reads the array, so it comes before the other calls; insert() and
 * remove() then edit array and index alike and report the change to the store. OrderedAnnotations
 * borrows the order of such a list for smaller groups.
 */
#include "host/pdf/annotations/AnnotationList.h"

#include <algorithm>

#include "host/pdf/annotations/Annotations.h"

namespace viewer {
namespace {

// Taking one element out of an array makes libqpdf touch all others. In a long one removed annotations become null
// first, and half of the array is taken out at once.
constexpr int32_t kLongArray = 100;
constexpr int32_t kEmptyShare = 2;
// Room for that share of the array is made at once where something is put into the middle of a long one.
constexpr int32_t kRoomShare = 16;

}  // namespace

// Only the identity and the length of the array are compared, so a replaced element goes unnoticed
// until forget() sets the count to -1.
bool AnnotationList::refresh() {
  QPDFObjectHandle array = page_.getKey("/Annots");
  const bool isKnown = slotCount_ >= 0 && (array.isArray() ? array_.isInitialized() && array_.isSameObjectAs(array) &&
                                                                 array.getArrayNItems() == slotCount_
                                                           : slotCount_ == 0);
  if (isKnown) return false;
  array_ = array.isArray() ? array : QPDFObjectHandle();
  read();
  return true;
}

void AnnotationList::read() {
  items_.clear();
  slots_.clear();
  emptySlots_ = 0;
  latest_ = kNone;
  hasDoubles_ = false;
  slotCount_ = array_.isInitialized() ? array_.getArrayNItems() : 0;
  for (int32_t slot = 0; slot < slotCount_; ++slot) {
    QPDFObjectHandle element = array_.getArrayItem(slot);
    if (!element.isDictionary()) continue;
    // An element written directly into the array has no object number, so its handle is made with
    // the object that holds it.
    const PDAnnot annotation =
        annotationOf(element.isIndirect() ? store_.handleOf(element) : store_.handleOf(element, container()));
    if (!isAnnotation(annotation)) continue;
    // The first slot counts for an annotation listed twice; the flag makes remove() look for the
    // others.
    if (slots_.emplace(annotation, slot).second)
      items_.push_back({annotation, slot});
    else
      hasDoubles_ = true;
  }
}

int32_t AnnotationList::indexOf(PDAnnot annotation) const {
  auto found = slots_.find(annotation);
  if (found == slots_.end()) return -1;
  // Works because slots ascend: with items at slots 0, 3 and 4, the annotation at slot 3 has index
  // 1.
  auto item = std::lower_bound(items_.begin(), items_.end(), found->second,
                               [](const Item& each, int32_t slot) { return each.slot < slot; });
  return int32_t(item - items_.begin());
}

QPDFObjectHandle AnnotationList::ownArray() {
  if (!array_.isInitialized()) {
    page_.replaceKey("/Annots", QPDFObjectHandle::newArray());
    array_ = page_.getKey("/Annots");
  }
  return array_;
}

MoxObj AnnotationList::container() { return store_.handleOf(array_.isIndirect() ? array_ : page_); }

void AnnotationList::changed() { store_.changed(container()); }

void AnnotationList::insert(int32_t index, PDAnnot annotation) {
  QPDFObjectHandle array = ownArray();
  const QPDFObjectHandle dictionary = objectOf({annotation.index, annotation.generation});
  if (index >= count()) {
    array.appendItem(dictionary);
    items_.push_back({annotation, slotCount_});
    slots_.emplace(annotation, slotCount_++);
  } else if (slotCount_ >= kLongArray) {
    // The slot found is already counted in slotCount_, so nothing behind it moves.
    latest_ = emptySlotBefore(index);
    array.setArrayItem(latest_, dictionary);
    // Nulls that came with the file are not counted, so this may be 0 already.
    if (emptySlots_ > 0) --emptySlots_;
    items_.insert(items_.begin() + index, {annotation, latest_});
    slots_.emplace(annotation, latest_);
  } else {
    const int32_t slot = items_[size_t(index)].slot;
    array.insertItem(slot, dictionary);
    // The followers move before the new item joins items_, or it would be moved as well.
    moveSlots(index, 1);
    items_.insert(items_.begin() + index, {annotation, slot});
    slots_.emplace(annotation, slot);
  }
  changed();
}

// The elements of the array from that annotation on lie so many places further on.
void AnnotationList::moveSlots(int32_t first, int32_t difference) {
  for (size_t i = size_t(first); i < items_.size(); ++i) slots_[items_[i].annotation] = items_[i].slot += difference;
  slotCount_ += difference;
}

// Many are brought back one before the other, each with its pop-up behind it, or one behind the other. So there is a
// place left behind each, unless it follows the latest itself.
int32_t AnnotationList::emptySlotBefore(int32_t index) {
  // With neighbours at slots 40 and 50 the new one goes to 48; its pop-up, put in next behind it,
  // follows the latest and gets 49. Without a neighbour in front, previous is -1, which differs
  // from kNone.
  const int32_t next = items_[size_t(index)].slot, previous = index > 0 ? items_[size_t(index) - 1].slot : -1;
  const bool followsLatest = previous == latest_;
  const int32_t slot = followsLatest ? previous + 1 : std::max(next - 2, previous + 1);
  if (slot < next && array_.getArrayItem(slot).isNull()) return slot;

  compact();
  // compact() may have moved the elements, so the slot is read again. 160 slots give 160 / 16 + 2
  // = 12 nulls.
  const int32_t room = slotCount_ / kRoomShare + 2, begin = items_[size_t(index)].slot;
  std::vector<QPDFObjectHandle> elements = array_.getArrayAsVector();
  elements.insert(elements.begin() + begin, size_t(room), QPDFObjectHandle::newNull());
  array_.setArrayFromVector(elements);
  moveSlots(index, room);
  emptySlots_ = room;
  return followsLatest ? begin : begin + room - 2;
}

void AnnotationList::remove(int32_t index) {
  const Item item = items_[size_t(index)];
  items_.erase(items_.begin() + index);
  slots_.erase(item.annotation);
  if (!hasDoubles_ && slotCount_ < kLongArray) {
    array_.eraseItem(item.slot);
    moveSlots(index, -1);
    return changed();
  }
  array_.setArrayItem(item.slot, QPDFObjectHandle::newNull());
  ++emptySlots_;
  // Later entries of the same object go too, or the next reading would list the annotation again.
  if (hasDoubles_) {
    const QPDFObjectHandle dictionary = objectOf({item.annotation.index, item.annotation.generation});
    for (int32_t slot = item.slot + 1; slot < slotCount_; ++slot)
      if (array_.getArrayItem(slot).isSameObjectAs(dictionary)) array_.setArrayItem(slot, QPDFObjectHandle::newNull());
  }
  // An array of 200 slots is compacted when 100 of them are counted as empty.
  if (slotCount_ < kLongArray || emptySlots_ * kEmptyShare >= slotCount_) compact();
  changed();
}

// Reports no change itself: insert() and remove(), which make the empty places, do so.
void AnnotationList::compact() {
  if (emptySlots_ == 0) return;
  std::vector<QPDFObjectHandle> elements = array_.getArrayAsVector();
  std::vector<QPDFObjectHandle> kept;
  kept.reserve(elements.size());
  bool isAsRead = int32_t(elements.size()) == slotCount_;
  auto item = items_.begin();
  for (size_t slot = 0; slot < elements.size(); ++slot) {
    const bool isListed = item != items_.end() && size_t(item->slot) == slot;
    if (elements[slot].isNull()) {
      isAsRead &= !isListed;  // else its object has gone
      continue;
    }
    if (isListed) (item++)->slot = int32_t(kept.size());
    kept.push_back(elements[slot]);
  }
  array_.setArrayFromVector(kept);
  // If a listed object has gone, the items behind it were not renumbered above, and doubles may
  // have gone as well; both need a new reading.
  if (!isAsRead || hasDoubles_) return read();
  for (const Item& each : items_) slots_[each.annotation] = each.slot;
  slotCount_ = int32_t(kept.size());
  emptySlots_ = 0;
  latest_ = kNone;
}

void OrderedAnnotations::insert(const AnnotationList& list, PDAnnot annotation) {
  auto place = all_.end();
  // Annotations that arrive in list order are appended without a search.
  if (!all_.empty() && list.isBefore(annotation, all_.back()))
    place = std::lower_bound(all_.begin(), all_.end(), annotation,
                             [&](PDAnnot a, PDAnnot b) { return list.isBefore(a, b); });
  all_.insert(place, annotation);
}

// The annotation must still be in the list, since its slot is what the search compares.
void OrderedAnnotations::remove(const AnnotationList& list, PDAnnot annotation) {
  auto place =
      std::lower_bound(all_.begin(), all_.end(), annotation, [&](PDAnnot a, PDAnnot b) { return list.isBefore(a, b); });
  if (place != all_.end() && *place == annotation) all_.erase(place);
}

}  // namespace viewer

/*
 * Keeps the entries of a cabinet in a std::list, whose nodes stay put, and adds a hash index once
 * there are many. Lookups go through positionOf() and removals through erase(), which brings the
 * index and running enumerations in step before the old value dies. copy() and merge() build on
 * copyOf() and put(), so the numbering and the index of the target follow by themselves.
 */
#include "host/core/cabinets/Cabinets.h"

#include <algorithm>
#include <charconv>

#include "host/core/Encodings.h"
#include "host/core/Errors.h"

namespace {

constexpr size_t kManyEntries = 12;  // from here on an index is faster than looking at every key

// The whole key must be digits: "12" gives 12, while "12a", "-1" and the empty key give nothing.
// UINT32_MAX is refused because noteNumber() adds one, which would wrap to 0.
std::optional<uint32_t> numberOfKey(std::string_view key) {
  uint32_t number = 0;
  const auto [end, error] = std::from_chars(key.data(), key.data() + key.size(), number);
  if (error != std::errc() || end != key.data() + key.size() || number == UINT32_MAX) return std::nullopt;
  return number;
}

const void* ownedAddress(const viewer::CabinetValue& value) {
  return std::visit(
      [](const auto& held) -> const void* {
        if constexpr (requires { held.get(); }) return held.get();
        return nullptr;
      },
      value);
}

}  // namespace

const HSCabinetRec::Value* HSCabinetRec::find(std::string_view key) const {
  const auto position = const_cast<HSCabinetRec*>(this)->positionOf(key);
  return position == entries_.end() ? nullptr : &position->value;
}

HSCabinetRec::Position HSCabinetRec::positionOf(std::string_view key) {
  // The index is either empty or knows all entries. It stays in use when their number drops below
  // kManyEntries again.
  if (index_.empty()) return std::ranges::find(entries_, key, &Entry::key);
  const auto found = index_.find(key);
  return found == index_.end() ? entries_.end() : found->second;
}

HSText HSCabinetRec::text(std::string_view key) const {
  const viewer::OwnedText* text = get<viewer::OwnedText>(key);
  return text ? text->get() : nullptr;
}

HSCabinet HSCabinetRec::cabinet(std::string_view key) const {
  const viewer::OwnedCabinet* cabinet = get<viewer::OwnedCabinet>(key);
  return cabinet ? cabinet->get() : nullptr;
}

std::optional<std::u16string> HSCabinetRec::textOrString(std::string_view key) const {
  if (const HSText found = text(key)) return found->units();
  const auto* string = get<viewer::HeapString>(key);
  return string ? std::optional(viewer::fromUTF8(string->get())) : std::nullopt;
}

std::string HSCabinetRec::nextNumber() const { return std::to_string(next_); }

// Key "7" raises next_ from 3 to 8, and "5" after it changes nothing. remove() does not lower it;
// clear() does.
void HSCabinetRec::noteNumber(std::string_view key) {
  if (const std::optional<uint32_t> number = numberOfKey(key)) next_ = std::max(next_, *number + 1);
}

void HSCabinetRec::put(const char* key, Value value) {
  std::string ownKey = key ? key : nextNumber();
  const Position known = positionOf(ownKey);
  if (known != entries_.end()) {
    if (const void* address = ownedAddress(value); address && address == ownedAddress(known->value)) {
      // The entry's own text or cabinet, changed and put back: it is ours already.
      std::visit(
          [](auto& held) {
            // release() keeps the dying argument from freeing what the entry still holds.
            if constexpr (requires { held.release(); }) held.release();
          },
          value);
      return;
    }
    std::swap(known->value, value);  // the old value dies last: its destroy procedure may call back
    return;
  }
  Entry& entry = entries_.emplace_back(std::move(ownKey), std::move(value));
  noteNumber(entry.key);
  if (!index_.empty()) {
    // The view in the index must point at the key in the list node, which does not move; ownKey is
    // local and has been moved from.
    index_.emplace(entry.key, std::prev(entries_.end()));
  } else if (entries_.size() >= kManyEntries) {
    for (Position position = entries_.begin(); position != entries_.end(); ++position)
      index_.emplace(position->key, position);
  }
}

void HSCabinetRec::remove(std::string_view key) {
  if (const Position position = positionOf(key); position != entries_.end()) erase(position);
}

void HSCabinetRec::erase(Position position) {
  // If B is next in a walk and the visitor removes B, the walk goes on with C.
  for (Walk* walk = walks_; walk; walk = walk->outer)
    if (walk->next == position) ++walk->next;
  // The index holds a view of the entry's key, so it has to let go before the entry dies.
  if (!index_.empty()) index_.erase(position->key);
  std::list<Entry> removed;  // dies when the cabinet is in order again
  removed.splice(removed.begin(), entries_, position);
}

// Goes through erase() one by one, so that walks move on and destroy procedures find the cabinet
// in order.
void HSCabinetRec::clear() {
  while (!entries_.empty()) erase(entries_.begin());
  next_ = 0;
}

// The list nodes change hands without moving, so the iterators and views in both indexes stay
// right. walks_ stays, as it belongs to enumerations of this object.
void HSCabinetRec::swap(HSCabinetRec& other) {
  entries_.swap(other.entries_);
  index_.swap(other.index_);
  std::swap(next_, other.next_);
}

// Pointers with a destroy procedure are missing from the copy. It numbers by its own keys: if only
// 0 and 1 are left of five, the original goes on at 5, the copy at 2.
viewer::OwnedCabinet HSCabinetRec::copy() const {
  viewer::OwnedCabinet result = viewer::newCabinet();
  viewer::merge(*result, *this, true);
  return result;
}

// Order counts here: the same entries in another order are not equal.
bool operator==(const HSCabinetRec& a, const HSCabinetRec& b) {
  return std::ranges::equal(a.entries_, b.entries_,
                            [](const HSCabinetRec::Entry& left, const HSCabinetRec::Entry& right) {
                              return left.key == right.key && viewer::isEqualValue(left.value, right.value);
                            });
}

namespace viewer {

// Defined here because the header declares it before HSCabinetRec is complete.
void CabinetDestroyer::operator()(HSCabinet cabinet) const { delete cabinet; }

// destroy_ is null after detach() and in a value that was moved from, so the procedure runs at
// most once.
PointerValue::~PointerValue() {
  if (destroy_) shielded([this] { destroy_(pointer_); });
}

PointerValue& PointerValue::operator=(PointerValue&& other) noexcept {
  std::swap(typeName_, other.typeName_);
  std::swap(pointer_, other.pointer_);
  std::swap(destroy_, other.destroy_);
  return *this;
}

// The kinds must stand in the order of the alternatives in CabinetValue; the assertion compares
// only their number.
HSEntryKind kindOf(const CabinetValue& value) {
  constexpr HSEntryKind kinds[] = {kNullEntry,  kBooleanEntry, kIntegerEntry, kUnsignedEntry,
                                   kAtomEntry,  kDoubleEntry,  kStringEntry,  kTextEntry,
                                   kBytesEntry, kPointerEntry, kCabinetEntry};
  static_assert(std::size(kinds) == std::variant_size_v<CabinetValue>);
  return kinds[value.index()];
}

namespace {

// For types whose own == compares contents. The owners below need overloads, as == on a unique_ptr
// compares addresses.
template <class Value>
bool isSame(const Value& a, const Value& b) {
  return a == b;
}
bool isSame(const HeapString& a, const HeapString& b) { return std::string_view(a.get()) == b.get(); }
bool isSame(const OwnedText& a, const OwnedText& b) {
  return a->units() == b->units() && a->language == b->language && a->country == b->country;
}
bool isSame(const PointerValue& a, const PointerValue& b) {
  return a.pointer() == b.pointer() && a.typeName() == b.typeName();
}
bool isSame(const OwnedCabinet& a, const OwnedCabinet& b) { return *a == *b; }

template <class Value>
std::optional<CabinetValue> copied(const Value& value) {
  return value;
}
std::optional<CabinetValue> copied(const HeapString& value) { return HeapString(heapCopy(value.get())); }
std::optional<CabinetValue> copied(const OwnedText& value) { return OwnedText(new HSTextRec(*value)); }
std::optional<CabinetValue> copied(const OwnedCabinet& value) { return value->copy(); }
std::optional<CabinetValue> copied(const PointerValue& value) {
  if (value.isOwned()) return std::nullopt;
  return PointerValue(value.typeName(), value.pointer(), nullptr);
}

}  // namespace

bool isEqualValue(const CabinetValue& a, const CabinetValue& b) {
  if (a.index() != b.index()) return false;
  return std::visit([&b](const auto& value) { return isSame(value, std::get<std::decay_t<decltype(value)>>(b)); }, a);
}

std::optional<CabinetValue> copyOf(const CabinetValue& value) {
  return std::visit([](const auto& held) { return copied(held); }, value);
}

OwnedCabinet newCabinet() { return OwnedCabinet(new HSCabinetRec); }

// Nested cabinets are replaced as a whole, not merged. A value that has no copy is skipped, so an
// entry already there stays even with replace.
void merge(HSCabinetRec& cabinet, const HSCabinetRec& source, bool replace) {
  if (&cabinet == &source) return;
  for (const auto& [key, value] : source.entries())
    if (replace || !cabinet.find(key))
      if (std::optional<CabinetValue> copy = copyOf(value)) cabinet.put(key.c_str(), *std::move(copy));
}

}  // namespace viewer

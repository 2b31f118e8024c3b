/*
 * Joins cabinets three ways: takeChanges() walks the entries of `theirs`, then those of `base`,
 * and alters `mine` in place. Keys held on both sides go to takeValue(), which calls takeChanges()
 * again for nested cabinets with named keys but joins lists by their elements. Values are compared
 * through isSame(), which uses hasSameEntries() for two cabinets, so pointers and order make no
 * difference at any depth.
 */
#include "host/core/cabinets/CabinetChanges.h"

#include <algorithm>
#include <string>
#include <vector>

namespace viewer {
namespace {

const HSCabinetRec& cabinetIn(const CabinetValue* value) {
  static const HSCabinetRec& none = *new HSCabinetRec;
  const auto* cabinet = std::get_if<OwnedCabinet>(value);
  return cabinet ? **cabinet : none;
}

bool isSame(const CabinetValue& a, const CabinetValue& b) {
  const auto *one = std::get_if<OwnedCabinet>(&a), *other = std::get_if<OwnedCabinet>(&b);
  return one && other ? hasSameEntries(**one, **other) : isEqualValue(a, b);
}

// An empty cabinet counts as a list. Keys 0, 2 or 1, 0 do not make one, as each key must equal its
// place.
bool isList(const HSCabinetRec& cabinet) {
  size_t index = 0;
  return std::ranges::all_of(cabinet.entries(),
                             [&](const auto& entry) { return entry.key == std::to_string(index++); });
}

bool isKnownByValue(const HSCabinetRec& list) {
  return std::ranges::all_of(list.entries(), [](const auto& entry) {
    const HSEntryKind kind = kindOf(entry.value);
    return kind == kCabinetEntry || kind == kTextEntry || kind == kStringEntry;
  });
}

bool holds(const HSCabinetRec& list, const CabinetValue& element) {
  return std::ranges::any_of(list.entries(), [&](const auto& entry) { return isSame(entry.value, element); });
}

// Joins two lists that have both changed.
void takeChangedElements(HSCabinetRec& mine, const HSCabinetRec& base, const HSCabinetRec& theirs) {
  // With base A B, mine A B C and theirs B D, added gets D and kept gets B and C: A was in the
  // base and is gone from theirs.
  std::vector<CabinetValue> added, kept;
  for (const auto& [key, element] : theirs.entries())
    if (!holds(base, element) && !holds(mine, element)) added.push_back(*copyOf(element));
  // Has to follow the loop above, which still compares with the elements that are moved out of
  // mine here.
  for (const auto& [key, element] : mine.entries())
    if (!holds(base, element) || holds(theirs, element)) kept.push_back(std::move(*mine.find(key)));
  // clear() also sets the numbering back, so the null keys below count from 0 again.
  mine.clear();
  for (std::vector<CabinetValue>* part : {&kept, &added})
    for (CabinetValue& element : *part) mine.put(nullptr, std::move(element));
}

// All three cabinets have the key, or there was no base for it.
void takeValue(CabinetValue& mine, const CabinetValue* base, const CabinetValue& theirs) {
  if (isSame(mine, theirs)) return;
  const bool isMineUnchanged = base && isSame(mine, *base);
  if (kindOf(mine) != kCabinetEntry || kindOf(theirs) != kCabinetEntry) {
    if (isMineUnchanged) mine = *copyOf(theirs);
    return;
  }
  HSCabinetRec& own = *std::get<OwnedCabinet>(mine);
  const HSCabinetRec &before = cabinetIn(base), &other = cabinetIn(&theirs);
  // A missing base reads as an empty cabinet, which passes as a list.
  if (!isList(own) || !isList(before) || !isList(other)) return takeChanges(own, before, other);
  if (isMineUnchanged) {
    own.clear();
    merge(own, other, true);
  } else if (isKnownByValue(own) && isKnownByValue(before) && isKnownByValue(other)) {
    takeChangedElements(own, before, other);
  }
}

}  // namespace

void takeChanges(HSCabinetRec& mine, const HSCabinetRec& base, const HSCabinetRec& theirs, HSCabinetRec* removed) {
  for (const auto& [key, value] : theirs.entries()) {
    const CabinetValue* const before = base.find(key);
    if (CabinetValue* const own = mine.find(key))
      takeValue(*own, before, value);
    else if (!before)
      mine.put(key.c_str(), *copyOf(value));
  }
  // What is gone from theirs leaves mine only if it is unchanged here since the base.
  for (const auto& [key, before] : base.entries()) {
    CabinetValue* const own = theirs.find(key) ? nullptr : mine.find(key);
    if (!own || !isSame(*own, before)) continue;
    if (removed && kindOf(*own) == kCabinetEntry) removed->put(nullptr, std::move(*own));
    mine.remove(key);
  }
}

bool hasSameEntries(const HSCabinetRec& a, const HSCabinetRec& b) {
  const auto isPointer = [](const auto& entry) { return kindOf(entry.value) == kPointerEntry; };
  const auto count = [&](const HSCabinetRec& one) {
    return std::ptrdiff_t(one.size()) - std::ranges::count_if(one.entries(), isPointer);
  };
  // Keys are unique, so equal counts and a match for each entry of a leave no room for extra ones
  // in b.
  return count(a) == count(b) && std::ranges::all_of(a.entries(), [&](const auto& entry) {
           const CabinetValue* const other = b.find(entry.key);
           return isPointer(entry) || (other && isSame(entry.value, *other));
         });
}

}  // namespace viewer

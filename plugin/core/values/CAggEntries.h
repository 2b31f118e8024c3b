// What the containers of CAgg have in common. For the files of the CAgg family.
#pragma once

#include <algorithm>

#include "plugin/core/ForeignWords.h"
#include "plugin/core/values/CAgg.h"

// The two kinds of map name the same entry by a text and by its atom. An atom's text is UTF-8.
inline HSAtom atomOfKey(HSAtom key) { return key; }
inline HSAtom atomOfKey(const CEStr& key) { return atomOfForeignWord(key.utf8().c_str()); }
inline CEStr keyOfAtom(HSAtom atom) { return atom == kNoAtom ? "" : Core::atomText(atom); }

// The element of that number; the vector grows for it. Null when it would grow out of all proportion: the
// numbers come from XML, feeds and scripts, too.
inline CAgg* elementAt(CAgg::Vector& elements, int32_t index) {
  constexpr std::size_t kLargestGap = 1'000'000;
  const std::size_t position = std::size_t(index);
  if (index < 0 || position > std::max(elements.size(), kLargestGap)) return nullptr;
  if (position >= elements.size()) elements.resize(position + 1);
  return &elements[position];
}

// Each value of a map, in the order of the keys, or each element of a vector. Nothing for any other value.
template <class Value, class Visit>
void forEachValue(Value& container, Visit visit) {
  if (auto* entries = container.template getIf<CAgg::kMap>()) {
    for (auto& entry : *entries) visit(entry.second);
  } else if (auto* entries = container.template getIf<CAgg::kHSAtomMap>()) {
    for (auto& entry : *entries) visit(entry.second);
  } else if (auto* elements = container.template getIf<CAgg::kVector>()) {
    for (auto& element : *elements) visit(element);
  }
}

// The same values in another arrangement.
#include <algorithm>
#include <iterator>

#include "plugin/core/values/CAgg.h"

namespace {

template <class Entries>
CAgg::Vector flattened(Entries& entries) {
  CAgg::Vector elements;
  elements.reserve(2 * entries.size());
  for (auto& [key, value] : entries) {
    elements.emplace_back(key);
    elements.push_back(std::move(value));
  }
  return elements;
}

// A last key without a value is left out.
template <class Entries, class KeyOf>
Entries paired(CAgg::Vector& elements, KeyOf keyOf) {
  Entries entries;
  for (std::size_t i = 0; i + 1 < elements.size(); i += 2) entries[keyOf(elements[i])] = std::move(elements[i + 1]);
  return entries;
}

}  // namespace

CAgg::Vector& CAgg::map2VectorPERLStyle() {
  HSAtomMap* atomEntries = getIf<kHSAtomMap>();
  *this = atomEntries ? flattened(*atomEntries) : flattened(toMap());
  return toVector();
}

CAgg::Map& CAgg::vector2MapPERLStyle() {
  *this = paired<Map>(toVector(), [](CAgg& key) { return key.toEStr(); });
  return toMap();
}

CAgg::HSAtomMap& CAgg::vector2HSAtomMapPERLStyle() {
  *this = paired<HSAtomMap>(toVector(), [](CAgg& key) { return key.toHSAtom(); });
  return toHSAtomMap();
}

CAgg::Vector& CAgg::splitVector(int32_t size) {
  Vector& elements = toVector();
  const std::size_t step = std::size_t(std::max(size, 1));
  Vector groups;
  groups.reserve((elements.size() + step - 1) / step);
  for (std::size_t start = 0; start < elements.size(); start += step) {
    const auto first = std::make_move_iterator(elements.begin() + std::ptrdiff_t(start));
    groups.emplace_back(Vector(first, first + std::ptrdiff_t(std::min(step, elements.size() - start))));
  }
  *this = std::move(groups);
  return toVector();
}

CAgg::Vector& CAgg::joinVector() {
  Vector joined;
  for (CAgg& group : toVector()) std::ranges::move(group.toVector(), std::back_inserter(joined));
  *this = std::move(joined);
  return toVector();
}

// What maps and vectors become: each other, PDF dictionaries and arrays, records of numbers.
#include <algorithm>

#include "host/api/Core.h"
#include "plugin/core/text/miText.h"
#include "plugin/core/values/CAggConverter.h"
#include "plugin/core/values/CAggEntries.h"

namespace {

int32_t indexOfKey(const CEStr& key) { return miAtoi(key.utf8().c_str()); }
int32_t indexOfKey(HSAtom key) { return miAtoi(Core::atomText(key)); }

// A key that is no number counts as 0; what would make the vector far too long is left out.
template <class Entries>
CAgg::Vector elementsOf(Entries& entries) {
  CAgg::Vector elements;
  for (auto& [key, value] : entries) {
    // Keys with the same number share an element, and the later one wins. A lone key "3" gives
    // four elements, the first three with default values.
    if (CAgg* element = elementAt(elements, indexOfKey(key))) *element = std::move(value);
  }
  return elements;
}

}  // namespace

CAgg CAggConverter::convertmap(CAgg::Map& entries) const {
  if (allows(CAgg::kHSAtomMap)) {
    CAgg::HSAtomMap result;
    for (auto& [key, value] : entries) result[atomOfKey(key)] = std::move(value);
    return result;
  }
  // A vector comes before a PDF object, so a request that allows both loses the texts of the keys
  // and keeps only their numbers.
  if (allows(CAgg::kVector)) return elementsOf(entries);
  return allowsObject() ? newDictionary(entries) : convertvoid();
}

CAgg CAggConverter::convertHSAtommap(CAgg::HSAtomMap& entries) const {
  if (allows(CAgg::kMap)) {
    CAgg::Map result;
    // The entry of kNoAtom gets the empty text as its key.
    for (auto& [key, value] : entries) result[keyOfAtom(key)] = std::move(value);
    return result;
  }
  if (allows(CAgg::kVector)) return elementsOf(entries);
  return allowsObject() ? newDictionary(entries) : convertvoid();
}

CAgg CAggConverter::convertvector(CAgg::Vector& elements) const {
  if (allows(CAgg::kMap)) {
    CAgg::Map result;
    for (std::size_t i = 0; i < elements.size(); i++) {
      // The end is a mere hint to save searching: a key that sorts elsewhere, as "10" may before
      // "2", still gets to its right place.
      result.emplace_hint(result.end(), CEStr(i), std::move(elements[i]));
    }
    return result;
  }
  if (allows(CAgg::kHSAtomMap)) {
    CAgg::HSAtomMap result;
    for (std::size_t i = 0; i < elements.size(); i++) result[atomOfKey(CEStr(i))] = std::move(elements[i]);
    return result;
  }
  // With no map and no object allowed, the elements are taken as the numbers of a record, such as
  // a point or a rectangle.
  return allowsObject() ? newArray(elements) : convertNumbers(elements);
}

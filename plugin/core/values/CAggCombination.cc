// Two maps taken together: defaults under settings, what several comments have in common, what was changed.
#include "plugin/core/values/CAgg.h"

namespace {

// Both kinds of map count here; a vector does not, so combine and difference treat it as one whole
// value.
bool isMap(const CAgg& value) { return value.getType() == CAgg::kMap || value.getType() == CAgg::kHSAtomMap; }

// Calls back with the entries of both as maps of one kind, that of the other.
template <class Work>
void withEntries(CAgg& value, CAgg& other, Work work) {
  // A text map in other turns value into a text map, too. Both references point into the values
  // themselves, so work changes them in place.
  if (auto* entries = other.getIf<CAgg::kHSAtomMap>()) {
    work(value.toHSAtomMap(), *entries);
  } else {
    work(value.toMap(), other.toMap());
  }
}

// Entries of other win and are moved out of it. With {a:1, b:{c:1}} and {b:{d:2}}, levels above 0
// give b as {c:1, d:2}, but level 0 replaces b by {d:2}.
void combine(CAgg& value, CAgg& other, int levels) {
  withEntries(value, other, [levels](auto& entries, auto& others) {
    for (auto& [key, otherValue] : others) {
      const auto [entry, isNew] = entries.try_emplace(key);
      if (levels > 0 && !isNew && isMap(otherValue)) {
        combine(entry->second, otherValue, levels - 1);
      } else {
        entry->second = std::move(otherValue);
      }
    }
  });
}

void difference(CAgg& value, CAgg& other, int levels);

bool hasNothingNew(CAgg& value, CAgg& other, int levels) {
  if (levels == 0 || !isMap(value) || value.getType() != other.getType()) return value == other;
  // This strips value even when the answer turns out to be false: what remains is the part that
  // differs.
  difference(value, other, levels - 1);
  return value.isCollectionTypeEmpty();
}

void difference(CAgg& value, CAgg& other, int levels) {
  withEntries(value, other, [levels](auto& entries, auto& others) {
    for (auto& [key, otherValue] : others) {
      const auto entry = entries.find(key);
      // {a:1, b:{c:1, d:2}} without {a:1, b:{c:1}} leaves {b:{d:2}} when nested, and all of b when
      // not. The loop runs over others, so erasing here does not disturb it.
      if (entry != entries.end() && hasNothingNew(entry->second, otherValue, levels)) entries.erase(entry);
    }
  });
}

}  // namespace

void CAgg::combine(CAgg other, bool nested) { ::combine(*this, other, nested ? kDeepest : 0); }

void CAgg::difference(CAgg other, bool nested) { ::difference(*this, other, nested ? kDeepest : 0); }

void CAgg::intersect(CAgg other) {
  withEntries(*this, other, [](auto& entries, auto& others) {
    std::erase_if(entries, [&others](const auto& entry) {
      const auto found = others.find(entry.first);
      return found == others.end() || entry.second != found->second;
    });
  });
}

// Reaching, adding and removing what a CAgg contains.
#include "plugin/core/values/CAggEntries.h"

#include "host/api/Core.h"

namespace {

// Stands for whatever is absent. A caller of the constant operators cannot tell it from a stored
// value without contents; find can, as it answers null.
const CAgg kNothing;

template <class Entries, class Key>
const CAgg* findIn(const Entries& entries, const Key& key) {
  const auto found = entries.find(key);
  return found != entries.end() ? &found->second : nullptr;
}

}  // namespace

const CAgg* CAgg::find(HSAtom key) const {
  if (const HSAtomMap* entries = getIf<kHSAtomMap>()) return findIn(*entries, key);
  if (const Map* entries = getIf<kMap>()) return findIn(*entries, keyOfAtom(key));
  return nullptr;
}

const CAgg* CAgg::find(const CEStr& key) const {
  if (const Map* entries = getIf<kMap>()) return findIn(*entries, key);
  HSAtom atom;
  const HSAtomMap* entries = getIf<kHSAtomMap>();
  // The atom is set only when existingAtom succeeds, so the order of the two conditions matters.
  return entries && Core::existingAtom(key.utf8().c_str(), &atom) ? findIn(*entries, atom) : nullptr;
}

const CAgg& CAgg::operator[](HSAtom key) const {
  const CAgg* value = find(key);
  return value ? *value : kNothing;
}

const CAgg& CAgg::operator[](const CEStr& key) const {
  const CAgg* value = find(key);
  return value ? *value : kNothing;
}

const CAgg& CAgg::element(int32_t index) const {
  const Vector* elements = getIf<kVector>();
  return elements && index >= 0 && std::size_t(index) < elements->size() ? (*elements)[std::size_t(index)] : kNothing;
}

// Adds an entry when there is none. A map keeps its kind and the key is adapted to it; any other
// value is first turned into the kind of map that suits the key.
CAgg& CAgg::operator[](HSAtom key) {
  if (HSAtomMap* entries = getIf<kHSAtomMap>()) return (*entries)[key];
  if (Map* entries = getIf<kMap>()) return (*entries)[keyOfAtom(key)];
  return toHSAtomMap()[key];
}

CAgg& CAgg::operator[](const CEStr& key) {
  if (HSAtomMap* entries = getIf<kHSAtomMap>()) return (*entries)[atomOfKey(key)];
  return toMap()[key];
}

CAgg& CAgg::element(int32_t index) {
  if (CAgg* element = elementAt(toVector(), index)) return *element;
  // Takes what is written to an impossible index. It is emptied at each such call, so nothing
  // written earlier is read back, but two such references in one thread are the same value.
  thread_local CAgg outside;
  return outside = CAgg();
}

bool CAgg::hasSameValue(HSAtom key, const CAgg& value) const {
  const CAgg* held = find(key);
  // An absent key differs from one that holds an empty value, which the constant operator would
  // not show.
  return held && *held == value;
}

// Unlike the operators, this changes the kind of the map to that of the key, even if there is
// nothing to remove.
void CAgg::remove(HSAtom key) { toHSAtomMap().erase(key); }
void CAgg::remove(const CEStr& key) { toMap().erase(key); }

bool CAgg::isCollectionTypeEmpty() const {
  const Map* entries = getIf<kMap>();
  const HSAtomMap* atomEntries = getIf<kHSAtomMap>();
  // An empty vector does not count, nor does a value that is no container.
  return (entries && entries->empty()) || (atomEntries && atomEntries->empty());
}

// The container is converted first, then each value that is not yet one of the kinds. There is no
// target document, so a text asked to become a PDF object would end as a default value.
CAgg::Map& CAgg::toMapOf(Kinds kinds) & {
  toMap();
  forEachValue(*this, [kinds](CAgg& value) { value.convert(kinds); });
  return *getIf<kMap>();
}

CAgg::HSAtomMap& CAgg::toHSAtomMapOf(Kinds kinds) & {
  toHSAtomMap();
  forEachValue(*this, [kinds](CAgg& value) { value.convert(kinds); });
  return *getIf<kHSAtomMap>();
}

CAgg::Vector& CAgg::toVectorOf(Kinds kinds) & {
  toVector();
  forEachValue(*this, [kinds](CAgg& value) { value.convert(kinds); });
  return *getIf<kVector>();
}

/*
 * Compares two objects side by side without recursion: areEqual() takes pairs from a stack, and
 * areAlike() decides plain values at once and puts the contents of containers on that stack. The
 * first difference ends the walk with false, and so do too many pairs of containers or a failure
 * to read. Pairs of indirect objects are remembered for later calls once a whole comparison has
 * succeeded.
 */
#include "host/pdf/objects/EqualContents.h"

#include "host/core/Errors.h"
#include "host/pdf/objects/StreamData.h"

namespace viewer {
namespace {

// Copies in another document have no references to pages.
bool isLeftOut(Object object) { return object.isNull() || hasName(object, "/Type", "/Page"); }

}  // namespace

bool EqualContents::areEqual(const Object& one, const Object& other, const std::set<std::string>& except) {
  constexpr std::size_t kMostContainers = 10'000;
  open_.clear();
  met_.clear();
  std::vector<Pair> shared;
  bool areEqual = true;
  const bool isRead = shielded([&] {
    for (openEntries(one, other, except); areEqual && !open_.empty();) {
      // The pair is copied, because areAlike() adds to the stack and may move its elements.
      const auto [a, b] = open_.back();
      open_.pop_back();
      areEqual = met_.size() < kMostContainers && areAlike(a, b);
      if (a.isIndirect() && b.isIndirect()) shared.emplace_back(identityOf(a), identityOf(b));
    }
  });
  // Not sooner, because a pair is noted before its contents are compared. Only identities are
  // kept, so the objects must live as long as this comparison is used.
  if (isRead && areEqual) shared_.insert(shared.begin(), shared.end());
  return isRead && areEqual;
}

// The last ones are looked at first: the words, the date and the place of a comment come long before its drawing.
void EqualContents::openEntries(Object one, Object other, const std::set<std::string>& except) {
  std::set<std::string> keys = one.getKeys();
  keys.merge(other.getKeys());
  // A missing key reads as null, so an entry of null equals none at all.
  for (const std::string& key : keys)
    if (!except.contains(key)) open_.emplace_back(one.getKey(key), other.getKey(key));
}

// Leaves what is in containers for later.
bool EqualContents::areAlike(Object one, Object other) {
  if (isLeftOut(one) || isLeftOut(other)) return isLeftOut(one) && isLeftOut(other);
  // This comes before the types are compared, so that 1 and 1.0 are equal.
  if (one.isNumber() && other.isNumber()) return numberOf(one) == numberOf(other);
  if (one.getTypeCode() != other.getTypeCode()) return false;
  if (one.isString()) return one.getStringValue() == other.getStringValue();
  if (!one.isArray() && !one.isDictionary() && !one.isStream()) return one.unparseResolved() == other.unparseResolved();
  const Pair pair(identityOf(one), identityOf(other));
  // A pair met before counts as equal, which ends circles of references. Its contents are already
  // on the stack or done, so a difference in them still gives false.
  if (shared_.contains(pair) || !met_.insert(pair).second) return true;
  if (one.isArray()) {
    const std::vector<Object> items = one.getArrayAsVector(), others = other.getArrayAsVector();
    for (std::size_t i = 0; i < items.size() && items.size() == others.size(); ++i)
      open_.emplace_back(items[i], others[i]);
    return items.size() == others.size();
  }
  openEntries(entriesOf(one), entriesOf(other), {"/Length"});
  return !one.isStream() || storedData(one) == storedData(other);
}

}  // namespace viewer

/*
 * Copies graphs of objects by making each indirect copy empty, noting it under its source, and
 * filling it later. copyOf() decides for each value whether it is kept, left out or copied;
 * indirectCopyOf() queues new copies in unfilled_, and fillAll() works until the queue is empty.
 * Only direct containers nested in each other use the stack.
 */
#include "host/pdf/objects/ObjectCopier.h"

#include <utility>

#include "host/pdf/objects/StreamData.h"

namespace viewer {
namespace {

bool isInPageTree(QPDFObjectHandle object) {
  return object.isDictionaryOfType("/Page") || object.isDictionaryOfType("/Pages");
}

}  // namespace

std::unordered_map<const QPDF*, ObjectCopier::Copies>& ObjectCopier::sharedCopies() {
  // Never destroyed, so the handles in it aren't released while the program ends.
  static auto& byTarget = *new std::unordered_map<const QPDF*, Copies>;
  return byTarget;
}

void ObjectCopier::shareCopies(QPDF& target, bool on) {
  // The key is an address: sharing must be switched off before the target goes, or a later
  // document at the same address would find these copies.
  if (on)
    sharedCopies().try_emplace(&target);
  else
    sharedCopies().erase(&target);
}

ObjectCopier::Copies& ObjectCopier::copiesFor(const QPDFObjectHandle& source) {
  const auto shared = sharedCopies().find(&target_);
  // Copies made with a chooser may differ from plain ones, so they stay with their copier, as do
  // copies of the target's own objects.
  return shared == sharedCopies().end() || choose_ || source.getOwningQPDF() == &target_ ? copies_ : shared->second;
}

QPDFObjectHandle ObjectCopier::copy(QPDFObjectHandle source) {
  // An indirect source is copied even if it is a page; only references met on the way stop at
  // pages.
  QPDFObjectHandle result = source.isIndirect() ? indirectCopyOf(source) : copyOf(source);
  fillAll();
  return result;
}

QPDFObjectHandle ObjectCopier::reserve(QPDFObjectHandle source) {
  const QPDFObjectHandle copy = target_.makeIndirectObject(emptyCopyOf(source));
  copies_.insert_or_assign(source.getObjectPtr(), Pair{source, copy});
  return copy;
}

QPDFObjectHandle ObjectCopier::complete(QPDFObjectHandle source) {
  // Throws if the source was never reserved.
  const Pair reserved = copies_.at(source.getObjectPtr());
  fill(reserved.source, reserved.copy);
  fillAll();
  return reserved.copy;
}

QPDFObjectHandle ObjectCopier::copyOf(QPDFObjectHandle source) {
  if (source.isIndirect()) {
    const bool isOfTarget = source.getOwningQPDF() == &target_;
    if (isOfTarget && shares_) return source;
    // A page that already has a copy isn't stopped here, so references to it lead to that copy.
    if (!copiesFor(source).contains(source.getObjectPtr()) && isInPageTree(source))
      return isOfTarget ? source : QPDFObjectHandle::newNull();
    return indirectCopyOf(source);
  }
  QPDFObjectHandle copy = emptyCopyOf(source);
  if (source.isDictionary() || source.isArray()) fill(source, copy);
  return copy;
}

QPDFObjectHandle ObjectCopier::indirectCopyOf(QPDFObjectHandle source) {
  // The copy is noted before it is filled. If A refers to B and B back to A, filling B finds the
  // copy of A and the circle closes.
  auto [found, isNew] = copiesFor(source).try_emplace(source.getObjectPtr());
  if (!isNew) return found->second.copy;
  const QPDFObjectHandle copy =
      source.isStream() ? target_.newStream() : target_.makeIndirectObject(emptyCopyOf(source));
  found->second = {source, copy};
  unfilled_.push_back({source, copy});
  return copy;
}

// The whole copy of a simple value, the empty container for others.
QPDFObjectHandle ObjectCopier::emptyCopyOf(QPDFObjectHandle source) {
  if (source.isDictionary()) return QPDFObjectHandle::newDictionary();
  if (source.isArray()) return QPDFObjectHandle::newArray();
  if (source.isBool()) return QPDFObjectHandle::newBool(source.getBoolValue());
  if (source.isInteger()) return QPDFObjectHandle::newInteger(source.getIntValue());
  if (source.isReal()) return QPDFObjectHandle::newReal(source.getRealValue());
  if (source.isName()) return QPDFObjectHandle::newName(source.getName());
  if (source.isString()) return QPDFObjectHandle::newString(source.getStringValue());
  return QPDFObjectHandle::newNull();
}

void ObjectCopier::fillAll() {
  while (!unfilled_.empty()) {
    // Taken out first, since filling may add to the vector.
    const Pair next = std::move(unfilled_.back());
    unfilled_.pop_back();
    fill(next.source, next.copy);
  }
}

void ObjectCopier::fill(QPDFObjectHandle source, QPDFObjectHandle copy) {
  if (source.isStream()) {
    const auto data = storedData(source);  // first: data that are made on demand complete the dictionary
    fill(source.getDict(), copy.getDict());
    setStoredData(copy, data);
  } else if (source.isDictionary()) {
    for (auto& [key, value] : source.getDictAsMap()) {
      QPDFObjectHandle chosen = choose_ ? choose_(source, key, value) : QPDFObjectHandle();
      // The chooser's value goes in without being copied.
      copy.replaceKey(key, chosen.isInitialized() ? chosen : copyOf(value));
    }
  } else if (source.isArray()) {
    for (const QPDFObjectHandle& element : source.getArrayAsVector()) copy.appendItem(copyOf(element));
  }
}

}  // namespace viewer

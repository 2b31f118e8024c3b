// The life of a value: copying, comparing, releasing.
//
// Trees come from files and from the net, nested as deeply as somebody likes. Copying and destroying go down a
// tree by calling themselves, but only to kDeepest; what lies deeper waits until the stack is free again.
#include "plugin/core/values/CAgg.h"

#include <algorithm>
#include <cstring>
#include <type_traits>

#include "host/api/HavrSupport.h"
#include "host/api/Mox.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/core/HostExceptions.h"
#include "plugin/core/values/CAggEntries.h"
#include "plugin/core/values/HFPDColorValue.h"

CAgg::CAgg(const CLazyAtom& atom) : CAgg(HSAtom(atom)) {}

CAgg::CAgg(HSStream stream, bool close)
    : value_(std::in_place_index<kHSStm>, std::make_shared<StreamHolder>(stream, close)) {}

// --- Copying -----------------------------------------------------------------------------------------

CAgg::CAgg(const CAgg& other) : value_(other.isContainer() ? Value() : other.value_) {
  // A container starts void, since copying its variant in the initializer would go down the tree
  // without being counted.
  if (other.isContainer()) copyContainer(other);
}

CAgg::CAgg(CAgg&& other) noexcept = default;

// The copy is complete before anything of this value goes, so an element may be assigned to the
// value that holds it.
CAgg& CAgg::operator=(const CAgg& other) { return *this = CAgg(other); }

CAgg& CAgg::operator=(CAgg&& other) noexcept {
  Value old;
  if (isContainer()) old = std::move(value_);  // goes last: the other may lie inside it
  value_ = std::move(other.value_);
  return *this;
}

// Copying value_ runs the copy constructor of the elements, and so this method again for nested
// containers. depth counts the calls open on this thread; at kDeepest the pair of source and
// target goes to the list of the outermost call instead, and both must stay in place until that
// call is done.
void CAgg::copyContainer(const CAgg& source) {
  thread_local int depth = 0;
  thread_local std::vector<std::pair<const CAgg*, CAgg*>>* postponed = nullptr;
  if (depth == kDeepest) {
    postponed->emplace_back(&source, this);  // an element lies in its final place already
    return;
  }
  std::vector<std::pair<const CAgg*, CAgg*>> own;
  if (depth == 0) postponed = &own;
  // A destructor lowers the count, so that a copy that throws does not leave it raised for the
  // thread.
  struct Level {
    Level() { depth++; }
    ~Level() { depth--; }
  } level;
  value_ = source.value_;
  // Only the outermost call finds anything here, since nested ones do not make their own list the
  // postponed one. Copying a pair may add new ones, so it is taken out first.
  while (!own.empty()) {
    const auto [from, to] = own.back();
    own.pop_back();
    to->value_ = from->value_;
  }
}

// --- Releasing ---------------------------------------------------------------------------------------

CAgg::~CAgg() {
  if (isContainer()) clear();
}

// Works like copyContainer: destroying the elements comes back here through ~CAgg, and at kDeepest
// the contents move to the outermost call's list. This value is then void and ends without going
// deeper.
void CAgg::clear() noexcept {
  thread_local int depth = 0;
  thread_local std::vector<Value>* postponed = nullptr;
  if (depth == kDeepest) {
    postponed->push_back(std::exchange(value_, Value()));
    return;
  }
  std::vector<Value> own;
  if (depth == 0) postponed = &own;
  depth++;
  value_.emplace<kVoid>();
  while (!own.empty()) {
    // Taken off the list before it dies at the end of the round, because its destruction may add
    // to the list.
    const Value ending = std::move(own.back());
    own.pop_back();
  }
  depth--;
}

// The host answers a failure here with a raise, but nobody is left to be told.

CAgg::StreamHolder::~StreamHolder() {
  if (stream && close) guarded([this] { HavrSupport::closeStream(stream); });
}

CAgg::PageReference::PageReference(PDPage page) : page_(page) {
  if (page_) PDModel::retainPage(page_);
}

CAgg::PageReference::~PageReference() {
  if (page_) guarded([this] { PDModel::releasePage(page_); });
}

// --- Comparing ---------------------------------------------------------------------------------------

namespace {

template <class Held>
bool isSame(const Held& a, const Held& b) {
  return a == b;
}
template <class Holder>
bool isSame(const std::shared_ptr<Holder>& a, const std::shared_ptr<Holder>& b) {
  return *a == *b;
}
bool isSame(MoxObj a, MoxObj b) { return a == b || Mox::isSameObject(a, b); }
bool isSame(PDAnnot a, PDAnnot b) { return a == b || PDModel::isSameAnnotation(a, b); }
bool isSame(const CMoxObjShadow& a, const CMoxObjShadow& b) { return isSame(a.getMoxObj(), b.getMoxObj()); }
bool isSame(const PDColorValue& a, const PDColorValue& b) { return HFPDColorValueEqual(a, b); }
bool isSame(const HSTimeRec& a, const HSTimeRec& b) {
  // memcmp would also compare padding; the assertion makes sure that there is none.
  static_assert(std::has_unique_object_representations_v<HSTimeRec>);
  return std::memcmp(&a, &b, sizeof a) == 0;
}

}  // namespace

bool CAgg::PageReference::operator==(const PageReference& other) const {
  if (page_ == other.page_) return true;
  // Different handles still count as one page when document and number agree; a null page equals
  // only a null one.
  return page_ && other.page_ && PDModel::pageDocument(page_) == PDModel::pageDocument(other.page_) &&
         PDModel::pageNumber(page_) == PDModel::pageNumber(other.page_);
}

bool CAgg::holdsSame(const CAgg& other) const {
  // Both values must be of the same kind, or get_if gives null; isSameValue checks that first.
  return std::visit([&other]<class Held>(const Held& held) { return isSame(held, *std::get_if<Held>(&other.value_)); },
                    value_);
}

bool operator==(const CAgg& a, const CAgg& b) {
  // Nested containers wait in this list instead of on the stack, so comparing deep trees needs no
  // deep calls.
  std::vector<std::pair<const CAgg*, const CAgg*>> pending;
  const auto isSameValue = [&pending](const CAgg& a, const CAgg& b) {
    if (a.getType() != b.getType()) return false;
    if (!a.isContainer()) return a.holdsSame(b);
    // True only for now: the contents are compared when the loop below takes the pair out.
    pending.emplace_back(&a, &b);
    return true;
  };
  const auto isSameEntry = [&isSameValue](const auto& a, const auto& b) {
    return a.first == b.first && isSameValue(a.second, b.second);
  };
  const auto haveSameValues = [&](const CAgg& a, const CAgg& b) {
    if (const CAgg::Map* entries = a.getIf<CAgg::kMap>()) {
      return std::ranges::equal(*entries, *b.getIf<CAgg::kMap>(), isSameEntry);
    }
    if (const CAgg::HSAtomMap* entries = a.getIf<CAgg::kHSAtomMap>()) {
      return std::ranges::equal(*entries, *b.getIf<CAgg::kHSAtomMap>(), isSameEntry);
    }
    return std::ranges::equal(*a.getIf<CAgg::kVector>(), *b.getIf<CAgg::kVector>(), isSameValue);
  };
  if (!isSameValue(a, b)) return false;
  while (!pending.empty()) {
    const auto [x, y] = pending.back();
    pending.pop_back();
    if (!haveSameValues(*x, *y)) return false;
  }
  return true;
}

// The life of a value: copying, comparing, releasing.
//
// Trees come from files and from the net, nested as deeply as somebody likes. So nothing here goes down a tree
// by calling itself: containers within containers wait in a list of their own.
#include "plugin/core/CAgg.h"

#include <algorithm>
#include <cstring>
#include <type_traits>

#include "host/api/HavrSupport.h"
#include "host/api/Mox.h"
#include "plugin/core/CAggEntries.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/core/HFPDColorValue.h"
#include "plugin/core/HostExceptions.h"

CAgg::CAgg(const CLazyAtom& atom) : CAgg(HSAtom(atom)) {}

// Copies of the value share this holder, so the stream is closed, if close is set, when the last
// of them goes.
CAgg::CAgg(HSStream stream, bool close)
    : value_(std::in_place_index<kHSStm>, std::make_shared<StreamHolder>(stream, close)) {}

CAgg::CAgg(PDActionClipboardData data)
    : value_(std::in_place_index<kPDActionClipboardData>, std::make_shared<ClipboardHolder>(data)) {}

// --- Copying -----------------------------------------------------------------------------------------

bool CAgg::hasContainers() const {
  bool found = false;
  forEachValue(*this, [&found](const CAgg& value) { found |= value.isContainer(); });
  return found;
}

// A value without containers inside is copied directly, at most one level deep. Otherwise this
// value starts with a default Value, its type then differs from the other's, and copyTree builds
// the tree.
CAgg::CAgg(const CAgg& other) : value_(other.hasContainers() ? Value() : other.value_) {
  if (getType() != other.getType()) copyTree(other);
}

void CAgg::copyTree(const CAgg& source) {
  // Each pair is a container still to be copied and the place for its copy. Leaves are copied on
  // the spot, so only containers wait, and a deep tree costs heap instead of call stack.
  std::vector<std::pair<const CAgg*, CAgg*>> pending{{&source, this}};
  const auto copyValue = [&pending](const CAgg& from, CAgg& to) {
    if (from.isContainer()) {
      pending.emplace_back(&from, &to);
    } else {
      to.value_ = from.value_;
    }
  };
  const auto copyMap = [&copyValue](const auto& entries, auto& copies) {
    for (const auto& [key, value] : entries) {
      // The place is queued while later entries are still being added, so the map must not move
      // its entries. They come in the source's order, which makes the end the right hint.
      copyValue(value, copies.emplace_hint(copies.end(), key, CAgg())->second);
    }
  };
  while (!pending.empty()) {
    const auto [from, to] = pending.back();
    pending.pop_back();
    if (const Map* entries = from->getIf<kMap>()) {
      copyMap(*entries, to->value_.emplace<kMap>());
    } else if (const HSAtomMap* entries = from->getIf<kHSAtomMap>()) {
      copyMap(*entries, to->value_.emplace<kHSAtomMap>());
    } else {
      const Vector& elements = *from->getIf<kVector>();
      // Full size from the start: growing later would move the elements that pending already
      // points to.
      Vector& copies = to->value_.emplace<kVector>(elements.size());
      for (std::size_t i = 0; i < elements.size(); i++) copyValue(elements[i], copies[i]);
    }
  }
}

CAgg& CAgg::operator=(CAgg&& other) noexcept {
  if (isContainer()) {
    Value taken = std::move(other.value_);  // first: the other may lie inside this value
    clear();
    value_ = std::move(taken);
  } else {
    value_ = std::move(other.value_);
  }
  return *this;
}

// --- Releasing ---------------------------------------------------------------------------------------

void CAgg::clear() noexcept {
  // Containers move out of their parent into pending and leave a default Value behind, so each one
  // is destroyed with only leaves in it. When map A holds map B and B holds map C, B is taken out
  // first, A goes when B moves into value_, and B goes when C does.
  std::vector<Value> pending;
  const auto takeContainers = [&pending](CAgg& container) {
    forEachValue(container, [&pending](CAgg& value) {
      if (value.isContainer()) pending.push_back(std::exchange(value.value_, Value()));
    });
  };
  takeContainers(*this);
  while (!pending.empty()) {
    value_ = std::move(pending.back());  // the one before has nothing left that goes deep
    pending.pop_back();
    takeContainers(*this);
  }
  value_.emplace<kVoid>();
}

// The host answers a failure here with a raise, but nobody is left to be told.

CAgg::StreamHolder::~StreamHolder() {
  if (stream && close) guarded([this] { HavrSupport::closeStream(stream); });
}

CAgg::ClipboardHolder::~ClipboardHolder() {
  if (data) guarded([this] { PDModel::destroyActionClipboard(data); });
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
// Compares what the holders hold, not their addresses; neither pointer may be null.
template <class Holder>
bool isSame(const std::shared_ptr<Holder>& a, const std::shared_ptr<Holder>& b) {
  return *a == *b;
}
bool isSame(MoxObj a, MoxObj b) { return a == b || Mox::isSameObject(a, b); }
bool isSame(PDAnnot a, PDAnnot b) { return a == b || PDModel::isSameAnnotation(a, b); }
bool isSame(const CMoxObjShadow& a, const CMoxObjShadow& b) { return isSame(a.getMoxObj(), b.getMoxObj()); }
bool isSame(const PDColorValue& a, const PDColorValue& b) { return HFPDColorValueEqual(a, b); }
bool isSame(const HSTimeRec& a, const HSTimeRec& b) {
  // Comparing bytes is right only while the record has no padding, whose content is unspecified;
  // the assertion stops the build if that changes.
  static_assert(std::has_unique_object_representations_v<HSTimeRec>);
  return std::memcmp(&a, &b, sizeof a) == 0;
}

}  // namespace

// Different handles can stand for one page: two for page 3 of the same document are equal. A null
// page equals only another null one.
bool CAgg::PageReference::operator==(const PageReference& other) const {
  if (page_ == other.page_) return true;
  return page_ && other.page_ && PDModel::pageDocument(page_) == PDModel::pageDocument(other.page_) &&
         PDModel::pageNumber(page_) == PDModel::pageNumber(other.page_);
}

// Both values must have the same type, or std::get throws. Containers stay out, as == on them
// would call operator== for their values and so go down the tree.
bool CAgg::holdsSame(const CAgg& other) const {
  return std::visit(
      [&other](const auto& held) {
        using Held = std::decay_t<decltype(held)>;
        return isSame(held, std::get<Held>(other.value_));
      },
      value_);
}

bool operator==(const CAgg& a, const CAgg& b) {
  std::vector<std::pair<const CAgg*, const CAgg*>> pending;
  const auto isSameValue = [&pending](const CAgg& a, const CAgg& b) {
    if (a.getType() != b.getType()) return false;
    if (!a.isContainer()) return a.holdsSame(b);
    pending.emplace_back(&a, &b);
    // True means only that no difference is known yet; the pair is compared when its turn comes.
    return true;
  };
  const auto isSameEntry = [&isSameValue](const auto& a, const auto& b) {
    return a.first == b.first && isSameValue(a.second, b.second);
  };
  const auto haveSameValues = [&](const CAgg& a, const CAgg& b) {
    if (const CAgg::Map* entries = a.getIf<CAgg::kMap>()) {
      // Entries are compared pairwise in map order, and a different number of them is a
      // difference. The type check before queuing makes the second getIf non-null.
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

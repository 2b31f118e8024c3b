/*
 * Turns fixed-point numbers into PDF arrays, reusing objects that the document was given lately.
 * newNumbers() makes a new array whose elements may be shared; sharedNumbers() may answer a whole
 * array made before. Both refuse saturated numbers first, then take the RecentNumbers of the
 * store's document, which keeps numbers and arrays in two separate memories. A store without a
 * document has no such memory, and gets new objects each time.
 */
#include "host/pdf/objects/NumberArrays.h"

#include <algorithm>
#include <array>
#include <numeric>
#include <utility>
#include <vector>

#include "host/api/viewer/LongDrawings.h"
#include "host/core/Errors.h"
#include "host/core/FixedNumbers.h"
#include "host/pdf/documents/Documents.h"
#include "host/pdf/objects/Rectangles.h"

namespace viewer {
namespace {

QPDFObjectHandle newNumber(HSFixed number) {
  constexpr int kExactDigits = 5;
  return QPDFObjectHandle::newReal(fixedText(number, kExactDigits));
}

// Remembers the arrays that a document was asked for last, as objects.
template <class Key, int kPlaceBits>
class Recent {
 public:
  // The answer refers into the memory, where a later call may swap or replace it, so callers copy
  // the handle before they ask again.
  template <class Make, class Drop>
  const QPDFObjectHandle& find(const Key& key, uint32_t hash, Make make, Drop drop) {
    // The multiplication wraps at 32 bits, and its highest bits choose the place, so neighbours
    // are spread: with 12 bits, hash 1 goes to place 2531 and hash 2 to 966.
    auto& [latest, older] = places_[hash * 0x9E3779B9u >> (32 - kPlaceBits)];
    if (latest.is(key)) return latest.object;
    // Brings the older one to the front. If it isn't the wanted one either, it is the one to be
    // replaced, while the one asked for last stays.
    std::swap(latest, older);
    if (latest.is(key)) return latest.object;
    if (latest.object.isInitialized()) drop(latest.object);
    latest = {key, make()};
    return latest.object;
  }

 private:
  struct Known {
    Key key{};
    QPDFObjectHandle object;

    // An unused place has the key 0, which would pass for the number 0 if the object weren't
    // checked.
    bool is(const Key& other) const { return key == other && object.isInitialized(); }
  };
  // Each key has one place for itself and many others. Two of them are remembered there, the latest first.
  std::array<std::pair<Known, Known>, 1 << kPlaceBits> places_;
};

// The unused numbers stay 0, so the count has to tell {1} from {1, 0}. The array has no room for
// more than kMostSharedNumbers; sharedNumbers() checks that before.
struct FewNumbers {
  explicit FewNumbers(std::span<const HSFixed> all = {}) : count(all.size()) {
    std::ranges::copy(all, numbers.begin());
  }
  bool operator==(const FewNumbers&) const = default;
  uint32_t hash() const {
    return std::accumulate(numbers.begin(), numbers.end(), uint32_t(count),
                           [](uint32_t hash, HSFixed number) { return hash * 31 + uint32_t(number); });
  }

  size_t count;
  std::array<HSFixed, kMostSharedNumbers> numbers{};
};

class RecentNumbers {
 public:
  explicit RecentNumbers(Document& document) : store_(document.store()) {}

  const QPDFObjectHandle& number(HSFixed number) {
    return numbers_.find(
        number, uint32_t(number), [&] { return newNumber(number); },
        [&](const QPDFObjectHandle& old) { store_.discard(old); });
  }
  const QPDFObjectHandle& array(std::span<const HSFixed> numbers) {
    const FewNumbers few(numbers);
    // Making an array asks numbers_, never arrays_, so the place being filled here isn't touched
    // meanwhile.
    return arrays_.find(
        few, few.hash(), [&] { return newNumbers(store_, numbers); }, [](const QPDFObjectHandle&) {});
  }

 private:
  ObjectStore& store_;
  Recent<HSFixed, 12> numbers_;
  Recent<FewNumbers, 10> arrays_;
};

void refuseSaturated(std::span<const HSFixed> numbers) {
  if (std::ranges::any_of(numbers, [](HSFixed number) { return isSaturated(number); })) raise(kErrorOutOfReach);
}

}  // namespace

QPDFObjectHandle newNumbers(ObjectStore& store, std::span<const HSFixed> numbers) {
  refuseSaturated(numbers);
  RecentNumbers* const recent = store.document() ? &store.document()->part<RecentNumbers>() : nullptr;
  std::vector<QPDFObjectHandle> elements;
  elements.reserve(numbers.size());
  for (const HSFixed number : numbers) elements.push_back(recent ? recent->number(number) : newNumber(number));
  return QPDFObjectHandle::newArray(elements);
}

QPDFObjectHandle sharedNumbers(ObjectStore& store, std::span<const HSFixed> numbers) {
  refuseSaturated(numbers);
  const bool areFew = !numbers.empty() && numbers.size() <= size_t{kMostSharedNumbers};
  return areFew && store.document() ? store.document()->part<RecentNumbers>().array(numbers)
                                    : newNumbers(store, numbers);
}

QPDFObjectHandle sharedNumbers(ObjectStore& store, const HSFixedRect& rect) {
  // The order that PDF has for rectangles: the lower left corner, then the upper right one.
  return sharedNumbers(store, std::array{rect.left, rect.bottom, rect.right, rect.top});
}

QPDFObjectHandle sharedNumbers(ObjectStore& store, const HSFixedMatrix& m) {
  // h and v are the shift, which comes last in a PDF matrix.
  return sharedNumbers(store, std::array{m.a, m.b, m.c, m.d, m.h, m.v});
}

}  // namespace viewer

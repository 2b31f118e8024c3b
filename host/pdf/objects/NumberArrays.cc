#include "host/pdf/objects/NumberArrays.h"

#include <array>
#include <utility>
#include <vector>

#include "host/core/FixedNumbers.h"
#include "host/pdf/documents/Documents.h"

namespace viewer {
namespace {

struct KnownNumber {
  HSFixed number = 0;
  QPDFObjectHandle object;

  bool is(HSFixed other) const { return number == other && object.isInitialized(); }
};

QPDFObjectHandle newNumber(HSFixed number) {
  constexpr int kExactDigits = 5;
  return QPDFObjectHandle::newReal(fixedText(number, kExactDigits));
}

// The numbers that a document was asked for last, as objects.
class RecentNumbers {
 public:
  explicit RecentNumbers(Document& document) : document_(document) {}

  const QPDFObjectHandle& object(HSFixed number) {
    auto& [latest, older] = places_[uint32_t(number) * 0x9E3779B9u >> (32 - kPlaceBits)];
    if (latest.is(number)) return latest.object;
    std::swap(latest, older);
    if (latest.is(number)) return latest.object;
    if (latest.object.isInitialized()) document_.store().discard(latest.object);
    latest = {number, newNumber(number)};
    return latest.object;
  }

 private:
  // Each number has one place for itself and many others. Two of them are remembered there, the latest first.
  static constexpr int kPlaceBits = 12;
  std::array<std::pair<KnownNumber, KnownNumber>, 1 << kPlaceBits> places_;
  Document& document_;
};

}  // namespace

QPDFObjectHandle newNumbers(ObjectStore& store, std::span<const HSFixed> numbers) {
  RecentNumbers* const recent = store.document() ? &store.document()->part<RecentNumbers>() : nullptr;
  std::vector<QPDFObjectHandle> elements;
  elements.reserve(numbers.size());
  for (const HSFixed number : numbers) elements.push_back(recent ? recent->object(number) : newNumber(number));
  return QPDFObjectHandle::newArray(elements);
}

QPDFObjectHandle newNumbers(ObjectStore& store, const HSFixedRect& rect) {
  return newNumbers(store, std::array{rect.left, rect.bottom, rect.right, rect.top});
}

QPDFObjectHandle newNumbers(ObjectStore& store, const HSFixedMatrix& m) {
  return newNumbers(store, std::array{m.a, m.b, m.c, m.d, m.h, m.v});
}

}  // namespace viewer

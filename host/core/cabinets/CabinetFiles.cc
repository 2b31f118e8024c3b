// The form of cabinets in files.
//
// "HVCABNT1", the length and the sum of what follows, then the entries: their number, and for each
// its kind, key and value. Numbers are little-endian, texts UTF-16, strings and keys counted bytes.
#include <bit>
#include <cstring>

#include "host/core/Errors.h"
#include "host/core/HostStart.h"
#include "host/core/cabinets/Cabinets.h"
#include "host/core/files/Streams.h"

namespace viewer {
namespace {

constexpr std::string_view kMark = "HVCABNT1";
// Eight bytes of mark, four of length and four of sum.
constexpr size_t kHeaderSize = 16;
constexpr int kDeepest = 64;  // cabinets within cabinets; also when writing, so that all can be read back

uint32_t sumOf(std::string_view bytes) {  // FNV-1a
  uint32_t sum = 2166136261u;
  for (char byte : bytes) sum = (sum ^ uint8_t(byte)) * 16777619u;
  return sum;
}

class Writer {
 public:
  template <class Number>
  void number(Number value) {
    // Shifting instead of copying memory puts the low byte first on every machine: a uint16_t of
    // 0x0102 becomes 02 01.
    for (size_t index = 0; index < sizeof value; ++index) bytes_ += char(value >> (8 * index));
  }
  void counted(std::string_view bytes) {
    number(uint32_t(bytes.size()));
    bytes_ += bytes;
  }
  void cabinet(const HSCabinetRec& cabinet, int depth = 0) {
    if (depth > kDeepest) raise(kErrorBadParameter, "too many cabinets within cabinets");
    uint32_t count = 0;
    // Pointers are left out of the count as well as of the loop below, since the reader takes
    // exactly this many entries.
    for (const auto& entry : cabinet.entries()) count += kindOf(entry.value) != kPointerEntry;
    number(count);
    for (const auto& [key, value] : cabinet.entries()) {
      if (kindOf(value) == kPointerEntry) continue;
      // The number of the kind becomes part of the file, so renumbering HSEntryKind would change
      // what stored cabinets mean.
      number(uint8_t(kindOf(value)));
      counted(key);
      std::visit([&](const auto& held) { this->value(held, depth); }, value);
    }
  }
  const std::string& bytes() const { return bytes_; }

 private:
  void value(std::monostate, int) {}
  void value(bool value, int) { number(uint8_t(value)); }
  void value(int32_t value, int) { number(uint32_t(value)); }
  void value(uint32_t value, int) { number(value); }
  // The bit pattern is kept, so no digits are lost as they could be in a decimal form.
  void value(double value, int) { number(std::bit_cast<uint64_t>(value)); }
  void value(AtomValue value, int) {  // atoms differ from run to run, their words do not
    // The flag tells kNoAtom from an atom whose word is empty.
    number(uint8_t(value.atom != kNoAtom));
    counted(value.atom == kNoAtom ? "" : atomText(value.atom));
  }
  void value(const HeapString& value, int) { counted(value.get()); }
  void value(const std::string& value, int) { counted(value); }
  void value(const OwnedText& value, int) {
    number(value->language);
    number(value->country);
    number(uint32_t(value->units().size()));
    for (char16_t unit : value->units()) number(uint16_t(unit));
  }
  // Not reached, as cabinet() skips pointers, but std::visit needs an overload for each
  // alternative.
  void value(const PointerValue&, int) {}
  void value(const OwnedCabinet& value, int depth) { cabinet(*value, depth + 1); }

  std::string bytes_;
};

struct Damaged {};

class Reader {
 public:
  explicit Reader(std::string_view bytes) : rest_(bytes) {}

  template <class Number>
  Number number() {
    Number value = 0;
    const std::string_view bytes = take(sizeof value);
    // Each byte is widened to Number before the shift, as a shift by up to 56 bits needs all of a
    // uint64_t.
    for (size_t index = 0; index < sizeof value; ++index) value |= Number(Number(uint8_t(bytes[index])) << (8 * index));
    return value;
  }
  std::string_view counted() { return take(number<uint32_t>()); }

  void cabinet(HSCabinetRec& cabinet, int depth = 0) {
    if (depth > kDeepest) throw Damaged();
    // Nothing is reserved for the count, so a number that is too large just runs into the end of
    // the bytes and throws in take().
    for (uint32_t count = number<uint32_t>(); count > 0; --count) {
      const auto kind = HSEntryKind(number<uint8_t>());
      const std::string key(counted());
      cabinet.put(key.c_str(), value(kind, depth));
    }
  }
  bool isAtEnd() const { return rest_.empty(); }

 private:
  // All reading passes through here, so this one check keeps every view within the bytes given.
  // The views point into the caller's buffer and last no longer than it does.
  std::string_view take(size_t size) {
    if (size > rest_.size()) throw Damaged();
    const std::string_view taken = rest_.substr(0, size);
    rest_.remove_prefix(size);
    return taken;
  }

  CabinetValue value(HSEntryKind kind, int depth) {
    switch (kind) {
      case kNullEntry:
        return std::monostate();
      case kBooleanEntry:
        return number<uint8_t>() != 0;
      case kIntegerEntry:
        return int32_t(number<uint32_t>());
      case kUnsignedEntry:
        return number<uint32_t>();
      case kDoubleEntry:
        return std::bit_cast<double>(number<uint64_t>());
      case kAtomEntry: {
        const bool isWord = number<uint8_t>() != 0;
        const std::string_view word = counted();
        return AtomValue{isWord ? atom(word) : kNoAtom};
      }
      case kStringEntry:
        return HeapString(heapCopy(counted()));
      case kBytesEntry:
        return std::string(counted());
      case kTextEntry:
        return text();
      case kCabinetEntry: {
        OwnedCabinet nested = newCabinet();
        cabinet(*nested, depth + 1);
        return nested;
      }
      // kPointerEntry ends up here too, since the writer leaves pointers out.
      default:
        throw Damaged();
    }
  }

  OwnedText text() {
    const auto language = number<uint16_t>(), country = number<uint16_t>();
    // Widened before doubling: in 32 bits a count of 0x80000000 would wrap to 0 bytes. take()
    // throws before units is allocated.
    const std::string_view bytes = take(size_t(number<uint32_t>()) * 2);
    std::u16string units(bytes.size() / 2, 0);
    for (size_t index = 0; index < units.size(); ++index)
      units[index] = char16_t(uint8_t(bytes[2 * index]) | uint8_t(bytes[2 * index + 1]) << 8);
    OwnedText text(newText(std::move(units)));
    text->language = language;
    text->country = country;
    return text;
  }

  std::string_view rest_;
};

}  // namespace

// The body comes first because the header needs its size and sum. A single integer under the key
// "a" takes 4 bytes for the count, 1 for the kind, 4 + 1 for the key and 4 for the value: 14, or
// 30 with the header.
std::string toBytes(const HSCabinetRec& cabinet) {
  Writer body;
  body.cabinet(cabinet);
  Writer header;
  header.number(uint32_t(body.bytes().size()));
  header.number(sumOf(body.bytes()));
  return std::string(kMark) + header.bytes() + body.bytes();
}

OwnedCabinet readCabinet(HSStream stream) {
  std::string bytes = readBytes(stream, kHeaderSize);
  if (bytes.size() < kHeaderSize || !bytes.starts_with(kMark)) return nullptr;
  const auto length = Reader(std::string_view(bytes).substr(kMark.size())).number<uint32_t>();
  // A stream that ends early gives fewer bytes, which cabinetFromBytes() notices by the length.
  return cabinetFromBytes(bytes += readBytes(stream, length));
}

OwnedCabinet cabinetFromBytes(std::string_view bytes) {
  if (bytes.size() < kHeaderSize || !bytes.starts_with(kMark)) return nullptr;
  Reader header(bytes.substr(kMark.size()));
  const auto length = header.number<uint32_t>(), sum = header.number<uint32_t>();
  // Longer files are fine: a short cabinet may have been written over a long one.
  const std::string_view body = bytes.substr(kHeaderSize, length);
  // substr() stops at the end of the bytes, so a body shorter than the length means that the file
  // was cut off.
  if (body.size() < length || sumOf(body) != sum) return nullptr;
  // A matching sum does not prove that the entries are well formed, so reading them can still
  // throw.
  try {
    OwnedCabinet cabinet = newCabinet();
    Reader reader(body);
    reader.cabinet(*cabinet);
    // Bytes left over mean that the count and the length disagree.
    return reader.isAtEnd() ? std::move(cabinet) : nullptr;
  } catch (const Damaged&) {
    return nullptr;
  }
}

}  // namespace viewer

#include "plugin/core/text/TextEncoding.h"

#include <algorithm>
#include <array>
#include <cstring>

namespace {

constexpr char16_t kReplacement = 0xFFFD;
constexpr char16_t kBullet = 0x2022;

constexpr std::array<char16_t, 256> makeUnitsOfPDFDoc() {
  constexpr char16_t accents[] = {0x02D8, 0x02C7, 0x02C6, 0x02D9, 0x02DD, 0x02DB, 0x02DA, 0x02DC};  // 0x18 to 0x1F
  constexpr char16_t signs[] = {                                                                    // 0x80 to 0xA0
                                0x2022, 0x2020, 0x2021, 0x2026, 0x2014, 0x2013, 0x0192, 0x2044, 0x2039, 0x203A, 0x2212,
                                0x2030, 0x201E, 0x201C, 0x201D, 0x2018, 0x2019, 0x201A, 0x2122, 0xFB01, 0xFB02, 0x0141,
                                0x0152, 0x0160, 0x0178, 0x017D, 0x0131, 0x0142, 0x0153, 0x0161, 0x017E, 0x009F, 0x20AC};
  std::array<char16_t, 256> units{};
  for (std::size_t byte = 0; byte < units.size(); ++byte) units[byte] = char16_t(byte);
  std::copy(std::begin(accents), std::end(accents), units.begin() + 0x18);
  std::copy(std::begin(signs), std::end(signs), units.begin() + 0x80);
  return units;
}
constexpr std::array<char16_t, 256> kUnitOfPDFDoc = makeUnitsOfPDFDoc();

// The way back; 0 for what PDFDocEncoding lacks, and for the zero unit itself.
constexpr std::array<uint8_t, 0x10000> makePDFDocOfUnit() {
  std::array<uint8_t, 0x10000> bytes{};
  for (std::size_t byte = 0; byte < kUnitOfPDFDoc.size(); ++byte) bytes[kUnitOfPDFDoc[byte]] = uint8_t(byte);
  bytes[0x7F] = bytes[0x9F] = bytes[0xAD] = 0;  // open places: other programs show nothing there
  return bytes;
}
constexpr std::array<uint8_t, 0x10000> kPDFDocOfUnit = makePDFDocOfUnit();

bool isContinuation(unsigned char byte) { return (byte & 0xC0) == 0x80; }

// Takes one character off the front. False when the bytes there are damaged; one byte is taken then.
bool takeUTF8Character(std::string_view& utf8, char32_t& character) {
  const auto first = static_cast<unsigned char>(utf8[0]);
  const std::size_t length = first < 0x80   ? 1
                             : first < 0xC2 ? 0
                             : first < 0xE0 ? 2
                             : first < 0xF0 ? 3
                             : first < 0xF5 ? 4
                                            : 0;
  character = length == 1 ? first : first & (0x7F >> length);
  bool valid = length > 0 && length <= utf8.size();
  for (std::size_t at = 1; valid && at < length; ++at) {
    const auto byte = static_cast<unsigned char>(utf8[at]);
    valid = isContinuation(byte);
    character = character << 6 | (byte & 0x3F);
  }
  valid = valid && !(length == 3 && (character < 0x800 || (character >= 0xD800 && character < 0xE000))) &&
          !(length == 4 && (character < 0x10000 || character > 0x10FFFF));
  utf8.remove_prefix(valid ? length : 1);
  return valid;
}

std::size_t asciiLength(std::string_view bytes) {
  std::size_t at = 0;
  for (uint64_t eight; at + sizeof eight <= bytes.size(); at += sizeof eight) {
    std::memcpy(&eight, bytes.data() + at, sizeof eight);
    if (eight & 0x8080808080808080) break;
  }
  while (at < bytes.size() && static_cast<unsigned char>(bytes[at]) < 0x80) ++at;
  return at;
}

void appendUTF8(std::string& utf8, char32_t character) {
  const auto continuation = [&](int shift) { return char(0x80 | ((character >> shift) & 0x3F)); };
  if (character < 0x80) {
    utf8 += char(character);
  } else if (character < 0x800) {
    utf8 += {char(0xC0 | character >> 6), continuation(0)};
  } else if (character < 0x10000) {
    utf8 += {char(0xE0 | character >> 12), continuation(6), continuation(0)};
  } else {
    utf8 += {char(0xF0 | character >> 18), continuation(12), continuation(6), continuation(0)};
  }
}

}  // namespace

bool IsASCII(std::string_view bytes) { return asciiLength(bytes) == bytes.size(); }

bool IsUTF8(std::string_view bytes) {
  for (char32_t character; !bytes.empty();) {
    bytes.remove_prefix(asciiLength(bytes));
    if (!bytes.empty() && !takeUTF8Character(bytes, character)) return false;
  }
  return true;
}

std::u16string UTF16FromUTF8(std::string_view utf8) {
  std::u16string units;
  units.reserve(utf8.size());
  while (!utf8.empty()) {
    const std::size_t ascii = asciiLength(utf8);
    units.append(utf8.begin(), utf8.begin() + std::ptrdiff_t(ascii));
    utf8.remove_prefix(ascii);
    if (utf8.empty()) break;
    char32_t character;
    if (!takeUTF8Character(utf8, character)) character = kReplacement;
    AppendCharacter(units, character);
  }
  return units;
}

void AppendCharacter(std::u16string& units, char32_t character) {
  if (character < 0x10000)
    units += char16_t(character);
  else
    units += {char16_t(0xD7C0 + (character >> 10)), char16_t(0xDC00 | (character & 0x3FF))};
}

std::string UTF8FromUTF16(std::u16string_view units) {
  std::string utf8;
  utf8.reserve(units.size());
  while (!units.empty()) appendUTF8(utf8, TakeCharacter(units));
  return utf8;
}

char32_t TakeCharacter(std::u16string_view& units) {
  const char32_t unit = units[0];
  const bool isPair = (unit & 0xFC00) == 0xD800 && units.size() > 1 && (units[1] & 0xFC00) == 0xDC00;
  const char32_t second = isPair ? units[1] : 0;
  units.remove_prefix(isPair ? 2 : 1);
  if (isPair) return 0x10000 + ((unit - 0xD800) << 10) + (second - 0xDC00);
  return (unit & 0xF800) == 0xD800 ? char32_t(kReplacement) : unit;
}

char16_t UnitOfPDFDocByte(char byte) { return kUnitOfPDFDoc[static_cast<unsigned char>(byte)]; }

std::u16string UTF16FromPDFDoc(std::string_view bytes) {
  std::u16string units(bytes.size(), u'\0');
  std::transform(bytes.begin(), bytes.end(), units.begin(), UnitOfPDFDocByte);
  return units;
}

std::optional<std::string> PDFDocFromUTF16(std::u16string_view units) {
  std::string bytes(units.size(), '\0');
  for (std::size_t at = 0; at < units.size(); ++at) {
    const uint8_t byte = kPDFDocOfUnit[units[at]];
    if (byte == 0 && units[at] != 0) return std::nullopt;
    bytes[at] = char(byte);
  }
  return bytes;
}

std::string PDFDocFromUTF16WithBullets(std::u16string_view units) {
  std::string bytes(units.size(), '\0');
  std::transform(units.begin(), units.end(), bytes.begin(), [](char16_t unit) {
    const uint8_t byte = kPDFDocOfUnit[unit];
    return char(byte != 0 || unit == 0 ? byte : kPDFDocOfUnit[kBullet]);
  });
  return bytes;
}

std::u16string UTF16FromBigEndian(std::string_view bytes) {
  std::u16string units(bytes.size() / 2, u'\0');
  for (std::size_t at = 0; at < units.size(); ++at) units[at] = UnitOfBigEndian(bytes.data() + 2 * at);
  return units;
}

std::string BigEndianFromUTF16(std::u16string_view units) {
  std::string bytes(units.size() * 2, '\0');
  for (std::size_t at = 0; at < units.size(); ++at) {
    bytes[2 * at] = char(units[at] >> 8);
    bytes[2 * at + 1] = char(units[at]);
  }
  return bytes;
}

/*
 * Converts between UTF-16, UTF-8 and the bytes in which scripts keep their strings. Going in, each
 * unit becomes one to three bytes by itself, so half of a surrogate pair survives the round trip.
 * Pure ASCII is the same in all these forms but UTF-16, so it is copied without decoding.
 */
#include "host/script/ScriptText.h"

#include <algorithm>

#include "host/core/Encodings.h"

namespace viewer {
namespace {

bool isASCII(std::string_view bytes) {
  return std::ranges::all_of(bytes, [](char byte) { return uint8_t(byte) < 0x80; });
}

}  // namespace

std::string toScript(std::u16string_view units) {
  std::string bytes;
  bytes.reserve(units.size() + units.size() / 8);
  for (const char16_t unit : units) {
    if (unit < 0x80) {
      bytes += char(unit);
      continue;
    }
    if (unit < 0x800) {
      bytes += char(0xC0 | unit >> 6);
    } else {
      bytes += char(0xE0 | unit >> 12);
      bytes += char(0x80 | (unit >> 6 & 0x3F));
    }
    bytes += char(0x80 | (unit & 0x3F));
  }
  return bytes;
}

std::string toScript(std::string_view utf8) { return isASCII(utf8) ? std::string(utf8) : toScript(fromUTF8(utf8)); }

std::u16string fromScript(std::string_view bytes) {
  if (isASCII(bytes)) return {bytes.begin(), bytes.end()};
  std::u16string units;
  units.reserve(bytes.size());
  for (size_t index = 0; index < bytes.size();) {
    const uint8_t lead = uint8_t(bytes[index++]);
    // The lead byte tells how many bytes follow. A stray following byte, 0x80 to 0xBF, counts as a
    // character of its own.
    int more = lead < 0xC0 ? 0 : lead < 0xE0 ? 1 : lead < 0xF0 ? 2 : 3;
    char32_t character = more ? lead & (0x3F >> more) : lead;
    for (; more > 0 && index < bytes.size(); --more) character = character << 6 | (uint8_t(bytes[index++]) & 0x3F);
    if (character < 0x10000) {
      units += char16_t(character);
    } else {  // as in the source text of a script
      // Four-byte input becomes two units: 0x1F600 gives 0xD800 + 0x3D = 0xD83D and 0xDC00 + 0x200
      // = 0xDE00.
      units += char16_t(0xD800 + ((character - 0x10000) >> 10 & 0x3FF));
      units += char16_t(0xDC00 + (character & 0x3FF));
    }
  }
  return units;
}

std::string fromScriptToUTF8(std::string_view bytes) {
  return isASCII(bytes) ? std::string(bytes) : toUTF8(fromScript(bytes));
}

std::string toScriptFromBorder(const char* text) {
  if (!text) return {};
  // For an empty text the first comparison already decides, so the byte behind its zero is not
  // read.
  if (uint8_t(text[0]) != 0xFE || uint8_t(text[1]) != 0xFF) return toScript(std::string_view(text));
  std::u16string units;
  // Reading byte by byte asks for no alignment of the text. Both bytes must be zero to end it,
  // since one zero byte is part of every ASCII character here.
  for (const auto* unit = reinterpret_cast<const uint8_t*>(text) + 2; unit[0] || unit[1]; unit += 2)
    units += char16_t(unit[0] << 8 | unit[1]);
  return toScript(units);
}

std::string toMarkedUTF16(std::u16string_view units) {
  std::string bytes = "\xFE\xFF";
  bytes.reserve(2 + 2 * units.size());
  for (const char16_t unit : units) {
    bytes += char(unit >> 8);
    bytes += char(unit & 0xFF);
  }
  return bytes;
}

}  // namespace viewer

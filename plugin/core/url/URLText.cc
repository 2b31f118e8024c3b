#include "plugin/core/url/URLText.h"

#include <algorithm>
#include <optional>

#include "plugin/core/text/TextEncoding.h"

namespace {

// Older versions escaped each half of a surrogate pair as a character of three bytes. Joins the
// halves to the one character of four bytes that they mean.
std::string joinSurrogates(std::string utf8) {
  constexpr std::size_t kHalf = 3;
  const auto bitsAt = [&utf8](std::size_t at) {
    return char32_t((utf8[at + 1] & 0x0F) << 6 | (utf8[at + 2] & 0x3F));  // ten bits, without the mark of the half
  };
  const auto isHalf = [&utf8](std::size_t at, int mark) {
    return at + kHalf <= utf8.size() && utf8[at] == '\xED' && (utf8[at + 1] & 0xF0) == mark &&
           (utf8[at + 2] & 0xC0) == 0x80;
  };
  for (std::size_t at = utf8.find('\xED'); at != std::string::npos; at = utf8.find('\xED', at + 1)) {
    if (!isHalf(at, 0xA0) || !isHalf(at + kHalf, 0xB0)) continue;
    const char32_t character = 0x10000 + (bitsAt(at) << 10 | bitsAt(at + kHalf));
    const char joined[] = {char(0xF0 | character >> 18), char(0x80 | (character >> 12 & 0x3F)),
                           char(0x80 | (character >> 6 & 0x3F)), char(0x80 | (character & 0x3F))};
    utf8.replace(at, 2 * kHalf, joined, sizeof joined);
  }
  return utf8;
}

// A hidden zero byte would cut the text for whoever reads it.
bool isReadable(const std::string& text) {
  return IsUTF8(text) && !IsASCII(text) && text.find('\0') == std::string::npos;
}

std::string UTF8FromLatin1(std::string_view bytes) {
  std::u16string units;
  units.reserve(bytes.size());
  for (char byte : bytes) units += char16_t(static_cast<unsigned char>(byte));
  return UTF8FromUTF16(units);
}

}  // namespace

std::string ConvertURLToOSHost(std::string_view url, Escapes escapes) {
  if (const std::optional<std::string> decoded = PercentDecodeURLStrictly(url, escapes)) {
    std::string text = joinSurrogates(*decoded);
    if (isReadable(text)) return text;
  }
  return UTF8FromLatin1(url);
}

CHSText HSTextFromURL(std::string_view url, Escapes escapes) { return ConvertURLToOSHost(url, escapes); }

std::string ConvertOSHostToURL(std::string_view text) { return PercentEncodeURLExceptHash(text); }

std::string HSTextPercentEncodeURL(const CHSText& text) { return PercentEncodeURL(text.utf8()); }

std::string HSTextGetURLCopy(const CHSText& text) {
  const std::u16string_view units = text.units();
  if (std::any_of(units.begin(), units.end(), [](char16_t unit) { return unit > 0xFF; }))
    return ConvertOSHostToURL(text.utf8());
  std::string latin1;
  latin1.reserve(units.size());
  for (char16_t unit : units) latin1 += char(unit);
  return PercentEncodeControls(latin1);
}

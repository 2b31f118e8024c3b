/*
 * Writes bytes as percent escapes and reads them back, one byte at a time and without regard to
 * the character encoding. Reading rests on isEscapeAt(), which unescapeChar() asks before it
 * converts.
 */
#include "synchronizer/shared/uri/UriUtils.h"

#include <charconv>

#include "synchronizer/shared/PRException.h"
#include "synchronizer/shared/uri/URIReference.h"

namespace UriUtils {

std::string escape(std::string_view text) {
  constexpr std::string_view kSafeMarks = "!'()*,/:";
  std::string escaped;
  escaped.reserve(text.size() * 3 / 2);
  for (const char c : text) {
    if (URIReference::isUnreserved(c) || kSafeMarks.find(c) != std::string_view::npos) {
      escaped += c;
    } else {
      escaped += escapeChar(c, Digits::lower);
    }
  }
  return escaped;
}

std::string unescape(std::string_view text) {
  std::string plain;
  plain.reserve(text.size());
  // The step of 3 cannot pass the end, because unescapeChar() has thrown by then if two digits do
  // not follow.
  for (std::size_t i = 0; i < text.size(); i += text[i] == '%' ? 3 : 1)
    plain += text[i] == '%' ? unescapeChar(text, i) : text[i];
  return plain;
}

char unescapeChar(std::string_view text, std::size_t position) {
  if (!isEscapeAt(text, position))
    throw PRException("bad escape sequence in '" + std::string(text) + "' starting at '" +
                      std::string(text.substr(position, 3)) + "'");
  unsigned value = 0;
  std::from_chars(&text[position + 1], &text[position + 1] + 2, value, 16);
  return char(value);
}

std::string escapeChar(char byte, Digits digits) {
  const char* const digit = digits == Digits::lower ? "0123456789abcdef" : "0123456789ABCDEF";
  // A char may be signed, and a negative value would index before the digits. Byte 0xE9 gives 14
  // and 9, so "%e9".
  const auto value = static_cast<unsigned char>(byte);
  return {'%', digit[value >> 4], digit[value & 15]};
}

bool isEscapeAt(std::string_view text, std::size_t position) {
  // The length is tested first, as it guards the three reads.
  return position + 2 < text.size() && text[position] == '%' && URIReference::isHexDig(text[position + 1]) &&
         URIReference::isHexDig(text[position + 2]);
}

}  // namespace UriUtils

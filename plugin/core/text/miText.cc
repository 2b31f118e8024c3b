#include "plugin/core/text/miText.h"

#include <algorithm>
#include <clocale>
#include <cstdlib>
#include <cstring>
#include <limits>

namespace {

bool isMarked(const char* text) { return text[0] == '\xFE' && text[1] == '\xFF'; }

bool isInRange(char32_t character, char32_t first, char32_t last) { return character >= first && character <= last; }

}  // namespace

std::size_t miStrlen(const char* text) { return isMarked(text) ? miUCSStrlen(text) : std::strlen(text); }

std::size_t miUCSStrlen(const char* text) {
  std::size_t length = 0;
  while (text[length] != 0 || text[length + 1] != 0) length += 2;
  return length;
}

bool miStrEmpty(const char* text) { return !text || miStrlen(text) == (isMarked(text) ? 2u : 0u); }

bool miIsspace(char character) { return character == ' ' || (character >= '\t' && character <= '\r'); }

bool miUCSIsSpace(char32_t character) {
  constexpr std::u32string_view others = U"\t\n\r \u00A0\u3000\uE009\uFEFF";
  return isInRange(character, 1, 8) || isInRange(character, 0x2001, 0x2003) || isInRange(character, 0x2007, 0x200B) ||
         others.find(character) != others.npos;
}

char32_t miGetUserNativeZeroDigit() { return '0'; }

std::string miStrlwr(std::string_view text) {
  std::string result(text);
  std::ranges::transform(result, result.begin(), &miLowerCase<char>);
  return result;
}

int32_t miAtoi(const char* text) {
  using Limits = std::numeric_limits<int32_t>;
  return int32_t(std::clamp<long long>(std::strtoll(text, nullptr, 10), Limits::min(), Limits::max()));
}

double mdAtof(const char* text) {
  std::string number = text;
  if (const std::size_t point = number.find('.'); point != number.npos)
    number.replace(point, 1, std::localeconv()->decimal_point);
  return std::strtod(number.c_str(), nullptr);
}

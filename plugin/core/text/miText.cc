#include "plugin/core/text/miText.h"

#include <strings.h>

#include <algorithm>
#include <clocale>
#include <cstdio>
#include <cstdlib>
#include <limits>

#include "plugin/core/text/TextEncoding.h"

namespace {

constexpr std::size_t kUnlimited = std::numeric_limits<std::size_t>::max();
constexpr char16_t kMark = 0xFEFF;

bool isMarked(const char* text) { return text[0] == '\xFE' && text[1] == '\xFF'; }

bool isInRange(char32_t character, char32_t first, char32_t last) { return character >= first && character <= last; }

int32_t compareUnits(const char* a, const char* b, std::size_t size, bool ignoresCase) {
  const auto valueOf = [&](const char* unit) {
    const char16_t value = UnitOfBigEndian(unit);
    return ignoresCase && isInRange(value, 'A', 'Z') ? value + ('a' - 'A') : value;
  };
  std::size_t at = 0;
  for (; at + 1 < size; at += 2) {
    const int32_t difference = valueOf(a + at) - valueOf(b + at);
    if (difference != 0 || valueOf(a + at) == 0) return difference;
  }
  return at < size ? static_cast<unsigned char>(a[at]) - static_cast<unsigned char>(b[at]) : 0;
}

// Calls visit(position, character) for each character until one answers false. A surrogate takes the
// next unit along, whatever that is; the text ends at a zero unit in any place.
template <class Visit>
void visitCharacters(const char16_t* units, Visit visit) {
  while (*units != 0) {
    char32_t character = *units;
    const char16_t* next = units + 1;
    if (isInRange(character, 0xD800, 0xDFFF)) {
      if (*next == 0) return;
      character = 0x10000 + (character - 0xD800) * 0x400 + *next++ - 0xDC00;
    }
    if (!visit(units, character)) return;
    units = next;
  }
}

std::u16string unitsOf(const char* text) { return UTF16FromBigEndian({text, miUCSStrlen(text)}); }

// The units must not be more than the text had.
void putBack(char* text, std::u16string_view units) {
  const std::string bytes = BigEndianFromUTF16(units);
  std::memcpy(text, bytes.data(), bytes.size());
  std::memset(text + bytes.size(), 0, 2);
}

std::size_t markLength(std::u16string_view units) { return units.starts_with(kMark) ? 1 : 0; }

const char* findIgnoringCase(const char* text, std::string_view pattern) {
  for (; *text; ++text) {
    if (strncasecmp(text, pattern.data(), pattern.size()) == 0) return text;
  }
  return nullptr;
}

}  // namespace

// --- Lengths and tests ---------------------------------------------------------------------------

std::size_t miStrlen(const char* text) { return isMarked(text) ? miUCSStrlen(text) : std::strlen(text); }

std::size_t miUCSStrlen(const char* text) {
  std::size_t length = 0;
  while (text[length] != 0 || text[length + 1] != 0) length += 2;
  return length;
}

bool miStrEq(const char* a, const char* b) { return a && b ? miStrcmp(a, b) == 0 : a == b; }
bool miStrEmpty(const char* text) { return !text || miStrlen(text) == (isMarked(text) ? 2u : 0u); }

// --- Characters ----------------------------------------------------------------------------------

bool miIsspace(char character) { return character == ' ' || (character >= '\t' && character <= '\r'); }

bool miUCSIsSpace(char32_t character) {
  constexpr std::u32string_view others = U"\t\n\r \u00A0\u3000\uE009\uFEFF\uFF01\uFF9F";
  return isInRange(character, 1, 8) || isInRange(character, 0x2001, 0x2003) || isInRange(character, 0x2007, 0x200B) ||
         others.find(character) != others.npos;
}

char32_t miGetUserNativeZeroDigit() { return '0'; }

// --- Search --------------------------------------------------------------------------------------

const char16_t* miUCSStrchr(const char16_t* units, char32_t character) {
  const char16_t* found = nullptr;
  visitCharacters(units, [&](const char16_t* at, char32_t here) {
    if (here == character) found = at;
    return !found;
  });
  return found;
}

const char16_t* miUCSStrrchr(const char16_t* units, char32_t character) {
  const char16_t* found = nullptr;
  visitCharacters(units, [&](const char16_t* at, char32_t here) {
    if (here == character) found = at;
    return true;
  });
  return found;
}

const char* miUCSStrchr_(const char* text, char16_t unit) {
  for (; UnitOfBigEndian(text) != 0; text += 2) {
    if (UnitOfBigEndian(text) == unit) return text;
  }
  return nullptr;
}

const char* miStrchr(const char* text, char16_t character) {
  return isMarked(text) ? miUCSStrchr_(text, character) : std::strchr(text, character);
}

// --- Comparison ----------------------------------------------------------------------------------

int32_t miStrcmp(const char* a, const char* b) {
  return isMarked(a) && isMarked(b) ? compareUnits(a, b, kUnlimited, false) : std::strcmp(a, b);
}

int32_t miStricmp(const char* a, const char* b) {
  return isMarked(a) && isMarked(b) ? compareUnits(a, b, kUnlimited, true) : strcasecmp(a, b);
}

int32_t miStrncmp(const char* a, const char* b, std::size_t size) {
  return isMarked(a) && isMarked(b) ? miUCSStrncmp(a, b, size) : strncasecmp(a, b, size);
}

int32_t miUCSStrncmp(const char* a, const char* b, std::size_t size) { return compareUnits(a, b, size, false); }

// --- In place ------------------------------------------------------------------------------------

bool miStrip(char* text) {
  if (isMarked(text)) {
    std::u16string units = unitsOf(text);
    const bool isAnythingLeft = miUCSStrip(units);
    putBack(text, units);
    return isAnythingLeft;
  }
  const char* first = text;
  while (miIsspace(*first)) ++first;
  std::size_t length = std::strlen(first);
  while (length > 0 && miIsspace(first[length - 1])) --length;
  std::memmove(text, first, length);
  text[length] = 0;
  return length > 0;
}

bool miStripAll(char* text) {
  if (isMarked(text)) {
    std::u16string units = unitsOf(text);
    const bool isAnythingLeft = miUCSStripAll(units);
    putBack(text, units);
    return isAnythingLeft;
  }
  *std::remove_if(text, text + std::strlen(text), miIsspace) = 0;
  return *text != 0;
}

bool miUCSStrip(std::u16string& units) {
  const auto first = units.begin() + std::ptrdiff_t(markLength(units));
  units.erase(std::find_if_not(units.rbegin(), std::make_reverse_iterator(first), miUCSIsSpace).base(), units.end());
  units.erase(first, std::find_if_not(first, units.end(), miUCSIsSpace));
  return units.size() > markLength(units);
}

bool miUCSStripAll(std::u16string& units) {
  const auto first = units.begin() + std::ptrdiff_t(markLength(units));
  units.erase(std::remove_if(first, units.end(), miUCSIsSpace), units.end());
  return units.size() > markLength(units);
}

void miSubstituteDots(std::string& path) {
  for (std::size_t at; (at = path.find("/../")) != path.npos;) {
    std::size_t parent = at > 0 ? path.rfind('/', at - 1) : 0;
    if (parent == path.npos) parent = 0;
    path.erase(parent, at + 3 - parent);
  }
  for (std::size_t at; (at = path.find("/./")) != path.npos;) path.erase(at + 1, 2);
}

// --- Numbers -------------------------------------------------------------------------------------

int32_t miAtoi(const char* text) {
  return int32_t(
      std::clamp<int64_t>(miAtol(text), std::numeric_limits<int32_t>::min(), std::numeric_limits<int32_t>::max()));
}
int64_t miAtol(const char* text) { return std::strtoll(text, nullptr, 10); }

double mdAtof(const char* text) {
  std::string number = text;
  if (const std::size_t point = number.find('.'); point != number.npos)
    number.replace(point, 1, std::localeconv()->decimal_point);
  return std::strtod(number.c_str(), nullptr);
}

// --- Copies --------------------------------------------------------------------------------------

char* miStrncpySAFE(char* destination, const char* source, std::size_t size) {
  return isMarked(source) && size >= 2 ? miWideStrncpy(destination, source, size)
                                       : miStrncpy_StandardSAFE(destination, source, size);
}

char* miStrncpy_StandardSAFE(char* destination, const char* source, std::size_t size) {
  if (size == 0) return destination;
  const std::size_t length = strnlen(source, size - 1);
  std::memcpy(destination, source, length);
  std::memset(destination + length, 0, size - length);
  return destination;
}

char* miWideStrncpy(char* destination, const char* source, std::size_t size) {
  if (size < 2) return destination;
  const std::size_t length = std::min(miUCSStrlen(source), (size - 2) & ~std::size_t(1));
  std::memcpy(destination, source, length);
  std::memset(destination + length, 0, size - length);
  return destination;
}

namespace {
char* append(char* destination, const char* source) {
  if (!isMarked(destination)) return std::strcat(destination, source);
  const char* units = source + (isMarked(source) ? 2 : 0);
  std::memcpy(destination + miUCSStrlen(destination), units, miUCSStrlen(units) + 2);
  return destination;
}
}  // namespace

bool miStrncatSAFE(char* destination, const char* source, std::size_t size) {
  const std::size_t length = miStrlen(destination);
  if (length + miStrlen(source) < size) {
    append(destination, source);
    return true;
  }
  if (length < size) miStrncpySAFE(destination + length, source + (isMarked(source) ? 2 : 0), size - length);
  return false;
}

int32_t miSnprintfSAFE(char* destination, std::size_t size, const char* format, ...) {
  std::va_list arguments;
  va_start(arguments, format);
  const int32_t length = miVsnprintfSAFE(destination, size, format, arguments);
  va_end(arguments);
  return length;
}

int32_t miVsnprintfSAFE(char* destination, std::size_t size, const char* format, std::va_list arguments) {
  return std::vsnprintf(destination, size, format, arguments);
}

int32_t miVsprintfSAFE(char* destination, const char* format, std::va_list arguments) {
  return std::vsprintf(destination, format, arguments);
}

// --- Replacing and parsing -------------------------------------------------------------------------

std::string miReplaceStrSAFE(std::string_view text, std::string_view pattern, std::string_view replacement) {
  if (pattern.empty()) return std::string(text);
  const bool isUTF16 = text.starts_with("\xFE\xFF");
  const std::size_t step = isUTF16 ? 2 : 1;
  std::string result;
  for (std::size_t at = 0; at < text.size();) {
    const std::string_view here = text.substr(at, pattern.size());
    const bool matches =
        isUTF16 ? here == pattern
                : here.size() == pattern.size() && strncasecmp(here.data(), pattern.data(), here.size()) == 0;
    result += matches ? replacement : text.substr(at, step);
    at += matches ? pattern.size() : step;
  }
  return result;
}

const char* miSnarf(const char* text, const char* start, const char* end, char* destination, std::size_t size) {
  if (size > 0) *destination = 0;
  if (!text) return nullptr;
  if (start && *start) {
    text = findIgnoringCase(text, start);
    if (!text) return nullptr;
    text += std::strlen(start);
  }
  const char* found = end && *end ? findIgnoringCase(text, end) : nullptr;
  if (!found) {
    miStrncpySAFE(destination, text, size);
    return nullptr;
  }
  miStrncpy_StandardSAFE(destination, text, std::min(size, std::size_t(found - text) + 1));
  return found + std::strlen(end);
}

std::string miSnarfEntry(std::string_view text, std::size_t& position, bool keepEscapes) {
  while (position < text.size() && miIsspace(text[position])) ++position;
  std::string field;
  bool isQuoted = false;
  for (; position < text.size() && (isQuoted || text[position] != ','); ++position) {
    char character = text[position];
    if (character == '"') {
      isQuoted = !isQuoted;
    } else if (character == '\\' && position + 1 < text.size()) {
      character = text[++position];
      if (keepEscapes && character != ',') field += '\\';
      if (!keepEscapes && character == 'n') character = '\n';
      if (!keepEscapes && character == 'r') character = '\r';
      field += character;
    } else {
      field += character;
    }
  }
  if (position < text.size()) ++position;  // the comma
  while (field.size() > 1 && miIsspace(field.back())) field.pop_back();
  return field;
}

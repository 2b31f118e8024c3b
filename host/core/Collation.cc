/*
 * Turns texts into byte keys whose plain comparison gives the order for the user. The user's
 * locale makes the key if it has an order of its own; otherwise the key is the text in lower case,
 * ordered by code point. The locales are made at first use and then kept.
 */
#include "host/core/Collation.h"

#include <locale.h>
#include <wchar.h>
#include <wctype.h>

#include <utility>

namespace viewer {
namespace {

std::wstring wide(std::u16string_view units) {
  std::wstring text;
  text.reserve(units.size());
  for (char16_t unit : units) {
    // Joins a surrogate pair into one character: D83D DE00 becomes 0x10000 + 0xF400 + 0x200 =
    // 0x1F600. A half without its partner stays as it is.
    if ((unit & 0xFC00) == 0xDC00 && !text.empty() && (text.back() & ~0x3FF) == 0xD800)
      text.back() = wchar_t(0x10000 + ((text.back() - 0xD800) << 10) + (unit - 0xDC00));
    else
      text += wchar_t(unit);
  }
  return text;
}

locale_t characterTypes() {
  static const locale_t locale = newlocale(LC_CTYPE_MASK, "C.UTF-8", locale_t(nullptr));
  return locale;
}

// The user's locale, or null when it knows no order of its own: then "B" comes before "a".
locale_t languageOrder() {
  static const locale_t locale = [] {
    const locale_t users = newlocale(LC_COLLATE_MASK | LC_CTYPE_MASK, "", locale_t(nullptr));
    if (!users || wcscoll_l(L"a", L"B", users) < 0) return users;
    freelocale(users);
    return locale_t(nullptr);
  }();
  return locale;
}

// The highest byte comes first, so that comparing bytes agrees with comparing the characters as
// unsigned numbers.
std::string bytesInOrder(const std::wstring& text) {
  std::string bytes;
  bytes.reserve(text.size() * 3);
  for (wchar_t character : text)
    for (int shift : {24, 16, 8, 0}) bytes += char(uint32_t(character) >> shift);
  return bytes;
}

}  // namespace

char16_t foldedCase(char16_t unit) {
  if (unit < 0x80) return unit >= 'A' && unit <= 'Z' ? char16_t(unit + 32) : unit;
  const locale_t locale = characterTypes();
  return locale ? char16_t(towlower_l(wint_t(unit), locale)) : unit;
}

std::string collationKey(std::u16string_view units) {
  std::wstring text = wide(units);
  if (const locale_t locale = languageOrder()) {
    // The first call only measures. The second needs one place more for the closing zero, which
    // falls on the string's own terminator.
    std::wstring key(wcsxfrm_l(nullptr, text.c_str(), 0, locale), 0);
    wcsxfrm_l(key.data(), text.c_str(), key.size() + 1, locale);
    return bytesInOrder(key);
  }
  if (const locale_t locale = characterTypes())
    for (wchar_t& character : text) character = wchar_t(towlower_l(wint_t(character), locale));
  return bytesInOrder(text);
}

}  // namespace viewer

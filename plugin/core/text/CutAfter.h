// Names and texts that must not get too long where they are shown.
#pragma once

#include <algorithm>
#include <string>

#include "plugin/core/text/CEStr.h"
#include "plugin/core/text/CHSText.h"

// The text with a sign in place of all that follows its first `length` UTF-16 units. No character is cut in half.
template <class Text>  // CEStr or CHSText
Text cutAfter(const Text& text, int32_t length, const Text& sign = "\u2026") {
  if (int32_t(text.charLen()) <= length) return text;
  const int32_t end = length - ((text[length] & 0xFC00) == 0xDC00);
  if constexpr (std::same_as<Text, CEStr>)
    return text.substr(0, end) + sign;
  else
    return Text(text.units().substr(0, std::size_t(end))) + sign;
}

// With a blank in place of whatever would begin another line.
inline CEStr onOneLine(const CEStr& text) {
  std::u16string units = text.utf16();
  std::ranges::replace_if(
      units, [](char16_t unit) { return unit < u' ' || unit == 0x85 || unit == 0x2028 || unit == 0x2029; }, u' ');
  return CEStr(units);
}

/*
 * Turns bytes into hexadecimal digits and back, with the high half of each byte first, so that
 * fromHex undoes toHex.
 */
#include "plugin/script/HexText.h"

namespace {

int digitOf(char16_t character) {
  if (character >= u'0' && character <= u'9') return character - u'0';
  const char16_t lower = character | 0x20;
  return character < 0x80 && lower >= u'a' && lower <= u'f' ? lower - u'a' + 10 : -1;
}

}  // namespace

std::string toHex(std::string_view bytes) {
  constexpr char kDigits[] = "0123456789abcdef";
  std::string text;
  text.reserve(2 * bytes.size());
  for (const unsigned char byte : bytes) {
    text += kDigits[byte >> 4];
    text += kDigits[byte & 15];
  }
  return text;
}

std::string fromHex(std::u16string_view text) {
  std::string bytes;
  int first = -1;
  for (const char16_t character : text) {
    const int digit = digitOf(character);
    if (digit < 0) continue;
    // The second digit completes a byte: "4" then "8" gives 4 << 4 | 8, the byte 0x48. After that
    // first is -1 again.
    if (first >= 0) bytes += char(first << 4 | digit);
    first = first >= 0 ? -1 : digit;
  }
  return bytes;
}

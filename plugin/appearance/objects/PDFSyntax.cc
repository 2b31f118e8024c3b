/*
 * Appends values to a string in PDF notation, without clearing what is there. Numbers are worked
 * out in integers alone; names and strings escape byte by byte, and both hexadecimal forms share
 * one helper.
 */
#include "plugin/appearance/objects/PDFSyntax.h"

#include <charconv>
#include <cstdint>

namespace {

constexpr char kHexDigits[] = "0123456789ABCDEF";

void appendHexByte(std::string& text, char byte) {
  // Where char is signed, a byte such as E9 is negative; without the cast it would index outside
  // the digits.
  text += kHexDigits[uint8_t(byte) >> 4];
  text += kHexDigits[uint8_t(byte) & 15];
}

constexpr bool isPrintable(char c) { return 0x20 <= c && c <= 0x7E; }

}  // namespace

void appendPDFNumber(std::string& text, HSFixed number) {
  constexpr uint32_t kScale = 10000;
  // Widened before the sign changes, because the lowest 32-bit number has no positive counterpart.
  const uint64_t magnitude = number < 0 ? -int64_t{number} : int64_t{number};
  // Rounds to ten-thousandths: 98304, which is 1.5, gives 15000, hence whole 1 and decimals 5000.
  const uint64_t scaled = (magnitude * kScale + kFixedOne / 2) >> 16;
  const uint32_t whole = uint32_t(scaled / kScale);
  uint32_t decimals = uint32_t(scaled % kScale);

  char buffer[16];
  char* end = buffer;
  // A tiny negative number that rounds to zero is written as "0", not "-0".
  if (number < 0 && scaled) *end++ = '-';
  end = std::to_chars(end, std::end(buffer), whole).ptr;
  if (decimals) *end++ = '.';
  // Stops once nothing is left, which drops zeros at the end but keeps those in front: 500 gives
  // "05".
  for (uint32_t place = kScale / 10; decimals; place /= 10) {
    *end++ = char('0' + decimals / place);
    decimals %= place;
  }
  text.append(buffer, end);
}

void appendPDFNumbers(std::string& text, std::initializer_list<HSFixed> numbers) {
  for (const HSFixed number : numbers) {
    appendPDFNumber(text, number);
    text += ' ';
  }
}

void appendPDFName(std::string& text, std::string_view name) {
  text += '/';
  for (const char c : name) {
    if (isPrintable(c) && std::string_view(" %()<>[]{}/#").find(c) == std::string_view::npos) {
      text += c;
    } else {
      text += '#';
      appendHexByte(text, c);
    }
  }
}

void appendPDFString(std::string& text, std::string_view string) {
  if (string.starts_with("\xFE\xFF")) return appendPDFHexString(text, string.substr(2));
  text += '(';
  for (const char c : string) {
    if (isPrintable(c) && c != '\\' && c != '(' && c != ')') {
      text += c;
    } else {
      const uint8_t byte = uint8_t(c);
      // Always three octal digits, so that a digit following in the text is not read as part of
      // the escape; "(" becomes "\050".
      text += {'\\', char('0' + (byte >> 6)), char('0' + (byte >> 3 & 7)), char('0' + (byte & 7))};
    }
  }
  text += ')';
}

void appendPDFHexString(std::string& text, std::string_view bytes) {
  text += '<';
  for (const char byte : bytes) appendHexByte(text, byte);
  text += '>';
}

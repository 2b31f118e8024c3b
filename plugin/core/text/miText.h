// Small questions about text that comes as bare bytes. Text of our own is a CEStr or a std::string.
#pragma once

#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>

// --- Texts of the host ---------------------------------------------------------------------------
// They are 8-bit bytes up to a zero byte, or UTF-16 big-endian that begins with the mark FE FF and ends with a zero
// unit. PDF files hold both; the mark tells them apart. Lengths are in bytes and count the mark.
std::size_t miStrlen(const char* text);
std::size_t miUCSStrlen(const char* text);  // taken as units from the first byte on, marked or not
bool miStrEmpty(const char* text);          // also true for null

// --- Characters ----------------------------------------------------------------------------------
bool miIsspace(char character);
bool miUCSIsSpace(char32_t character);  // also 1 to 8, but neither vertical tab nor form feed
char32_t miGetUserNativeZeroDigit();

// Changes the letters A to Z only, whatever the locale.
template <class Character>
constexpr Character miLowerCase(Character c) {
  return c >= 'A' && c <= 'Z' ? Character(c + ('a' - 'A')) : c;
}
std::string miStrlwr(std::string_view text);

// --- Numbers -------------------------------------------------------------------------------------
int32_t miAtoi(const char* text);  // the nearest number that fits
double mdAtof(const char* text);   // with "." or the decimal point of the locale; 0 for what is no number

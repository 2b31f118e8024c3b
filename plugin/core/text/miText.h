// Functions on C strings that hold either of two kinds of text: 8-bit bytes up to a zero byte, or
// UTF-16 big-endian that begins with the mark FE FF and ends with a zero unit. PDF files hold
// both, and the functions tell them apart by the mark. Lengths are in bytes and count the mark.
//
// They serve where such bytes come straight from the host. Text of our own is a CEStr or a std::string.
#pragma once

#include <cstdarg>
#include <cstddef>
#include <cstdint>
#include <cstring>
#include <string>
#include <string_view>

// --- Lengths and tests ---------------------------------------------------------------------------
std::size_t miStrlen(const char* text);
std::size_t miUCSStrlen(const char* text);   // taken as units from the first byte on, marked or not
bool miStrEq(const char* a, const char* b);  // null equals null only
bool miStrEmpty(const char* text);           // also true for null

// --- Characters ----------------------------------------------------------------------------------
bool miIsspace(char character);
bool miUCSIsSpace(char32_t character);  // also 1 to 8, but neither vertical tab nor form feed
char32_t miGetUserNativeZeroDigit();

// --- Search: where it was found, or null -----------------------------------------------------------
const char16_t* miUCSStrchr(const char16_t* units, char32_t character);
const char16_t* miUCSStrrchr(const char16_t* units, char32_t character);
const char* miUCSStrchr_(const char* text, char16_t unit);  // in big-endian bytes
const char* miStrchr(const char* text, char16_t character);

// --- Comparison: negative, 0 or positive -----------------------------------------------------------
// Texts of different kinds are compared as bytes. Case means that of A to Z.
int32_t miStrcmp(const char* a, const char* b);
int32_t miStricmp(const char* a, const char* b);
int32_t miStrncmp(const char* a, const char* b, std::size_t size);  // without regard to case, but UTF-16 with it
int32_t miUCSStrncmp(const char* a, const char* b, std::size_t size);

// --- In place ------------------------------------------------------------------------------------
// Those that remove white space answer whether anything is left. A leading mark stays.
bool miStrip(char* text);  // at both ends
bool miStripAll(char* text);
bool miUCSStrip(std::u16string& units);
bool miUCSStripAll(std::u16string& units);
void miSubstituteDots(std::string& path);  // "/a/b/../c/./d" becomes "/a/c/d"

// --- Numbers -------------------------------------------------------------------------------------
int32_t miAtoi(const char* text);  // the nearest number that fits
int64_t miAtol(const char* text);
double mdAtof(const char* text);  // with "." or the decimal point of the locale; 0 for what is no number

// --- Bounded copies ------------------------------------------------------------------------------
// The size is that of the destination, and the result always ends in a zero. Size 0 writes nothing.
char* miStrncpySAFE(char* destination, const char* source, std::size_t size);
char* miStrncpy_StandardSAFE(char* destination, const char* source, std::size_t size);  // 8-bit text
char* miWideStrncpy(char* destination, const char* source, std::size_t size);           // UTF-16
bool miStrncatSAFE(char* destination, const char* source, std::size_t size);            // false when it was cut
[[gnu::format(printf, 3, 4)]] int32_t miSnprintfSAFE(char* destination, std::size_t size, const char* format, ...);
[[gnu::format(printf, 3, 0)]] int32_t miVsnprintfSAFE(char* destination, std::size_t size, const char* format,
                                                      std::va_list arguments);

// --- Copies that trust the caller for the size: never for text from outside --------------------------
[[gnu::format(printf, 2, 0)]] int32_t miVsprintfSAFE(char* destination, const char* format, std::va_list arguments);

// --- Replacing and parsing -------------------------------------------------------------------------
// Every occurrence. Patterns match 8-bit text without regard to case, and UTF-16 with it.
std::string miReplaceStrSAFE(std::string_view text, std::string_view pattern, std::string_view replacement);

// Copies what stands between two delimiters; without an end delimiter, all the rest. Answers where the
// text goes on behind the end delimiter; null when a delimiter was not found.
const char* miSnarf(const char* text, const char* start, const char* end, char* destination, std::size_t size);

// The next field of a comma-separated line; moves the position behind its comma. Quotes enclose commas.
// A backslash keeps the next character, and "\n" and "\r" are line ends; with keepEscapes it only frees commas.
std::string miSnarfEntry(std::string_view text, std::size_t& position, bool keepEscapes);

// Unicode and the encodings that texts of PDF files and of the host are in. The one table of
// PDFDocEncoding lies here. EStr and CEStr convert with these functions; what needs only bytes or
// units, without a text value, uses them directly.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

// Damaged UTF-8 (also over-long forms and surrogates) gives U+FFFD; a lone surrogate gives it, too.
std::u16string UTF16FromUTF8(std::string_view utf8);
std::string UTF8FromUTF16(std::u16string_view units);
// Takes the next character, of one unit or two, off the front of a text that is not empty.
char32_t TakeCharacter(std::u16string_view& units);
void AppendCharacter(std::u16string& units, char32_t character);
bool IsUTF8(std::string_view bytes);
bool IsASCII(std::string_view bytes);

// Bytes that PDFDocEncoding leaves open (7F, 9F, AD) read as themselves, but are never written.
char16_t UnitOfPDFDocByte(char byte);
std::u16string UTF16FromPDFDoc(std::string_view bytes);
// No result when a character is not in PDFDocEncoding.
std::optional<std::string> PDFDocFromUTF16(std::u16string_view units);
// The same with a bullet for each unit that PDFDocEncoding lacks.
std::string PDFDocFromUTF16WithBullets(std::u16string_view units);

// These convert between units in memory and the byte pairs of a file, high byte first, without a mark.
inline char16_t UnitOfBigEndian(const char* bytes) {
  return char16_t(static_cast<unsigned char>(bytes[0]) << 8 | static_cast<unsigned char>(bytes[1]));
}
std::u16string UTF16FromBigEndian(std::string_view bytes);
std::string BigEndianFromUTF16(std::u16string_view units);

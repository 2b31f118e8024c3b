// How the characters of a text become the codes of one PDF font. Decided once a font.
//
// Text is kept in UTF-16; a font shows and measures codes of its own: bytes of a known encoding, bytes whose
// characters the font's /Differences name one by one, or UTF-16 itself.
#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <string_view>

#include "plugin/core/text/EStr.h"

class CFontEncodingConverter {
 public:
  CFontEncodingConverter() = default;  // no font: UTF-16
  explicit CFontEncodingConverter(PDFont font);

  int32_t getScript() const { return script_; }
  // What the codes of the font are: host for bytes in the font's own encoding, pdfDoc or utf16.
  EStrEncoding getEncoding() const { return encoding_; }

  // What Chinese, Japanese and Korean fonts show in the place of some signs: a backslash is a yen in Japan.
  char16_t remapCJK(char16_t unit) const;

  // Characters that the font lacks become bullets, or question marks where the host converts. Empty when it cannot.
  std::string toFontEncoding(std::u16string_view units) const;

 private:
  enum class Collection { kJapanese, kKorean, kSimplifiedChinese, kOther };
  using Characters = std::array<char16_t, 256>;  // of each code; 0 for none

  std::string toHostEncoding(std::u16string_view text) const;
  void readEncoding(PDFont font);
  bool readEncodingDictionary(MoxObj encoding);
  void takeEncodingOfScript(PDFont font);
  void readDifferences(MoxObj differences);
  void useBytes(const Characters& characters, char bullet);

  EStrEncoding encoding_ = EStrEncoding::utf16;
  char bullet_ = 0;  // for characters that are not among characters_; 0 when those tell nothing
  Characters characters_{};
  HSEncoding hostEncoding_ = nullptr;  // of bytes whose characters are not known here
  int32_t script_ = 0;
  Collection collection_ = Collection::kOther;
  bool isUnicodeCMap_ = false;
  bool isKoreanCMap_ = false;  // of bytes
};

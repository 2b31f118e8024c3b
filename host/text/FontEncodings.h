// Encodings, which tell what the codes of a font stand for: a table of glyph names for fonts of one byte a character,
// or the CMap of a
// character collection, which a package of this machine brings.
#pragma once

#include <array>
#include <string>
#include <string_view>

struct PDEEncodingRec {
  std::string map;                     // "Identity-H", "UniGB-UCS2-H"; empty for a table
  std::array<std::string, 256> names;  // of a table; empty for codes without a glyph
};

namespace viewer {

// Answers the name of the glyph for each code; null where it has none.
const std::array<const char*, 256>& pdfDocGlyphNames();

char32_t characterOfName(const std::string& glyphName);  // 0 when nobody knows it

// Answers the file of a CMap; empty when this machine lacks it.
std::string fileOfCharacterMap(std::string_view name);
// Answers to whom a collection belongs, as its maps tell.
std::string registryOfCharacterMap(std::string_view name);

}  // namespace viewer

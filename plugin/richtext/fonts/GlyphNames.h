// Which character a glyph name of a font stands for: "eacute" is U+00E9. Encodings of fonts name the characters of
// their codes so.
#pragma once

#include <string_view>

char16_t UnitOfGlyphName(std::string_view name);  // also "uni20AC"; 0 when nobody knows it

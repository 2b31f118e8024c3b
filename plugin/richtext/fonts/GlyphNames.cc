#include "plugin/richtext/fonts/GlyphNames.h"

#include <algorithm>
#include <charconv>
#include <vector>

// The list of the package aglfn becomes part of the program as it is: "eacute;00E9", sorted by name. Its comments
// tell whose it is.
asm(R"(
  .section .rodata
  .hidden marqelGlyphNames, marqelGlyphNamesEnd
  .global marqelGlyphNames, marqelGlyphNamesEnd
marqelGlyphNames:
  .incbin "/usr/share/aglfn/glyphlist.txt"
marqelGlyphNamesEnd:
  .previous
)");
extern "C" const char marqelGlyphNames[] __attribute__((visibility("hidden")));
extern "C" const char marqelGlyphNamesEnd[] __attribute__((visibility("hidden")));

namespace {

struct Glyph {
  std::string_view name;
  char16_t unit;
};

char16_t readUnit(std::string_view digits) {
  uint16_t unit = 0;
  const auto [end, error] = std::from_chars(digits.begin(), digits.end(), unit, 16);
  return error == std::errc() && end == digits.end() ? char16_t(unit) : u'\0';
}

// Reads the built-in list, and leaves out names that stand for several characters.
std::vector<Glyph> readList() {
  std::vector<Glyph> glyphs;
  std::string_view list(marqelGlyphNames, std::size_t(marqelGlyphNamesEnd - marqelGlyphNames));
  while (!list.empty()) {
    const std::string_view line = list.substr(0, list.find('\n'));
    list.remove_prefix(std::min(line.size() + 1, list.size()));
    const std::size_t separator = line.find(';');
    if (line.starts_with('#') || separator == line.npos) continue;
    if (const char16_t unit = readUnit(line.substr(separator + 1))) glyphs.push_back({line.substr(0, separator), unit});
  }
  return glyphs;
}

}  // namespace

char16_t UnitOfGlyphName(std::string_view name) {
  static const std::vector<Glyph> glyphs = readList();
  const auto found = std::ranges::lower_bound(glyphs, name, {}, &Glyph::name);
  if (found != glyphs.end() && found->name == name) return found->unit;
  return name.size() == 7 && name.starts_with("uni") ? readUnit(name.substr(3)) : u'\0';
}

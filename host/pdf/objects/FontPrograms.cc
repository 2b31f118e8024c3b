/*
 * Asks fontconfig for the installed font nearest to a name and reads widths and measures from it
 * with FreeType. standIn() keeps one program for each name, and width() and metrics() turn the
 * font units of its open face into thousandths. characterOfGlyph() goes the other way round, from
 * names to characters, with a table that is read once from such a face.
 */
#include "host/pdf/objects/FontPrograms.h"

#include <fontconfig/fontconfig.h>
#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_TRUETYPE_TABLES_H

#include <charconv>
#include <string_view>
#include <unordered_map>

#include "host/core/FixedNumbers.h"

namespace viewer {
namespace {

FT_Library freetype() {
  static const FT_Library library = [] {
    FT_Library made = nullptr;
    FT_Init_FreeType(&made);
    return made;
  }();
  return library;
}

bool has(std::string_view name, std::string_view part) { return name.find(part) != name.npos; }

// "ABCDEF+Times-BoldItalic" is a family and a style.
FT_Face openFace(std::string_view name) {
  // "ABCDEF+Times-BoldItalic" loses seven characters, then gives the family "Times" and the style
  // "-BoldItalic". Without a hyphen or comma the style is empty, which asks for regular and
  // upright.
  if (name.size() > 7 && name[6] == '+') name.remove_prefix(7);
  const std::string family(name.substr(0, name.find_first_of("-,")));
  const std::string_view style = name.substr(family.size());
  FcPattern* pattern = FcPatternCreate();
  FcPatternAddString(pattern, FC_FAMILY, reinterpret_cast<const FcChar8*>(family.c_str()));
  FcPatternAddInteger(pattern, FC_WEIGHT, has(style, "Bold") ? FC_WEIGHT_BOLD : FC_WEIGHT_REGULAR);
  const bool isSlanted = has(style, "Italic") || has(style, "Oblique");
  FcPatternAddInteger(pattern, FC_SLANT, isSlanted ? FC_SLANT_ITALIC : FC_SLANT_ROMAN);
  FcConfigSubstitute(nullptr, pattern, FcMatchPattern);
  FcDefaultSubstitute(pattern);
  FcResult result;
  FcPattern* match = FcFontMatch(nullptr, pattern, &result);
  FT_Face face = nullptr;
  FcChar8* file = nullptr;
  int index = 0;
  // The path belongs to the match, so the face has to be opened before the match is destroyed.
  if (match && FcPatternGetString(match, FC_FILE, 0, &file) == FcResultMatch) {
    FcPatternGetInteger(match, FC_INDEX, 0, &index);
    FT_New_Face(freetype(), reinterpret_cast<const char*>(file), index, &face);
  }
  if (match) FcPatternDestroy(match);
  FcPatternDestroy(pattern);
  return face;
}

// The names that Latin fonts give their glyphs.
const std::unordered_map<std::string, char16_t>& glyphNames() {
  static const auto names = [] {
    // These two are set beforehand because emplace() keeps what is there: a glyph shared with the
    // no-break space or the soft hyphen still means the ASCII character.
    std::unordered_map<std::string, char16_t> made = {{"space", u' '}, {"hyphen", u'-'}};
    const FT_Face face = openFace("Helvetica");
    if (!face || !FT_HAS_GLYPH_NAMES(face)) return made;
    FT_UInt glyph = 0;
    for (FT_ULong code = FT_Get_First_Char(face, &glyph); glyph; code = FT_Get_Next_Char(face, code, &glyph)) {
      char name[64];
      if (code < 0x10000 && !FT_Get_Glyph_Name(face, glyph, name, sizeof name)) made.emplace(name, char16_t(code));
    }
    FT_Done_Face(face);
    return made;
  }();
  return names;
}

}  // namespace

const FontProgram* FontProgram::standIn(const std::string& baseName) {
  static auto& programs = *new std::unordered_map<std::string, std::unique_ptr<FontProgram>>;
  // The entry is made before the font is opened, so a failure stays as null and is not searched
  // for again.
  auto [found, isNew] = programs.try_emplace(baseName);
  if (isNew)
    if (const FT_Face face = openFace(baseName)) found->second.reset(new FontProgram(face));
  return found->second.get();
}

double FontProgram::width(char32_t character) const {
  const FT_UInt glyph = FT_Get_Char_Index(face_, character);
  // Unscaled loading leaves the advance in font units: 1139 of 2048 to the em become about 556.
  if (!glyph || FT_Load_Glyph(face_, glyph, FT_LOAD_NO_SCALE)) return -1;
  return face_->glyph->metrics.horiAdvance * 1000.0 / face_->units_per_EM;
}

PDFontMetrics FontProgram::metrics() const {
  const auto thousandths = [this](double units) { return units * 1000 / face_->units_per_EM; };
  PDFontMetrics metrics;
  metrics.boxLeft = toFixed(thousandths(double(face_->bbox.xMin)));
  metrics.boxTop = toFixed(thousandths(double(face_->bbox.yMax)));
  metrics.boxRight = toFixed(thousandths(double(face_->bbox.xMax)));
  metrics.boxBottom = toFixed(thousandths(double(face_->bbox.yMin)));
  metrics.ascent = int16_t(thousandths(face_->ascender));
  metrics.descent = int16_t(thousandths(face_->descender));
  // The two heights came with version 2 of this table; fonts without it keep the defaults.
  if (const auto* os2 = static_cast<TT_OS2*>(FT_Get_Sfnt_Table(face_, FT_SFNT_OS2)); os2 && os2->version >= 2) {
    metrics.xHeight = int16_t(thousandths(os2->sxHeight));
    metrics.capHeight = int16_t(thousandths(os2->sCapHeight));
  }
  // The face tells no stem width, so these are the values that Fonts.cc lists for Helvetica-Bold
  // and Helvetica.
  metrics.stemWidth = face_->style_flags & FT_STYLE_FLAG_BOLD ? 140 : 88;
  return metrics;
}

char16_t characterOfGlyph(const std::string& name) {
  if (auto found = glyphNames().find(name); found != glyphNames().end()) return found->second;
  uint16_t code = 0;
  // Needs exactly four digits behind "uni"; if none can be read, the code stays 0.
  if (name.size() == 7 && name.starts_with("uni")) std::from_chars(name.data() + 3, name.data() + 7, code, 16);
  return char16_t(code);
}

}  // namespace viewer

/*
 * Finds the glyph widths of a standard font by measuring an installed font of the same widths. The
 * name in /BaseFont picks that twin; then a code finds its glyph by its name in /Differences if it
 * has one, else through the font's encoding. If the font is not standard or its twin gives no
 * face, all widths stay NAN.
 */
#include "host/content/StandardWidths.h"

#include <cmath>

#include "host/core/Encodings.h"
#include "host/text/StandardFonts.h"
#include "host/text/SystemFonts.h"

namespace viewer::content {
namespace {

// The font of this machine that was drawn to have the same widths; empty for a font that is not standard.
std::string twinOf(const Object& font) {
  Object base = entry(font, "/BaseFont");
  const std::string name = base.isName() ? base.getName().substr(1) : "";
  if (name == "Symbol") return "StandardSymbolsPS";
  if (name == "ZapfDingbats") return "D050000L";

  constexpr const char* kTwins[] = {"", "NimbusSans", "NimbusRoman", "NimbusMonoPS"};
  const StandardFont known = standardFontOfName(name);
  if (known.family == StandardFamily::kNone) return "";
  const std::string style = std::string(known.isBold ? "Bold" : "") + (known.isItalic ? "Italic" : "");
  // The family serves as index, so kTwins must keep the order of StandardFamily. Bold and italic
  // at index 1 gives NimbusSans-BoldItalic.
  return kTwins[size_t(known.family)] + ('-' + (style.empty() ? "Regular" : style));
}

// Answers null for the font's own encoding.
HSEncoding baseEncodingOf(const Object& font) {
  Object encoding = entry(font, "/Encoding");
  if (encoding.isDictionary()) encoding = encoding.getKey("/BaseEncoding");
  if (encoding.isNameAndEquals("/MacRomanEncoding")) return "MACINTOSH";
  // A dictionary without /BaseEncoding has left null here, so a TrueType font counts as Windows in
  // that case too.
  const bool isWindows =
      encoding.isNameAndEquals("/WinAnsiEncoding") || (encoding.isNull() && hasName(font, "/Subtype", "/TrueType"));
  return isWindows ? "CP1252" : nullptr;
}

uint32_t glyphOfCode(const FontFace& face, uint8_t code, HSEncoding encoding) {
  if (!encoding) return face.glyphOfCode(code);
  const std::u16string character = decoded(std::string(1, char(code)), encoding);
  // A code that decodes to nothing or to several units has no single character to look up; 0 means
  // no glyph.
  return character.size() == 1 ? face.glyphOf(character[0]) : 0;
}

}  // namespace

bool isStandardFont(const Object& font) { return !twinOf(font).empty(); }

std::array<double, 256> standardWidthsOf(const Object& font) {
  std::array<double, 256> widths;
  widths.fill(NAN);
  const std::string twin = twinOf(font);
  const SystemFont* installed = twin.empty() ? nullptr : systemFontOfName(twin);
  const FontFace* face = installed ? installed->face() : nullptr;
  if (!face) return widths;

  // The two symbol fonts keep their own encoding whatever /Encoding names as base, but
  // /Differences still applies to them.
  const bool hasLetters = twin.starts_with("Nimbus");
  const HSEncoding encoding = hasLetters ? baseEncodingOf(font) : nullptr;
  const std::array<std::string, 256> names = differencesOf(font);
  for (size_t code = 0; code < widths.size(); ++code) {
    const std::string& name = names[code];
    // A name that the face lacks does not fall back to the encoding; its width stays NAN, so that
    // it is not mistaken for another glyph's.
    const uint32_t glyph =
        name.empty() ? glyphOfCode(*face, uint8_t(code), encoding) : face->glyphOfName(name.substr(1));
    if (glyph)
      widths[code] = std::round(face->width(glyph));
    else if (name.empty() && code < ' ')
      widths[code] = 0;  // line ends and tabs that were left in strings
  }
  return widths;
}

std::array<std::string, 256> differencesOf(const Object& font) {
  std::array<std::string, 256> names;
  // Counted as a double, so that a number out of range is noticed before it becomes an index. [39
  // /a /b 96 /c] gives /a to 39, /b to 40 and /c to 96.
  double code = 0;
  for (Object& item : itemsOf(entry(entry(font, "/Encoding"), "/Differences"))) {
    if (item.isNumber()) code = numberOf(item);
    if (!item.isName()) continue;
    if (code >= 0 && code < double(names.size())) names[size_t(code)] = item.getName();
    ++code;
  }
  return names;
}

}  // namespace viewer::content

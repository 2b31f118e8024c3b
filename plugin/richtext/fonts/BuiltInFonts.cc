/*
 * Describes the built-in fonts in one table and translates between their short names, base names,
 * kinds and scripts. Some questions go to the whole table, others only to the list of fonts
 * offered on this machine. That list is made on the first such question and kept until FontTerm,
 * so a font installed in between does not show up in it.
 */
#include "plugin/richtext/fonts/BuiltInFonts.h"

#include <algorithm>
#include <optional>
#include <span>
#include <vector>

#include "host/api/HSExtra.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/richtext/fonts/ResourceFiles.h"
#include "resources/strings/fonts.h"

namespace {

constinit const CLazyAtom CourierBoldOblique_K{"Courier-BoldOblique"};
constinit const CLazyAtom CourierBold_K{"Courier-Bold"};
constinit const CLazyAtom CourierOblique_K{"Courier-Oblique"};
constinit const CLazyAtom HelveticaBoldOblique_K{"Helvetica-BoldOblique"};
constinit const CLazyAtom HelveticaBold_K{"Helvetica-Bold"};
constinit const CLazyAtom HelveticaOblique_K{"Helvetica-Oblique"};
constinit const CLazyAtom TimesBoldItalic_K{"Times-BoldItalic"};
constinit const CLazyAtom TimesBold_K{"Times-Bold"};
constinit const CLazyAtom TimesItalic_K{"Times-Italic"};

// The names are references to atoms, which lets the table be initialized at compile time.
struct BuiltInFont {
  const CLazyAtom &shortName, &baseName;
  FontKind kind;
  StrIDS shownName;
};

using enum FontKind;
// The order matters twice: the spans below split the table by position, and
// FontStoreGetNthFontName counts the standard fonts in this order. A new Western or symbol font
// belongs in front of KaGo_K.
constinit const BuiltInFont kFonts[] = {
    {Cour_K, Courier_K, kLatin, IDS_FONT_COURIER},
    {CoOb_K, CourierOblique_K, kLatin, IDS_FONT_COURIER_OBLIQUE},
    {CoBl_K, CourierBold_K, kLatin, IDS_FONT_COURIER_BOLD},
    {CoBO_K, CourierBoldOblique_K, kLatin, IDS_FONT_COURIER_BOLD_OBLIQUE},
    {Helv_K, Helvetica_K, kLatin, IDS_FONT_HELV},
    {HeOb_K, HelveticaOblique_K, kLatin, IDS_FONT_HELV_OBLIQUE},
    {HeBl_K, HelveticaBold_K, kLatin, IDS_FONT_HELV_BOLD},
    {HeBO_K, HelveticaBoldOblique_K, kLatin, IDS_FONT_HELV_BOLD_OBLIQUE},
    {TiRo_K, TimesRoman_K, kLatin, IDS_FONT_TIMES_ROMAN},
    {TiIt_K, TimesItalic_K, kLatin, IDS_FONT_TIMES_ITALIC},
    {TiBo_K, TimesBold_K, kLatin, IDS_FONT_TIMES_BOLD},
    {TiBI_K, TimesBoldItalic_K, kLatin, IDS_FONT_TIMES_BOLD_ITALIC},
    {Symb_K, Symbol_K, kSymbols, IDS_FONT_SYMBOL},
    {ZaDb_K, ZapfDingbats_K, kSymbols, IDS_FONT_ZAPF_DINGBATS},
    {KaGo_K, KanjiGothic_K, kJapanese, IDS_FONT_KANJI_GOTHIC},
    {KaMi_K, KanjiMincho_K, kJapanese, IDS_FONT_KANJI_MINCHO},
    {MHei_K, MHeiMed_K, kTraditionalChinese, IDS_FONT_MHEI},
    {MSun_K, MSung_K, kTraditionalChinese, IDS_FONT_MSUNG},
    {STSo_K, STSong_K, kSimplifiedChinese, IDS_FONT_STSONG},
    {HySm_K, HYSMyeongJo_K, kKorean, IDS_FONT_HYSMYEONGJO},
    {HyGo_K, HYGoThic_K, kKorean, IDS_FONT_HYGOTHIC},
};
// Has to equal the number of rows in front of the first font for Chinese, Japanese or Korean;
// otherwise isBase14 and isBaseCID sort fonts wrongly.
constexpr std::size_t kStandardFontCount = 14;

constexpr std::span kStandardFonts = std::span(kFonts).first<kStandardFontCount>();
constexpr std::span kCIDFonts = std::span(kFonts).subspan<kStandardFontCount>();

// Latin and symbol fonts share the default, so Roman does not tell them apart.
int32_t scriptOf(FontKind kind) {
  switch (kind) {
    case kJapanese:
      return kScriptJapanese;
    case kTraditionalChinese:
      return kScriptTraditionalChinese;
    case kSimplifiedChinese:
      return kScriptSimplifiedChinese;
    case kKorean:
      return kScriptKorean;
    default:
      return kScriptRoman;
  }
}

// --- Those that are offered ------------------------------------------------------------------------

std::optional<std::vector<const BuiltInFont*>> gOfferedFonts;  // made when somebody first asks

// The standard fonts are offered unconditionally and come first, the others follow grouped by
// script. The entries point into the constant table, so a font found here stays valid after
// FontTerm, while the reference to the list does not.
const std::vector<const BuiltInFont*>& offeredFonts() {
  if (gOfferedFonts) return *gOfferedFonts;
  std::vector<const BuiltInFont*>& fonts = gOfferedFonts.emplace();
  for (const BuiltInFont& font : kStandardFonts) fonts.push_back(&font);
  // Without a registry of character maps the list ends with the fourteen standard fonts.
  if (CIDRegistry().empty()) return fonts;
  for (const FontKind kind : {kJapanese, kTraditionalChinese, kSimplifiedChinese, kKorean}) {
    // One test decides for a whole script: KaGo_K and KaMi_K are offered together or not at all.
    if (!HaveCIDFont(scriptOf(kind))) continue;
    for (const BuiltInFont& font : kCIDFonts)
      if (font.kind == kind) fonts.push_back(&font);
  }
  return fonts;
}

// The predicate receives a pointer, since the list holds pointers to rows. Null means that the
// font is unknown or not offered here.
const BuiltInFont* offeredFont(const auto& hasName) {
  const auto& fonts = offeredFonts();
  const auto found = std::ranges::find_if(fonts, hasName);
  return found == fonts.end() ? nullptr : *found;
}

const BuiltInFont* fontOfShortName(HSAtom name) {
  return offeredFont([name](const BuiltInFont* font) { return font->shortName == name; });
}

bool isAmong(std::span<const BuiltInFont> fonts, HSAtom shortName) {
  return std::ranges::any_of(fonts, [shortName](const BuiltInFont& font) { return font.shortName == shortName; });
}

}  // namespace

int32_t FontStoreGetNumFonts() { return int32_t(offeredFonts().size()); }

HSAtom FontStoreGetNthFontName(int32_t index) {
  // The range is tested before the index is converted to an unsigned type, so -1 gives kNoAtom and
  // not a huge position.
  return 0 <= index && index < FontStoreGetNumFonts() ? HSAtom(offeredFonts()[std::size_t(index)]->shortName) : kNoAtom;
}

// A font that is in the table but not offered is treated like a foreign one: where Japanese is not
// available, KaGo_K comes back unchanged.
HSAtom FontGetBaseName(HSAtom shortName) {
  const BuiltInFont* const font = fontOfShortName(shortName);
  return font ? HSAtom(font->baseName) : shortName;
}

HSAtom FontGetAbbrevName(HSAtom baseName) {
  const BuiltInFont* const font =
      offeredFont([baseName](const BuiltInFont* other) { return other->baseName == baseName; });
  return font ? HSAtom(font->shortName) : baseName;
}

// Searches the whole table and not the offered list, so the answer does not depend on what this
// machine has.
HSAtom FontGetAbbrevNameEx(HSAtom baseName) {
  const auto* const found =
      std::ranges::find_if(kFonts, [baseName](const BuiltInFont& font) { return font.baseName == baseName; });
  return found == std::end(kFonts) ? baseName : HSAtom(found->shortName);
}

FontKind FontGetType(HSAtom shortName) {
  const BuiltInFont* const font = fontOfShortName(shortName);
  return font ? font->kind : kNone;
}

const char* FontGetLanguage(HSAtom eitherName) {
  // A base name is shortened first, and a short name passes through unchanged, so either works:
  // Helvetica-Bold becomes HeBl_K, which is Latin and gives ENU. Symbol fonts take the default as
  // well.
  switch (FontGetType(FontGetAbbrevName(eitherName))) {
    case kNone:
      return nullptr;
    case kJapanese:
      return "JPN";
    case kTraditionalChinese:
      return "CHT";
    case kSimplifiedChinese:
      return "CHS";
    case kKorean:
      return "KOR";
    default:
      return "ENU";
  }
}

bool FontGetUINameHSText(HSAtom shortName, CHSText& text) {
  const BuiltInFont* const font = fontOfShortName(shortName);
  // For an unknown font the text keeps what it held before.
  if (font) text.set(font->shownName);
  return font;
}

// Asks the whole table, so KaGo_K is Japanese even where it is not offered. Unknown names give
// Roman too, so that answer does not prove that the font is built in.
int32_t FontGetScript(HSAtom shortName) {
  const auto* const found =
      std::ranges::find_if(kFonts, [shortName](const BuiltInFont& font) { return font.shortName == shortName; });
  return found == std::end(kFonts) ? int32_t(kScriptRoman) : scriptOf(found->kind);
}

bool isBase14(HSAtom shortName) { return isAmong(kStandardFonts, shortName); }

bool isBaseCID(HSAtom shortName) { return isAmong(kCIDFonts, shortName); }

// Also the way to have the machine's fonts looked at again, as the next question rebuilds the
// list.
void FontTerm() { gOfferedFonts.reset(); }

/*
 * Asks fontconfig once for the outline fonts it knows, turns each pattern into a record, sorts the
 * records and drops doubles. The list then lives as long as the program: the handles given to
 * callers are addresses of its records, and the index by name points into it as well, so it must
 * not change once it is built. Attributes also need the opened face and raise an error when there
 * is none, while properties are answered from the record alone. provideSystemFonts puts these
 * answers into the host's function table, which has to exist by then.
 */
#include "host/text/SystemFonts.h"

#include <fontconfig/fontconfig.h>

#include <algorithm>
#include <cstring>
#include <tuple>
#include <unordered_map>
#include <unordered_set>

#include "host/api/HSExtra.h"
#include "host/core/Errors.h"
#include "host/core/HostStart.h"
#include "host/core/Texts.h"
#include "host/text/LowerCase.h"
#include "host/text/TextStart.h"

namespace viewer {
namespace {

// --- Reading fontconfig's records ---------------------------------------------------------------------

std::string stringOf(FcPattern* pattern, const char* key, int index = 0) {
  // The characters still belong to the pattern, so they are copied. A missing key gives an empty
  // string, by which familyIn and fontOf notice that there is nothing.
  FcChar8* value = nullptr;
  return FcPatternGetString(pattern, key, index, &value) == FcResultMatch ? reinterpret_cast<char*>(value) : "";
}

double numberOf(FcPattern* pattern, const char* key, double fallback) {
  // FcPatternGetDouble accepts integers as well, so one function serves for both kinds of number.
  double value = 0;
  return FcPatternGetDouble(pattern, key, 0, &value) == FcResultMatch ? value : fallback;
}

// Names come with their languages; the first is what the font itself puts first.
std::string familyIn(FcPattern* pattern, std::string_view language) {
  // Families and their languages are parallel lists with the same index. The first missing
  // language ends the search, and the font's first family is taken instead.
  for (int i = 0;; ++i) {
    const std::string known = stringOf(pattern, FC_FAMILYLANG, i);
    if (known.empty()) return stringOf(pattern, FC_FAMILY);
    // Only the two letters of the language count: "en-us" finds a name marked "en".
    if (known.substr(0, 2) == language.substr(0, 2)) return stringOf(pattern, FC_FAMILY, i);
  }
}

std::string userLanguage() {
  FcStrSet* const languages = FcGetDefaultLangs();
  FcStrList* const list = FcStrListCreate(languages);
  const FcChar8* const first = FcStrListNext(list);
  // Copied before the list and the set are freed, since the characters belong to them.
  std::string language = first ? reinterpret_cast<const char*>(first) : "en";
  FcStrListDone(list);
  FcStrSetDestroy(languages);
  return language;
}

// Fonts with letters of many scripts count as made for the West.
int32_t scriptOf(FcPattern* pattern) {
  // The set belongs to the pattern and is not freed here. The order of the questions below decides
  // for fonts that know several languages: Japanese with Korean counts as Japanese, and Russian or
  // Greek with Arabic as Roman.
  FcLangSet* languages = nullptr;
  if (FcPatternGetLangSet(pattern, FC_LANG, 0, &languages) != FcResultMatch) return kScriptRoman;
  const auto has = [languages](const char* language) {
    return FcLangSetHasLang(languages, reinterpret_cast<const FcChar8*>(language)) != FcLangDifferentLang;
  };
  if (has("zh-cn")) return kScriptSimplifiedChinese;
  if (has("zh-tw")) return kScriptTraditionalChinese;
  if (has("ja")) return kScriptJapanese;
  if (has("ko")) return kScriptKorean;
  if (has("ru") || has("el")) return kScriptRoman;
  if (has("ar")) return kScriptArabic;
  if (has("he")) return kScriptHebrew;
  if (has("th")) return kScriptThai;
  return kScriptRoman;
}

SystemFont fontOf(FcPattern* pattern, const std::string& language) {
  SystemFont font;
  font.file = stringOf(pattern, FC_FILE);
  // When the key is missing, the index keeps its initial 0, the first face of the file.
  FcPatternGetInteger(pattern, FC_INDEX, 0, &font.index);
  font.family = familyIn(pattern, "en");
  font.shownFamily = familyIn(pattern, language);
  font.name = stringOf(pattern, FC_POSTSCRIPT_NAME);
  // Fonts without a PostScript name get one from the family: "DejaVu Sans" becomes "DejaVuSans".
  // Lookup by name and the removal of doubles both need it.
  if (font.name.empty()) std::ranges::remove_copy(font.family, std::back_inserter(font.name), ' ');
  font.format = stringOf(pattern, FC_FONTFORMAT);
  // Converts fontconfig's own scale to that of OpenType, where regular is 400 and bold is 700;
  // adding 0.5 rounds to the nearest whole number.
  font.weight = int32_t(FcWeightToOpenTypeDouble(numberOf(pattern, FC_WEIGHT, FC_WEIGHT_REGULAR)) + 0.5);
  font.width = int32_t(numberOf(pattern, FC_WIDTH, FC_WIDTH_NORMAL));
  // Oblique faces lie above roman on this scale too, so they count as italic.
  font.isItalic = numberOf(pattern, FC_SLANT, FC_SLANT_ROMAN) > FC_SLANT_ROMAN;
  // Includes character cell fonts, which rank above FC_MONO, but not those of dual width, which
  // rank below.
  font.isFixedPitch = numberOf(pattern, FC_SPACING, FC_PROPORTIONAL) >= FC_MONO;
  FcBool isSymbolic = FcFalse;
  font.isSymbolic = FcPatternGetBool(pattern, FC_SYMBOL, 0, &isSymbolic) == FcResultMatch && isSymbolic;
  font.script = scriptOf(pattern);
  return font;
}

std::vector<SystemFont> readFonts() {
  FcPattern* const outlines = FcPatternCreate();
  FcPatternAddBool(outlines, FC_OUTLINE, FcTrue);
  FcPatternAddBool(outlines, FC_VARIABLE, FcFalse);  // fonts of variable shape are listed by their instances
  // The patterns found carry just these keys. Whatever fontOf is to read has to be named here, or
  // it will silently get its fallback.
  FcObjectSet* const keys =
      FcObjectSetBuild(FC_FILE, FC_INDEX, FC_FAMILY, FC_FAMILYLANG, FC_POSTSCRIPT_NAME, FC_FONTFORMAT, FC_WEIGHT,
                       FC_WIDTH, FC_SLANT, FC_SPACING, FC_SYMBOL, FC_LANG, nullptr);
  FcFontSet* const found = FcFontList(nullptr, outlines, keys);
  FcObjectSetDestroy(keys);
  FcPatternDestroy(outlines);

  std::vector<SystemFont> fonts;
  const std::string language = userLanguage();
  // fontOf copies all it needs, so the set can be destroyed afterwards.
  for (int i = 0; found && i < found->nfont; ++i) fonts.push_back(fontOf(found->fonts[i], language));
  if (found) FcFontSetDestroy(found);
  // Within a family the face nearest to normal width comes first, then upright before italic, then
  // the weight nearest to 400: 400, 300, 700 in that order. Name, file and index settle what is
  // still equal, so that the order does not depend on fontconfig's.
  std::ranges::sort(fonts, {}, [](const SystemFont& font) {
    return std::tuple(lowered(font.family), std::abs(font.width - 100), font.isItalic, std::abs(font.weight - 400),
                      font.name, font.file, font.index);
  });
  // The same font is often installed twice; one face may still come in two formats.
  const auto isSame = [](const SystemFont& a, const SystemFont& b) { return a.name == b.name && a.format == b.format; };
  // std::unique compares neighbours only and keeps the first, so this has to follow the sorting.
  fonts.erase(std::unique(fonts.begin(), fonts.end(), isSame), fonts.end());
  return fonts;
}

// --- For the table ------------------------------------------------------------------------------------

const SystemFont& existing(PDSysFont font) {
  // The table's functions turn handles into records here, so that a null handle raises an error
  // before it is followed.
  if (!font) raise(kErrorBadParameter, "no font given");
  return *font.record();
}

const FontFace& faceOf(const SystemFont& font) {
  // The list is not read again, so a file may have been removed since; callers get an error rather
  // than a null face.
  const FontFace* const face = font.face();
  if (!face) raise(kErrorGeneric, ("The font " + font.name + " cannot be opened.").c_str());
  return *face;
}

bool isChineseJapaneseOrKorean(int32_t script) {
  return script == kScriptSimplifiedChinese || script == kScriptTraditionalChinese || script == kScriptJapanese ||
         script == kScriptKorean;
}

const char* orderingOf(int32_t script) {
  // Whatever is not one of the first three ends as Korean, so ask isChineseJapaneseOrKorean first.
  return script == kScriptSimplifiedChinese    ? "GB1"
         : script == kScriptTraditionalChinese ? "CNS1"
         : script == kScriptJapanese           ? "Japan1"
                                               : "Korea1";
}

PDSysFontPackage packageOf(const FontFace& face) {
  // A CID-keyed face is told apart only among CFF outlines; for the rest, layout tables decide
  // between OpenType and plain TrueType.
  if (face.outlines() == FontFace::Outlines::kType1) return kPackageType1;
  if (face.outlines() == FontFace::Outlines::kCFF) return face.isCID() ? kPackageOpenTypeCID : kPackageOpenTypeCFF;
  return face.hasLayoutTables() ? kPackageOpenTypeTrueType : kPackageTrueType;
}

}  // namespace

PDSysFontAttributes attributesOf(const SystemFont& font) {
  const FontFace& face = faceOf(font);
  PDSysFontAttributes attributes;
  attributes.name = attributes.psName = atom(font.name);
  const bool hasCollection = isChineseJapaneseOrKorean(font.script);
  // The script goes before the outlines: a Japanese font is "Type0" even with TrueType outlines.
  // Outlines of CFF count as "Type1".
  attributes.type = atom(hasCollection                                      ? "Type0"
                         : face.outlines() == FontFace::Outlines::kTrueType ? "TrueType"
                                                                            : "Type1");
  // A CID-keyed face names its ordering itself; for others it is derived from the script.
  if (hasCollection) attributes.ordering = atom(face.isCID() ? face.ordering() : orderingOf(font.script));
  // Assigns, so it must come before the flags that are added below. Either source is enough to
  // make the font symbolic.
  attributes.flags = font.isSymbolic || face.isSymbolic() ? kFontSymbolic : kFontNonsymbolic;
  if (font.isFixedPitch) attributes.flags |= kFontFixedPitch;
  if (font.isItalic) attributes.flags |= kFontItalic;
  attributes.protection = face.protection();
  attributes.packageType = packageOf(face);
  return attributes;
}

namespace {

const char* stretchOf(int32_t width) {
  // Upper limits in rising order, of which the first that fits wins: 75 passes 56 and 68 and stops
  // at 81, "Condensed". Anything above 175 falls through.
  constexpr std::pair<int32_t, const char*> kNames[] = {
      {56, "UltraCondensed"}, {68, "ExtraCondensed"}, {81, "Condensed"}, {93, "SemiCondensed"},
      {106, "Normal"},        {118, "SemiExpanded"},  {137, "Expanded"}, {175, "ExtraExpanded"}};
  for (const auto& [limit, name] : kNames)
    if (width <= limit) return name;
  return "UltraExpanded";
}

// Fonts do not tell; their names often do.
const char* genericFamilyOf(const SystemFont& font) {
  // The order matters, as names hold several of these words. "DejaVu Sans Mono" is monospace
  // before "sans" is looked for, and "Microsoft Sans Serif" must meet "sans" before "serif". Null
  // means that no word fitted.
  const std::string family = lowered(font.family);
  const auto has = [&family](const char* word) { return family.find(word) != family.npos; };
  if (font.isSymbolic) return "Symbol";
  if (font.isFixedPitch || has("mono") || has("courier")) return "monospace";
  if (has("script") || has("hand") || has("cursive")) return "cursive";
  if (has("sans") || has("gothic") || has("helvetica") || has("arial") || has("hei")) return "sans-serif";
  if (has("serif") || has("times") || has("roman") || has("mincho") || has("song") || has("ming")) return "serif";
  return nullptr;
}

}  // namespace

OSFontProperties propertiesOf(const SystemFont& font) {
  // Nothing here opens the file, so this works even when the file has gone.
  const char* const generic = genericFamilyOf(font);
  return {.weight = std::clamp(font.weight, 100, 900),
          .italic = font.isItalic,
          .script = font.script,
          .stretch = atom(stretchOf(font.width)),
          .generic = generic ? atom(generic) : HSAtom(0),
          .family = atom(font.family)};
}

namespace {

void enumerate(PDSysFont::Visitor* visit, void* clientData) {
  // A visitor that answers false ends the walk. It may keep the handles, because the list stays.
  for (const SystemFont& font : systemFonts())
    if (!visit(PDSysFont(&font), clientData)) return;
}

}  // namespace

bool hasAnyFont() {
  // The set belongs to fontconfig's configuration and is not freed. It is not narrowed to outline
  // fonts, so systemFonts() may still be empty when this answers true.
  const FcFontSet* const fonts = FcConfigGetFonts(nullptr, FcSetSystem);
  return fonts && fonts->nfont > 0;
}

const std::vector<SystemFont>& systemFonts() {
  // Read at the first call; fonts installed later do not appear until the program starts again.
  static const std::vector<SystemFont> fonts = readFonts();
  return fonts;
}

const SystemFont* systemFontOfName(std::string_view name) {
  static const auto byName = [] {
    std::unordered_map<std::string_view, const SystemFont*> map;
    // The keys are views of the names in the records. try_emplace leaves an earlier entry alone,
    // so of two formats of one face the first in the list is found.
    for (const SystemFont& font : systemFonts()) map.try_emplace(font.name, &font);
    return map;
  }();
  if (const auto found = byName.find(name); found != byName.end()) return found->second;
  // The mark is six capitals and a sign, with at least one character behind. The full name was
  // tried first, so a font that is really called so is still found.
  const bool hasMark = name.size() > 7 && (name[6] == '+' || name[6] == '-') &&
                       std::ranges::all_of(name.substr(0, 6), [](char c) { return c >= 'A' && c <= 'Z'; });
  // Calls itself with a shorter name, so it ends, and strips several marks in a row.
  return hasMark ? systemFontOfName(name.substr(7)) : nullptr;
}

bool hasFontFamily(std::string_view family) {
  static const auto families = [] {
    std::unordered_set<std::string> names;
    // Both names count, so a family is found in English as well as in the user's language.
    for (const SystemFont& font : systemFonts()) names.insert({lowered(font.family), lowered(font.shownFamily)});
    return names;
  }();
  return families.contains(lowered(family));
}

void provideSystemFonts() {
  HostTable& table = *gPDSysFontHFT;
  table.provide<PDSysFont::enumerateFonts, &enumerate>();
  // No attributes or no name give a null handle instead of an error. The two numbers are ignored.
  table.provide<PDSysFont::fontForAttributes, [](const PDSysFontAttributes* attributes, int32_t, int32_t) {
    return PDSysFont(attributes && attributes->name != kNoAtom ? systemFontOfName(atomText(attributes->name))
                                                               : nullptr);
  }>();
  table.provide<PDSysFont::fontAttributes, [](PDSysFont font, PDSysFontAttributes* attributes, int32_t size) {
    // Built completely before anything is copied, so an error leaves the caller's memory as it
    // was.
    const PDSysFontAttributes known = attributesOf(existing(font));
    // The caller says how large its structure is. The smaller size is copied, so a shorter
    // structure is not overrun, and a negative size copies nothing.
    std::memcpy(static_cast<void*>(attributes), &known, std::min(size_t(std::max(size, 0)), sizeof known));
  }>();
  table.provide<PDSysFont::fontProperties,
                [](PDSysFont font, OSFontProperties* properties) { *properties = propertiesOf(existing(font)); }>();
  table.provide<PDSysFont::fontName, [](PDSysFont font) { return atom(existing(font).name); }>();
  table.provide<PDSysFont::fontFamilyName, [](PDSysFont font) { return atom(existing(font).family); }>();
  table.provide<PDSysFont::fontFamilyText, [](PDSysFont font, HSText text) {
    if (text) setText(text, existing(font).shownFamily);
  }>();
  // The pointer leads into the record and stays good because the list does.
  table.provide<PDSysFont::fontFaceName, [](PDSysFont font) { return existing(font).family.c_str(); }>();
  table.provide<PDSysFont::fontStyleCode, [](PDSysFont font) { return existing(font).styleCode(); }>();
  table.provide<PDSysFont::fontScript, [](PDSysFont font) { return existing(font).script; }>();
  // The platform's data is the path of the font file, again owned by the record.
  table.provide<PDSysFont::fontPlatformData, [](PDSysFont font) -> const void* {
    const SystemFont& known = existing(font);
    return known.file.c_str();
  }>();
  table.provide<PDSysFont::notifyFontUse, [](PDFont) {}>();
}

}  // namespace viewer

int8_t PDSysFontRec::styleCode() const {
  // Bold begins at 600, so semibold faces count as bold and medium ones of 500 do not.
  const bool isBold = weight >= 600;
  return int8_t((isBold ? kBoldStyle : kRegularStyle) | (isItalic ? kItalicStyle : kRegularStyle));
}

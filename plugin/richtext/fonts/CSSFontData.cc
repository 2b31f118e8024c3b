/*
 * Keeps a style sheet's description of a font and gathers candidates for it. The setters fill
 * weight, style, stretch and families; then fonts are offered one at a time through the
 * cacheMatching methods, which note the best in the families' sysFont or resName and clear inexact
 * on an exact match. createFonts comes after that and turns a kept installed font into one of the
 * document, and only then can getResourceName tell its name. The synthetic flags and inexact stand
 * for the whole description, not for one family.
 */
#include "plugin/richtext/fonts/CSSFontData.h"

#include <strings.h>

#include <algorithm>
#include <cstdio>
#include <string>
#include <string_view>
#include <utility>

#include "host/api/Core.h"
#include "host/api/HSExtra.h"
#include "host/api/HavrView.h"
#include "plugin/appearance/objects/HFGetDefaultFontSize.h"
#include "plugin/core/values/CAgg.h"
#include "plugin/platform/unix/LocaleText.h"
#include "plugin/richtext/fonts/BaseFontFaces.h"
#include "plugin/richtext/fonts/ContentFont.h"
#include "plugin/richtext/fonts/FontStore.h"
#include "plugin/richtext/fonts/SysFonts.h"

namespace {

constinit const CLazyAtom kGenericFamilies[] = {CLazyAtom("Symbol"),  CLazyAtom("serif"),     CLazyAtom("sans-serif"),
                                                CLazyAtom("cursive"), CLazyAtom("monospace"), CLazyAtom("fantasy")};

struct Stretch {
  CLazyAtom css, descriptor;
};
constinit const Stretch kStretches[] = {{CLazyAtom("ultra-condensed"), CLazyAtom("UltraCondensed")},
                                        {CLazyAtom("extra-condensed"), CLazyAtom("ExtraCondensed")},
                                        {CLazyAtom("condensed"), CLazyAtom("Condensed")},
                                        {CLazyAtom("semi-condensed"), CLazyAtom("SemiCondensed")},
                                        {CLazyAtom("normal"), CLazyAtom("Normal")},
                                        {CLazyAtom("semi-expanded"), CLazyAtom("SemiExpanded")},
                                        {CLazyAtom("expanded"), CLazyAtom("Expanded")},
                                        {CLazyAtom("extra-expanded"), CLazyAtom("ExtraExpanded")},
                                        {CLazyAtom("ultra-expanded"), CLazyAtom("UltraExpanded")}};

// The place in the table serves as the identity of a width: both "semi-condensed" and
// "SemiCondensed" give the fourth entry. Null for an unknown word.
const Stretch* stretchOf(HSAtom word) {
  const auto* const found =
      std::ranges::find_if(kStretches, [word](const Stretch& s) { return s.css == word || s.descriptor == word; });
  return found == std::end(kStretches) ? nullptr : found;
}

bool preference(const char* key) { return HavrView::booleanPreference("CommonFontPrefs", key, true); }

// Names come from files: whatever could end the name is escaped.
std::string quotedFamily(std::string_view name) {
  const auto isPlain = [](char c) {
    return ('a' <= c && c <= 'z') || ('A' <= c && c <= 'Z') || ('0' <= c && c <= '9') || c == '-' || c == ' ';
  };
  const bool isWord = std::ranges::all_of(name, isPlain) && name.find(' ') == name.npos;
  if (isWord) return std::string(name);
  std::string quoted = "'";
  for (const char c : name) {
    char escape[8] = {c};
    // An apostrophe becomes \27 and a space. The space ends the hexadecimal number, or a following
    // letter such as b would be read as part of it. The cast keeps bytes from 0x80 up from
    // counting as negative, and so as control characters.
    if (uint8_t(c) < ' ' || c == '\'' || c == '\\') std::snprintf(escape, sizeof escape, "\\%x ", unsigned(uint8_t(c)));
    quoted += escape;
  }
  return quoted + "'";
}

// Case does not matter, as in style sheets.
bool isSameFamily(HSAtom a, HSAtom b) { return a == b || strcasecmp(Core::atomText(a), Core::atomText(b)) == 0; }

// The space that parts the weight from what follows is included: 300 gives "300 " and 700 gives
// "bold ". 400 gives nothing, being the default, and a weight such as 350, which is no full
// hundred, leaves only the space.
std::string weightWord(int32_t weight) {
  if (weight == 400) return "";
  if (weight == 700) return "bold ";
  return (100 <= weight && weight <= 900 && weight % 100 == 0 ? std::to_string(weight) : "") + " ";
}

}  // namespace

// The two preferences are read once, here; a later change does not reach this object.
CSSFontData::CSSFontData(MoxObj resources)
    : resources(resources),
      style(cssNormal_K),
      stretch(cssNormal_K),
      useNonEmbeddable_(preference("UseNonEmbeddable")),
      useSymbolicNonEmbeddable_(preference("UseSymbolicNonEmbeddable")) {}

// --- The description -------------------------------------------------------------------------------------

void CSSFontData::setProps(int32_t newWeight, HSAtom newStyle, HSAtom newStretch, int32_t newScript,
                           const std::vector<HSAtom>& names) {
  weight = newWeight;
  style = newStyle;
  stretch = newStretch;
  script = newScript;
  // Of several generic names the last one wins. Arial and serif give the family Arial and the
  // generic serif; serif alone becomes both, since the cacheMatching methods look through families
  // only.
  for (const HSAtom name : names)
    if (std::ranges::find(kGenericFamilies, name) != std::end(kGenericFamilies))
      generic.family = name;
    else
      families.push_back({name});
  if (families.empty() && !names.empty()) families.push_back({names.front()});
}

// Replaces the families, where setProps adds to them, and with them the fonts kept so far. A
// stretch that is in neither column of the table counts as normal.
void CSSFontData::setPropsFromMoxObj(MoxObj font) {
  OSFontProperties properties;
  PDFEditRead::contentFontProperties(ContentFont::of(font).get(), &properties, 0);
  const Stretch* const width = stretchOf(properties.stretch);
  weight = properties.weight;
  style = properties.italic ? cssItalic_K : cssNormal_K;
  stretch = width ? width->css : cssNormal_K;
  script = properties.script;
  generic.family = properties.generic;
  families = {{properties.family}};
}

std::vector<HSAtom> CSSFontData::getFamilyNames() const {
  std::vector<HSAtom> names;
  for (const FontResRec& each : families) names.push_back(each.family);
  return names;
}

CHSText CSSFontData::createCSSFontDescriptor(HSFixed size) const {
  std::string text = "font: ";
  if (wantsItalic()) text += "italic ";
  text += weightWord(weight);
  for (const FontResRec& family : families) {
    if (&family != &families.front()) text += ",";
    text += quotedFamily(Core::atomText(family.family));
  }
  if (generic.family != 0) text += "," + quotedFamily(Core::atomText(generic.family));
  text += " " + FloatToCString("%.1f", double(size ? size : HFGetDefaultFontSize()) / kFixedOne) + "pt";
  // This has to follow the font shorthand, which would set the stretch back to normal.
  if (stretchOf(stretch) && !stretchMatches(stretch, cssNormal_K))
    text += std::string(";font-stretch:") + Core::atomText(stretch);
  return text;
}

// An unknown word matches nothing, not even itself.
bool CSSFontData::stretchMatches(HSAtom a, HSAtom b) { return stretchOf(a) && stretchOf(a) == stretchOf(b); }

// Not transitive: a list with Arial equals both Arial, Times and Arial, Courier, which differ from
// each other. So it can compare two descriptions, but not group or sort them. An empty list equals
// any other. The fonts found and the flags do not count.
bool operator==(const CSSFontData& a, const CSSFontData& b) {
  const std::size_t shorter = std::min(a.families.size(), b.families.size());
  return a.weight == b.weight && a.style == b.style && a.script == b.script && a.stretch == b.stretch &&
         a.generic.family == b.generic.family &&
         std::equal(a.families.begin(), a.families.begin() + std::ptrdiff_t(shorter), b.families.begin(),
                    [](const auto& x, const auto& y) { return x.family == y.family; });
}

// --- Fonts that match it ------------------------------------------------------------------------------------

bool CSSFontData::checkEmbedPrefs(PDSysFont font) const {
  return useNonEmbeddable_ || useSymbolicNonEmbeddable_ || LegalToEmbedThisSysFont(font);
}

bool CSSFontData::checkEmbedPrefs(PDEFont font) const {
  return PDFEditRead::isContentFontEmbedded(font) || (useNonEmbeddable_ && useSymbolicNonEmbeddable_);
}

// Say bold italic is wanted, and regular, bold and bold italic are offered in turn. The regular
// one is kept as the first, with both synthetic flags set; the bold one is better and leaves only
// synthItalic; the last is exact and clears both. Offering must stop then, since a first inexact
// font for another family would set them again.
bool CSSFontData::cacheMatchingFont(PDSysFont font, const OSFontProperties& properties) {
  const bool hasSlant = properties.italic == wantsItalic(), hasWeight = properties.weight == weight;
  for (FontResRec& family : families) {
    if (!isSameFamily(family.family, properties.family)) continue;
    const bool isExact = hasSlant && hasWeight, isFirst = !family.sysFont && family.resName == 0;
    const bool isBetter = inexact && ((wantsBold() && hasSlant) || (wantsItalic() && hasWeight));
    if (!isExact && !isFirst && !isBetter) continue;
    if (!checkEmbedPrefs(font)) return false;
    family.sysFont = font;
    if (isExact) {
      synthBold = synthItalic = inexact = false;
      return true;
    }
    if (!isBetter) {
      synthBold |= wantsBold();
      synthItalic |= wantsItalic();
    } else {  // it lacks only the one
      synthBold = hasSlant;
      synthItalic = !hasSlant;
    }
  }
  return false;
}

bool CSSFontData::cacheMatchingFont(HSAtom name, const OSFontProperties& properties) {
  if (properties.weight != weight || properties.italic != wantsItalic()) return false;
  const auto family = std::ranges::find_if(
      families, [&](const FontResRec& f) { return f.resName == 0 && isSameFamily(f.family, properties.family); });
  if (family == families.end()) return false;
  // The document's own font takes the place of an installed one, which getSysFont would otherwise
  // still report.
  family->sysFont = {};
  family->resName = name;
  inexact = false;
  return true;
}

bool CSSFontData::cacheMatchingBaseFont() {
  for (FontResRec& family : families) {
    if (family.resName != 0) return false;
    const HSAtom font = BaseFontOfFamily(family.family, wantsBold(), wantsItalic());
    if (font == kNoAtom || !FontGetOrNew(resources, font)) continue;
    family.resName = font;
    inexact = false;
    return true;
  }
  return false;
}

// Only the first family with a font counts, and one that has a resource name is done, so a second
// call changes nothing.
void CSSFontData::createFonts() {
  const auto family = std::ranges::find_if(families, [](const FontResRec& f) { return f.sysFont || f.resName != 0; });
  if (family == families.end() || family->resName != 0) return;
  // Takes the font out of sysFont, so getSysFont no longer reports it once a name stands for it.
  family->resName = PDSysFont::fontName(std::exchange(family->sysFont, {}));
  if (FontGetOrNew(resources, family->resName)) return;
  family->resName = Helv_K;
  FontGetOrNew(resources, Helv_K);
}

PDSysFont CSSFontData::getSysFont() const {
  const auto family = std::ranges::find_if(families, [](const FontResRec& f) { return bool(f.sysFont); });
  return family == families.end() ? PDSysFont() : family->sysFont;
}

// Passes over kNoAtom as well as 0, and falls back to the name kept for the generic family.
HSAtom CSSFontData::getResourceName() const {
  const auto isFound = [](const FontResRec& f) { return f.resName != 0 && f.resName != kNoAtom; };
  const auto family = std::ranges::find_if(families, isFound);
  return family == families.end() ? generic.resName : family->resName;
}

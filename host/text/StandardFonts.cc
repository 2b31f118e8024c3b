/*
 * Turns a style's font names, weight, slant and stretch into a list of families for the layouter
 * and, where it can, one of the three standard families. fontChoiceOf passes the names in order to
 * chooseByName, which recognises each and hands a family to addFamily. Both add to one FontChoice
 * and know the first name by the family list being still empty, so they must look before they
 * append. A standard family is set only when twinOf finds an installed font of the same widths.
 * standardName and isTwin read the finished choice.
 */
#include "host/text/StandardFonts.h"

#include <algorithm>
#include <array>
#include <span>

#include "host/text/LowerCase.h"
#include "host/text/SystemFonts.h"

namespace viewer {
namespace {

struct Name {
  std::string_view name;
  StandardFamily family;
  bool isBold = false, isItalic = false;
};
using enum StandardFamily;

// Names of the fonts themselves, and the short ones that documents have for them.
constexpr Name kFonts[] = {
    {"Helvetica", kHelvetica},
    {"Helvetica-Bold", kHelvetica, true},
    {"Helvetica-Oblique", kHelvetica, false, true},
    {"Helvetica-BoldOblique", kHelvetica, true, true},
    {"Times-Roman", kTimes},
    {"Times-Bold", kTimes, true},
    {"Times-Italic", kTimes, false, true},
    {"Times-BoldItalic", kTimes, true, true},
    {"Courier", kCourier},
    {"Courier-Bold", kCourier, true},
    {"Courier-Oblique", kCourier, false, true},
    {"Courier-BoldOblique", kCourier, true, true},
    {"Helv", kHelvetica},
    {"HeBo", kHelvetica, true},
    {"HeOb", kHelvetica, false, true},
    {"HeBO", kHelvetica, true, true},
    {"TiRo", kTimes},
    {"TiBo", kTimes, true},
    {"TiIt", kTimes, false, true},
    {"TiBI", kTimes, true, true},
    {"Cour", kCourier},
    {"CoBo", kCourier, true},
    {"CoOb", kCourier, false, true},
    {"CoBO", kCourier, true, true},
};

// Keys are in lower case because addFamily lowers a name before it looks here.
constexpr Name kFamilies[] = {{"helvetica", kHelvetica}, {"sans-serif", kHelvetica}, {"times", kTimes},
                              {"times-roman", kTimes},   {"serif", kTimes},          {"courier", kCourier},
                              {"monospace", kCourier}};
// What the names of these fonts and of those drawn after them begin with; without blanks.
constexpr Name kBeginnings[] = {
    {"helvetica", kHelvetica}, {"arial", kHelvetica},       {"arialmt", kHelvetica},       {"times", kTimes},
    {"timesnewroman", kTimes}, {"timesnewromanps", kTimes}, {"timesnewromanpsmt", kTimes}, {"courier", kCourier},
    {"couriernew", kCourier},  {"couriernewps", kCourier},  {"couriernewpsmt", kCourier}};

StandardFamily familyIn(std::span<const Name> names, std::string_view name) {
  const auto known = std::ranges::find(names, name, &Name::name);
  return known == names.end() ? kNone : known->family;
}

// Answers a family of the same widths as the standard one; empty when this machine has none.
const std::string& twinOf(StandardFamily family) {
  // Looked up once, at the first call, and then kept: a font installed later goes unnoticed while
  // the program runs.
  static const auto twins = [] {
    // Rows follow the order of StandardFamily, whose value is the index. The row of kNone holds
    // null pointers, so its answer stays empty.
    constexpr std::array<std::array<const char*, 6>, 4> kTwins = {{
        {},
        {"Liberation Sans", "Arimo", "Arial", "Nimbus Sans", "Nimbus Sans L", "TeX Gyre Heros"},
        {"Liberation Serif", "Tinos", "Times New Roman", "Nimbus Roman", "Nimbus Roman No9 L", "TeX Gyre Termes"},
        // Pages show Courier in the first one that is there. The others look different enough to be noticed.
        {"Nimbus Mono PS", "Nimbus Mono L", "Liberation Mono", "Cousine", "Courier New", "TeX Gyre Cursor"},
    }};
    std::array<std::string, 4> found;
    for (size_t i = 0; i < kTwins.size(); ++i)
      for (const char* name : kTwins[i])
        if (name && found[i].empty() && hasFontFamily(name)) found[i] = name;
    return found;
  }();
  return twins[size_t(family)];
}

void addFamily(FontChoice& choice, const std::string& family) {
  const StandardFamily standard = familyIn(kFamilies, lowered(family));
  const bool isFirst = choice.families.empty();
  const std::string& name = standard == kNone || twinOf(standard).empty() ? family : twinOf(standard);
  // Only the first name decides the standard family; later ones are mere fallbacks in the list.
  if (isFirst && !twinOf(standard).empty()) choice.standard = standard;
  // Commas separate the families, so those within a name are dropped below.
  if (!isFirst) choice.families += ',';
  std::ranges::remove_copy(name, std::back_inserter(choice.families), ',');
}

// A name from a document's resources, a PostScript name or, after all, a family. The first one also tells the face.
void chooseByName(FontChoice& choice, std::string_view name) {
  const bool isFirst = choice.families.empty();
  // Without a plus sign, npos + 1 wraps to 0 and the name stays whole.
  if (name.starts_with("WinCP")) name = name.substr(std::min(name.find('+') + 1, name.size()));
  const auto addStandard = [&](const auto& font) {
    constexpr const char* kNames[] = {"", "Helvetica", "Times", "Courier"};
    addFamily(choice, kNames[size_t(font.family)]);
    if (isFirst && font.isBold) choice.weight = std::max(choice.weight, 700);
    if (isFirst) choice.isItalic |= font.isItalic;
  };
  // Exact standard names win over installed fonts. A lookalike such as "Arial-BoldMT" becomes a
  // standard font only if nothing installed has that name.
  if (const auto known = std::ranges::find(kFonts, name, &Name::name); known != std::end(kFonts)) {
    addStandard(*known);
  } else if (const SystemFont* font = systemFontOfName(name)) {
    addFamily(choice, font->family);
    // A weight of 400 may be just the default, so the font's own replaces it; any other was asked
    // for and stays.
    if (isFirst && choice.weight == 400) choice.weight = font->weight;
    if (isFirst) choice.isItalic |= font->isItalic;
  } else if (const StandardFont twin = standardFontOfName(name); twin.family != kNone && !hasFontFamily(name)) {
    addStandard(twin);
  } else {
    addFamily(choice, std::string(name));
  }
}

}  // namespace

StandardFont standardFontOfName(std::string_view name) {
  // "Times,Italic" splits into the family "Times" and the style ",Italic"; without a separator the
  // style is empty.
  const size_t end = std::min(name.find_first_of("-,"), name.size());
  std::string family = lowered(name.substr(0, end));
  std::erase(family, ' ');
  const auto has = [style = name.substr(end)](const char* word) { return style.find(word) != style.npos; };
  // These faces have other widths than the standard fonts, which would spoil the measuring.
  if (has("Narrow") || has("Condensed") || has("Light") || has("Black")) return {};
  return {familyIn(kBeginnings, family), has("Bold"), has("Italic") || has("Oblique")};
}

const char* FontChoice::standardName() const {
  const bool isBold = weight >= 600;
  // The table has all four faces of each standard family, the full names before the short ones, so
  // the search ends at a full name.
  const auto found = std::ranges::find_if(kFonts, [&](const Name& font) {
    return font.family == standard && font.isBold == isBold && font.isItalic == isItalic;
  });
  return found->name.data();
}

bool FontChoice::isTwin(const FontFace& face) const { return standard != kNone && face.family() == twinOf(standard); }

FontChoice fontChoiceOf(const RunStyle& style) {
  FontChoice choice;
  choice.weight = style.weight.value_or(400);
  choice.isItalic = style.fontStyle && *style.fontStyle != "normal";
  choice.stretch = style.stretch.value_or("normal") == "normal" ? "" : *style.stretch;
  if (!style.families.empty())
    for (const std::string& family : style.families) chooseByName(choice, family);
  else
    chooseByName(choice, style.font.value_or("Helvetica"));
  // No standard font is stretched, so such text cannot count as standard.
  if (!choice.stretch.empty()) choice.standard = kNone;
  // Standard fonts come in two weights only: 500 becomes 400, and 600 becomes 700. The limit must
  // agree with standardName.
  if (choice.standard != kNone) choice.weight = choice.weight >= 600 ? 700 : 400;
  return choice;
}

}  // namespace viewer

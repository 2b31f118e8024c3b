/*
 * Translates between the names that dialogs, people, PostScript and the font store use for a font.
 * A face is split into name and character set, the set gives a code page, and both lead to a
 * built-in font or to a search of the installed ones. A small list shared by all calls keeps the
 * latest answers of that path. The other conversions walk the installed fonts each time and hand
 * back the name they were given when nothing matches.
 */
#include "plugin/richtext/fonts/SystemFontNames.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <string>

#include "host/api/Core.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/core/HostExceptions.h"
#include "plugin/richtext/fonts/BuiltInFonts.h"
#include "plugin/richtext/fonts/SysFonts.h"
#include "resources/strings/fonts.h"

namespace {

// Has no entry in kCodePages, so a face that names no character set gets code page 0: the built-in
// tables are passed over and the installed font keeps its plain name.
constexpr uint8_t kDefaultCharset = 1;

struct CodePage {
  int32_t number;
  uint8_t charset;
};
constexpr CodePage kCodePages[] = {{1252, 0},   {932, 128},  {949, 129},  {936, 134},  {950, 136},
                                   {1253, 161}, {1254, 162}, {1258, 163}, {1255, 177}, {1256, 178},
                                   {1257, 186}, {1251, 204}, {1250, 238}};

// --- Faces that look like a built-in font ---------------------------------------------------------------

struct FaceFamily {
  // Each name needs a bar on both sides, because westernFont searches for the face together with
  // its bars.
  std::string_view faces;  // between bars
  const CLazyAtom &regular, &bold, &italic, &boldItalic;
};
constinit const FaceFamily kWesternFaces[] = {
    {"|Helvetica|Arial|", Helv_K, HeBl_K, HeOb_K, HeBO_K},
    {"|Courier|Courier New|", Cour_K, CoBl_K, CoOb_K, CoBO_K},
    {"|Times|Times Roman|Times-Roman|Times New Roman|", TiRo_K, TiBo_K, TiIt_K, TiBI_K},
    {"|Symbol|", Symb_K, Symb_K, Symb_K, Symb_K},
    {"|ZapfDingbats|Zapf Dingbats|", ZaDb_K, ZaDb_K, ZaDb_K, ZaDb_K},
};

HSAtom faceOfStyle(const FaceFamily& family, int32_t style) {
  return style == kBoldStyle         ? family.bold
         : style == kItalicStyle     ? family.italic
         : style == kBoldItalicStyle ? family.boldItalic
                                     : family.regular;
}

// The bars make it a match of whole names: "|Times|" is found in the list, "|Time|" is not. Case
// counts.
HSAtom westernFont(std::string_view face, int32_t style) {
  const std::string barred = "|" + std::string(face) + "|";
  for (const FaceFamily& family : kWesternFaces)
    if (family.faces.find(barred) != family.faces.npos) return faceOfStyle(family, style);
  return kNoAtom;
}

// The East Asian code pages always give a font, whatever the face and style; for 1252 the face has
// to be in the table.
HSAtom builtInFont(int32_t codePage, std::string_view face, int32_t style) {
  switch (codePage) {
    case 932:
      return face == "Mincho" ? KaMi_K : KaGo_K;
    case 936:
      return STSo_K;
    case 949:
      return face == "HY SMyeong Jo" ? HySm_K : HyGo_K;
    case 950:
      return face == "MSung" ? MSun_K : MHei_K;
    case 1252:
      return westernFont(face, style);
    default:
      return kNoAtom;
  }
}

HSAtom installedFont(int32_t codePage, std::string_view face, int32_t style) {
  HSAtom name = kNoAtom;
  FontsForEach([&](PDSysFont font) {
    const bool isIt = PDSysFont::fontPlatformData(font) && PDSysFont::fontFaceName(font) == face &&
                      PDSysFont::fontStyleCode(font) == style;
    if (isIt) name = PDSysFont::fontName(font);
    return !isIt;
  });
  // Code pages 1250, 1251, 1253 and 1254 go into the name: Symbol with 1251 becomes
  // "WinCP1251+Symbol". With 1252, 1255 or 932 the name stays as it is.
  const bool hasOwnEncoding = 1250 <= codePage && codePage <= 1254 && codePage != 1252;
  if (name == kNoAtom || !hasOwnEncoding) return name;
  return Core::atomFromText(("WinCP" + std::to_string(codePage) + "+" + Core::atomText(name)).c_str());
}

// --- What was asked lately --------------------------------------------------------------------------------

// Dialogs and reports ask for the same few fonts again and again; going through all installed ones takes long.
class LatestAnswers {
 public:
  struct Question {
    // The face as it was asked for, character set included, so "Arial,204" and "Arial,238" are
    // separate questions.
    HSAtom face = kNoAtom;
    int32_t style = 0;
    bool useTables = false;
    friend bool operator==(const Question&, const Question&) = default;
  };

  HSAtom find(const Question& question) {
    const auto found = std::ranges::find(answers_, question, &Answer::question);
    if (found == answers_.end()) return kNoAtom;
    // Moves the hit to the front and those before it back by one: a hit in slot 3 shifts slots 0
    // to 2 to 1 to 3. The last slot thus holds the answer unused for longest.
    std::rotate(answers_.begin(), found, found + 1);
    return answers_.front().font;
  }
  // Brings the last slot to the front and overwrites it. The question must not be in the list yet,
  // which holds because the caller adds after a failed find.
  void add(const Question& question, HSAtom font) {
    std::rotate(answers_.begin(), answers_.end() - 1, answers_.end());
    answers_.front() = {question, font};
  }

 private:
  struct Answer {
    Question question;
    HSAtom font = kNoAtom;
  };
  std::array<Answer, 16> answers_;  // the latest first
};

// Indexed by the style code, so the order has to follow the codes for bold, italic and bold
// italic, with the plain name at 0.
constexpr StrIDS kStyledNames[] = {IDS_FONTNAME_NORMAL, IDS_FONTNAME_BOLD, IDS_FONTNAME_ITALIC,
                                   IDS_FONTNAME_BOLDITALIC};

}  // namespace

HSAtom FontNameFromSysFontName(std::string_view faceName, int32_t style, bool useTables) {
  static LatestAnswers latest;
  const LatestAnswers::Question question{Core::atomFromText(std::string(faceName).c_str()), style, useTables};
  if (const HSAtom known = latest.find(question); known != kNoAtom) return known;
  const auto [face, charset] = DemungeFontNameAndCharset(faceName);
  const int32_t codePage = ConvertCodePageFromCharset(charset);
  HSAtom font = useTables ? builtInFont(codePage, face, style) : kNoAtom;
  if (font == kNoAtom) font = installedFont(codePage, face, style);
  // Failures are not kept: kNoAtom is how find says that it does not know, and a font that was
  // missing is searched for again next time.
  if (font != kNoAtom) latest.add(question, font);
  return font;
}

HSAtom FontNameFromSysFontNameSure(std::string_view faceName, int32_t style, bool useTables) {
  for (const int32_t tried : {style, int32_t(kRegularStyle)})
    if (const HSAtom font = FontNameFromSysFontName(faceName, tried, useTables); font != kNoAtom) return font;
  // Helvetica is in the table, so this always gives a name, and in the style first asked for, even
  // though the plain style was tried in between.
  return westernFont("Helvetica", style);
}

// Only what follows the last comma counts, and it has to be a number up to 255 with nothing behind
// it. "Arial,204" gives "Arial" and 204; "Arial,300" overflows and "Arial,x" is no number, so both
// stay whole with charset 1. The name is a view into the caller's text and must not outlive it.
SysFontFace DemungeFontNameAndCharset(std::string_view platformName) {
  const std::size_t comma = platformName.rfind(',');
  uint8_t charset = kDefaultCharset;
  if (comma == platformName.npos) return {platformName, charset};
  const char* const end = platformName.data() + platformName.size();
  const auto [rest, error] = std::from_chars(platformName.data() + comma + 1, end, charset);
  if (error != std::errc() || rest != end) return {platformName, kDefaultCharset};
  return {platformName.substr(0, comma), charset};
}

int32_t ConvertCodePageFromCharset(uint8_t charset) {
  const auto* const found = std::ranges::find(kCodePages, charset, &CodePage::charset);
  return found == std::end(kCodePages) ? 0 : found->number;
}

uint8_t ConvertCharsetFromCodePage(int32_t codePage) {
  const auto* const found = std::ranges::find(kCodePages, codePage, &CodePage::number);
  return found == std::end(kCodePages) ? 0 : found->charset;
}

HSAtom EnsurePSNameForFont(HSAtom fontName) {
  HSAtom psName = fontName;
  FontsForEach([&](PDSysFont font) {
    // Goes on past fonts of other names, and past one of this name whose attributes cannot be
    // read, since a later one may share the name. If none can be read, the given name stays.
    return PDSysFont::fontName(font) != fontName || !guarded([&] { psName = SysFontAttributes(font).psName; });
  });
  return psName;
}

HSAtom EnsurePDSysFontNameForFont(HSAtom psName) {
  const PDSysFont font = SysFontByName(psName, true);
  return font ? PDSysFont::fontName(font) : psName;
}

CHSText UINameCHSTextFromPDSysFont(PDSysFont font, bool familyOnly) {
  CHSText family;
  if (!PDSysFont::fontPlatformData(font)) return family;
  PDSysFont::fontFamilyText(font, family.get());
  if (familyOnly || family.isEmpty()) return family;
  const int8_t style = PDSysFont::fontStyleCode(font);
  CHSText name;
  // A style code outside the range from bold to bold italic takes the plain pattern, which also
  // keeps the index inside the array.
  name.set(kStyledNames[kBoldStyle <= style && style <= kBoldItalicStyle ? style : 0]);
  name.replace("%s", family);
  return name;
}

bool FontEnumSysFonts(const std::function<bool(HSAtom fontName, const CHSText& uiName)>& visit) {
  bool answer = true;
  FontsForEach([&](PDSysFont font) {
    const CHSText name = UINameCHSTextFromPDSysFont(font, false);
    // A font without a name for people counts as true, so it does not end the walk. Without any
    // fonts the answer is true as well.
    return answer = name.isEmpty() || visit(PDSysFont::fontName(font), name);
  });
  return answer;
}

bool CanAuthorWithFont(HSAtom name) {
  const HSAtom shortName = FontGetAbbrevName(name);
  // The visitor answers false at the font sought, and that false comes back through
  // FontEnumSysFonts, hence the negation. An installed font without a name for people is not
  // visited and so does not count.
  return isBase14(shortName) || isBaseCID(shortName) ||
         !FontEnumSysFonts([shortName](HSAtom fontName, const CHSText&) { return fontName != shortName; });
}

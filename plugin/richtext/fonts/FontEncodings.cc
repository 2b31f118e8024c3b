/*
 * Makes the encoding dictionaries and the Unicode maps of simple fonts and keeps them in the font
 * store, so that fonts can share them. kEncodings ties a name to its constant tables, and
 * encodingOf finds the entry. From it differencesOf builds the array for an encoding, and
 * characterMapOf writes the text of a map. The Get functions just look into the store, the New
 * functions make an object and put it there under its name, and the GetOrNew functions try the
 * first before the second.
 */
#include "plugin/richtext/fonts/FontEncodings.h"

#include <algorithm>
#include <cstdint>
#include <cstdio>
#include <cstdlib>
#include <span>
#include <string>
#include <string_view>

#include "host/api/Core.h"
#include "host/api/Mox.h"
#include "plugin/appearance/objects/MoxStream.h"
#include "plugin/appearance/objects/PIMox.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/core/HostExceptions.h"

namespace {

// These names serve as keys in the store and also appear in the text of the maps, as registry,
// ordering and map name.
constinit const CLazyAtom WinCP1250_K{"WinCP1250"};
constinit const CLazyAtom WinCP1251_K{"WinCP1251"};
constinit const CLazyAtom WinCP1252_K{"WinCP1252"};
constinit const CLazyAtom WinCP1253_K{"WinCP1253"};

// Both ends belong to the range. It becomes one line of the code space in a map.
struct CodeRange {
  uint8_t first, last;
};
// For example {0x86, 0x87, 0x2020} maps 0x86 to U+2020 and 0x87 to U+2021.
struct UnicodeRange {  // consecutive codes of consecutive characters
  uint8_t first, last;
  uint16_t character;
};

// Differences are a code and the glyphs from there on.
constexpr std::string_view kPDFDocDifferences =
    "24 breve caron circumflex dotaccent hungarumlaut ogonek ring tilde 39 quotesingle 96 grave 128 bullet dagger "
    "daggerdbl ellipsis emdash endash florin fraction guilsinglleft guilsinglright minus perthousand quotedblbase "
    "quotedblleft quotedblright quoteleft quoteright quotesinglbase trademark fi fl Lslash OE Scaron Ydieresis "
    "Zcaron dotlessi lslash oe scaron zcaron 160 Euro 164 currency 166 brokenbar 168 dieresis copyright "
    "ordfeminine 172 logicalnot .notdef registered macron degree plusminus twosuperior threesuperior acute mu 183 "
    "periodcentered cedilla onesuperior ordmasculine 188 onequarter onehalf threequarters 192 Agrave Aacute "
    "Acircumflex Atilde Adieresis Aring AE Ccedilla Egrave Eacute Ecircumflex Edieresis Igrave Iacute Icircumflex "
    "Idieresis Eth Ntilde Ograve Oacute Ocircumflex Otilde Odieresis multiply Oslash Ugrave Uacute Ucircumflex "
    "Udieresis Yacute Thorn germandbls agrave aacute acircumflex atilde adieresis aring ae ccedilla egrave eacute "
    "ecircumflex edieresis igrave iacute icircumflex idieresis eth ntilde ograve oacute ocircumflex otilde "
    "odieresis divide oslash ugrave uacute ucircumflex udieresis yacute thorn ydieresis";

// Lists just the codes that depart from WinAnsiEncoding. A number sets the code and the glyphs
// after it count up: "140 Sacute Tcaron 143 Zacute" puts Sacute at 140, Tcaron at 141 and Zacute
// at 143. Code 142 is left out and so keeps the Zcaron of WinAnsiEncoding.
constexpr std::string_view kWinCP1250Differences =
    "140 Sacute Tcaron 143 Zacute 156 sacute tcaron 159 zacute nbspace caron breve Lslash 165 Aogonek 170 "
    "Scedilla 173 sfthyphen 175 Zdot 178 ogonek lslash 181 mu1 183 middot 185 aogonek scedilla 188 Lcaron "
    "hungarumlaut lcaron zdot Racute 195 Abreve 197 Lacute Cacute 200 Ccaron 202 Eogonek 204 Ecaron 207 Dcaron "
    "Dslash Nacute Ncaron 213 Odblacute 216 Rcaron Uring 219 Udblacute 222 Tcedilla 224 racute 227 abreve 229 "
    "lacute cacute 232 ccaron 234 eogonek 236 ecaron 239 dcaron dmacron nacute ncaron 245 odblacute 248 rcaron "
    "uring 251 udblacute 254 tcedilla dotaccent";
// Must agree with the glyphs that the font shows, thus with WinAnsiEncoding plus the differences
// above, not with the Windows code page alone. The code page has nothing at 0x83, but the
// differences leave 131 as it is, so it shows the florin of WinAnsiEncoding and maps to U+0192.
// Whoever changes a difference has to change the range here too.
constexpr UnicodeRange kWinCP1250Unicode[] = {
    {0x20, 0x7E, 0x0020}, {0x7F, 0x7F, 0x2022}, {0x80, 0x80, 0x20AC}, {0x82, 0x82, 0x201A}, {0x83, 0x83, 0x0192},
    {0x84, 0x84, 0x201E}, {0x85, 0x85, 0x2026}, {0x86, 0x87, 0x2020}, {0x88, 0x88, 0x02C6}, {0x89, 0x89, 0x2030},
    {0x8A, 0x8A, 0x0160}, {0x8B, 0x8B, 0x2039}, {0x8C, 0x8C, 0x015A}, {0x8D, 0x8D, 0x0164}, {0x8E, 0x8E, 0x017D},
    {0x8F, 0x8F, 0x0179}, {0x91, 0x92, 0x2018}, {0x93, 0x94, 0x201C}, {0x96, 0x97, 0x2013}, {0x98, 0x98, 0x02DC},
    {0x99, 0x99, 0x2122}, {0x9A, 0x9A, 0x0161}, {0x9B, 0x9B, 0x203A}, {0x9C, 0x9C, 0x015B}, {0x9D, 0x9D, 0x0165},
    {0x9E, 0x9E, 0x017E}, {0x9F, 0x9F, 0x017A}, {0xA1, 0xA1, 0x02C7}, {0xA2, 0xA2, 0x02D8}, {0xA3, 0xA3, 0x0141},
    {0xA4, 0xA4, 0x00A4}, {0xA5, 0xA5, 0x0104}, {0xA6, 0xA9, 0x00A6}, {0xAA, 0xAA, 0x015E}, {0xAB, 0xAC, 0x00AB},
    {0xAE, 0xAE, 0x00AE}, {0xB0, 0xB1, 0x00B0}, {0xB2, 0xB2, 0x02DB}, {0xB3, 0xB3, 0x0142}, {0xB4, 0xB4, 0x00B4},
    {0xB6, 0xB6, 0x00B6}, {0xB8, 0xB8, 0x00B8}, {0xB9, 0xB9, 0x0105}, {0xBA, 0xBA, 0x015F}, {0xBB, 0xBB, 0x00BB},
    {0xBC, 0xBC, 0x013D}, {0xBD, 0xBD, 0x02DD}, {0xBE, 0xBE, 0x013E}, {0xC0, 0xC0, 0x0154}, {0xC1, 0xC2, 0x00C1},
    {0xC3, 0xC3, 0x0102}, {0xC4, 0xC4, 0x00C4}, {0xC5, 0xC5, 0x0139}, {0xC6, 0xC6, 0x0106}, {0xC7, 0xC7, 0x00C7},
    {0xC8, 0xC8, 0x010C}, {0xC9, 0xC9, 0x00C9}, {0xCA, 0xCA, 0x0118}, {0xCB, 0xCB, 0x00CB}, {0xCC, 0xCC, 0x011A},
    {0xCD, 0xCE, 0x00CD}, {0xCF, 0xCF, 0x010E}, {0xD1, 0xD1, 0x0143}, {0xD2, 0xD2, 0x0147}, {0xD3, 0xD4, 0x00D3},
    {0xD6, 0xD7, 0x00D6}, {0xD8, 0xD8, 0x0158}, {0xD9, 0xD9, 0x016E}, {0xDA, 0xDA, 0x00DA}, {0xDC, 0xDD, 0x00DC},
    {0xDF, 0xDF, 0x00DF}, {0xE0, 0xE0, 0x0155}, {0xE1, 0xE2, 0x00E1}, {0xE3, 0xE3, 0x0103}, {0xE4, 0xE4, 0x00E4},
    {0xE5, 0xE5, 0x013A}, {0xE6, 0xE6, 0x0107}, {0xE7, 0xE7, 0x00E7}, {0xE8, 0xE8, 0x010D}, {0xE9, 0xE9, 0x00E9},
    {0xEA, 0xEA, 0x0119}, {0xEB, 0xEB, 0x00EB}, {0xEC, 0xEC, 0x011B}, {0xED, 0xEE, 0x00ED}, {0xEF, 0xEF, 0x010F},
    {0xF1, 0xF1, 0x0144}, {0xF2, 0xF2, 0x0148}, {0xF3, 0xF4, 0x00F3}, {0xF6, 0xF7, 0x00F6}, {0xF8, 0xF8, 0x0159},
    {0xF9, 0xF9, 0x016F}, {0xFA, 0xFA, 0x00FA}, {0xFC, 0xFD, 0x00FC}, {0xFF, 0xFF, 0x02D9}};

// The afii names are the customary glyph names of Cyrillic letters. Counting from 188, afii10017
// falls on 192, or 0xC0, and the letters then run on to afii10097 at 255. The run leaves out
// afii10023 and afii10071, which stand at 168 and 184, outside the alphabet.
constexpr std::string_view kWinCP1251Differences =
    "128 afii10051 afii10052 131 afii10100 138 afii10058 140 afii10059 afii10061 afii10060 afii10145 afii10099 "
    "154 afii10106 156 afii10107 afii10109 afii10108 afii10193 nbspace afii10062 afii10110 afii10057 165 "
    "afii10050 168 afii10023 170 afii10053 173 sfthyphen 175 afii10056 178 afii10055 afii10103 afii10098 mu1 183 "
    "middot afii10071 afii61352 afii10101 188 afii10105 afii10054 afii10102 afii10104 afii10017 afii10018 "
    "afii10019 afii10020 afii10021 afii10022 afii10024 afii10025 afii10026 afii10027 afii10028 afii10029 "
    "afii10030 afii10031 afii10032 afii10033 afii10034 afii10035 afii10036 afii10037 afii10038 afii10039 "
    "afii10040 afii10041 afii10042 afii10043 afii10044 afii10045 afii10046 afii10047 afii10048 afii10049 "
    "afii10065 afii10066 afii10067 afii10068 afii10069 afii10070 afii10072 afii10073 afii10074 afii10075 "
    "afii10076 afii10077 afii10078 afii10079 afii10080 afii10081 afii10082 afii10083 afii10084 afii10085 "
    "afii10086 afii10087 afii10088 afii10089 afii10090 afii10091 afii10092 afii10093 afii10094 afii10095 "
    "afii10096 afii10097";
// The last range covers the whole basic alphabet, 64 letters: 0xC0 is U+0410 and 0xFF is U+044F.
// The two letters outside it, at 0xA8 and 0xB8, need ranges of their own.
constexpr UnicodeRange kWinCP1251Unicode[] = {
    {0x20, 0x7E, 0x0020}, {0x7F, 0x7F, 0x2022}, {0x80, 0x81, 0x0402}, {0x82, 0x82, 0x201A}, {0x83, 0x83, 0x0453},
    {0x84, 0x84, 0x201E}, {0x85, 0x85, 0x2026}, {0x86, 0x87, 0x2020}, {0x88, 0x88, 0x02C6}, {0x89, 0x89, 0x2030},
    {0x8A, 0x8A, 0x0409}, {0x8B, 0x8B, 0x2039}, {0x8C, 0x8C, 0x040A}, {0x8D, 0x8D, 0x040C}, {0x8E, 0x8E, 0x040B},
    {0x8F, 0x8F, 0x040F}, {0x90, 0x90, 0x0452}, {0x91, 0x92, 0x2018}, {0x93, 0x94, 0x201C}, {0x96, 0x97, 0x2013},
    {0x98, 0x98, 0x02DC}, {0x99, 0x99, 0x2122}, {0x9A, 0x9A, 0x0459}, {0x9B, 0x9B, 0x203A}, {0x9C, 0x9C, 0x045A},
    {0x9D, 0x9D, 0x045C}, {0x9E, 0x9E, 0x045B}, {0x9F, 0x9F, 0x045F}, {0xA1, 0xA1, 0x040E}, {0xA2, 0xA2, 0x045E},
    {0xA3, 0xA3, 0x0408}, {0xA4, 0xA4, 0x00A4}, {0xA5, 0xA5, 0x0490}, {0xA6, 0xA7, 0x00A6}, {0xA8, 0xA8, 0x0401},
    {0xA9, 0xA9, 0x00A9}, {0xAA, 0xAA, 0x0404}, {0xAB, 0xAC, 0x00AB}, {0xAE, 0xAE, 0x00AE}, {0xAF, 0xAF, 0x0407},
    {0xB0, 0xB1, 0x00B0}, {0xB2, 0xB2, 0x0406}, {0xB3, 0xB3, 0x0456}, {0xB4, 0xB4, 0x0491}, {0xB6, 0xB6, 0x00B6},
    {0xB8, 0xB8, 0x0451}, {0xB9, 0xB9, 0x2116}, {0xBA, 0xBA, 0x0454}, {0xBB, 0xBB, 0x00BB}, {0xBC, 0xBC, 0x0458},
    {0xBD, 0xBD, 0x0405}, {0xBE, 0xBE, 0x0455}, {0xBF, 0xBF, 0x0457}, {0xC0, 0xFF, 0x0410}};

// The code page hardly differs from WinAnsiEncoding. These five codes just get other glyph names
// than the space, hyphen, macron, mu and periodcentered that stand there.
constexpr std::string_view kWinCP1252Differences = "160 nbspace 173 sfthyphen 175 overscore 181 mu1 183 middot";
// From 0xA1 on a code equals its character. The gaps from 0xA0 on are the five codes with
// differences, 0xA0, 0xAD, 0xAF, 0xB5 and 0xB7, so the map has no line for them.
constexpr UnicodeRange kWinCP1252Unicode[] = {
    {0x20, 0x7E, 0x0020}, {0x7F, 0x7F, 0x2022}, {0x80, 0x80, 0x20AC}, {0x82, 0x82, 0x201A}, {0x83, 0x83, 0x0192},
    {0x84, 0x84, 0x201E}, {0x85, 0x85, 0x2026}, {0x86, 0x87, 0x2020}, {0x88, 0x88, 0x02C6}, {0x89, 0x89, 0x2030},
    {0x8A, 0x8A, 0x0160}, {0x8B, 0x8B, 0x2039}, {0x8C, 0x8C, 0x0152}, {0x8E, 0x8E, 0x017D}, {0x91, 0x92, 0x2018},
    {0x93, 0x94, 0x201C}, {0x96, 0x97, 0x2013}, {0x98, 0x98, 0x02DC}, {0x99, 0x99, 0x2122}, {0x9A, 0x9A, 0x0161},
    {0x9B, 0x9B, 0x203A}, {0x9C, 0x9C, 0x0153}, {0x9E, 0x9E, 0x017E}, {0x9F, 0x9F, 0x0178}, {0xA1, 0xAC, 0x00A1},
    {0xAE, 0xAE, 0x00AE}, {0xB0, 0xB4, 0x00B0}, {0xB6, 0xB6, 0x00B6}, {0xB8, 0xFF, 0x00B8}};

// The capitals run from Alpha at 193 to Rho at 209 and go on with Sigma at 211. Code 210 has to be
// skipped, or the letters after it would move down by one. The small letters have no such gap,
// since sigma1, the final sigma, fills 242.
constexpr std::string_view kWinCP1253Differences =
    "160 nbspace dieresistonos Alphatonos 173 sfthyphen 175 afii00208 180 tonos mu1 183 middot Epsilontonos "
    "Etatonos Iotatonos 188 Omicrontonos 190 Upsilontonos Omegatonos iotadieresistonos Alpha Beta Gamma Delta "
    "Epsilon Zeta Eta Theta Iota Kappa Lambda Mu Nu Xi Omicron Pi Rho 211 Sigma Tau Upsilon Phi Chi Psi Omega "
    "Iotadieresis Upsilondieresis alphatonos epsilontonos etatonos iotatonos upsilon-dieresistonos alpha beta "
    "gamma delta epsilon zeta eta theta iota kappa lambda mu nu xi omicron pi rho sigma1 sigma tau upsilon phi "
    "chi psi omega iotadieresis upsilondieresis omicrontonos upsilontonos omegatonos";
// 0xC4, 0xD9 and 0xEC map to the increment, ohm and micro signs instead of the Greek letters,
// which is why the alphabet breaks into several ranges there. 0xD2 and 0xFF have no difference, so
// they keep the characters of WinAnsiEncoding, U+00D2 and U+00FF.
constexpr UnicodeRange kWinCP1253Unicode[] = {
    {0x20, 0x7E, 0x0020}, {0x7F, 0x7F, 0x2022}, {0x80, 0x80, 0x20AC}, {0x82, 0x82, 0x201A}, {0x83, 0x83, 0x0192},
    {0x84, 0x84, 0x201E}, {0x85, 0x85, 0x2026}, {0x86, 0x87, 0x2020}, {0x88, 0x88, 0x02C6}, {0x89, 0x89, 0x2030},
    {0x8A, 0x8A, 0x0160}, {0x8B, 0x8B, 0x2039}, {0x8C, 0x8C, 0x0152}, {0x8E, 0x8E, 0x017D}, {0x91, 0x92, 0x2018},
    {0x93, 0x94, 0x201C}, {0x96, 0x97, 0x2013}, {0x98, 0x98, 0x02DC}, {0x99, 0x99, 0x2122}, {0x9A, 0x9A, 0x0161},
    {0x9B, 0x9B, 0x203A}, {0x9C, 0x9C, 0x0153}, {0x9E, 0x9E, 0x017E}, {0x9F, 0x9F, 0x0178}, {0xA1, 0xA2, 0x0385},
    {0xA3, 0xAC, 0x00A3}, {0xAE, 0xAE, 0x00AE}, {0xAF, 0xAF, 0x2015}, {0xB0, 0xB3, 0x00B0}, {0xB4, 0xB4, 0x0384},
    {0xB6, 0xB6, 0x00B6}, {0xB8, 0xBA, 0x0388}, {0xBB, 0xBB, 0x00BB}, {0xBC, 0xBC, 0x038C}, {0xBD, 0xBD, 0x00BD},
    {0xBE, 0xC3, 0x038E}, {0xC4, 0xC4, 0x2206}, {0xC5, 0xD1, 0x0395}, {0xD2, 0xD2, 0x00D2}, {0xD3, 0xD8, 0x03A3},
    {0xD9, 0xD9, 0x2126}, {0xDA, 0xDF, 0x03AA}, {0xE1, 0xEB, 0x03B1}, {0xEC, 0xEC, 0x00B5}, {0xED, 0xFE, 0x03BD},
    {0xFF, 0xFF, 0x00FF}};

// The codes that a map declares valid. The ranges in the matching Unicode table have to lie within
// them. Here 0x81, 0x90 and 0x95 are left out, and kWinCP1250Unicode has no range for them either.
constexpr CodeRange kWinCP1250Codes[] = {{0x20, 0x80}, {0x82, 0x8F}, {0x91, 0x94}, {0x96, 0xFF}};
// Just 0x95 is missing, because this code page also has letters at 0x81 and 0x90.
constexpr CodeRange kWinCP1251Codes[] = {{0x20, 0x94}, {0x96, 0xFF}};
// Leaves out 0x81, 0x8D, 0x8F, 0x90, 0x95 and 0x9D.
constexpr CodeRange kWinCP1252Codes[] = {{0x20, 0x80}, {0x82, 0x8C}, {0x8E, 0x8E},
                                         {0x91, 0x94}, {0x96, 0x9C}, {0x9E, 0xFF}};

// A row of constant data. The name is a reference to the lazy atom, not an atom, so the table can
// be initialised at compile time, and the views point into the constants above.
struct FontEncoding {
  const CLazyAtom& name;
  bool isWinAnsi;  // where it does not differ; else the font's own encoding
  std::string_view differences;
  // When these two are empty, ToUnicodeNew makes no map.
  std::span<const CodeRange> codes = {};
  std::span<const UnicodeRange> characters = {};
};
// WinCP1253 borrows the codes of WinCP1252, since their Unicode tables have the same ranges up to
// 0x9F and both use the codes above that. If one of them changes there, WinCP1253 needs codes of
// its own.
constinit const FontEncoding kEncodings[] = {
    {PDFDocEncoding_K, false, kPDFDocDifferences},
    {WinCP1250_K, true, kWinCP1250Differences, kWinCP1250Codes, kWinCP1250Unicode},
    {WinCP1251_K, true, kWinCP1251Differences, kWinCP1251Codes, kWinCP1251Unicode},
    {WinCP1252_K, true, kWinCP1252Differences, kWinCP1252Codes, kWinCP1252Unicode},
    {WinCP1253_K, true, kWinCP1253Differences, kWinCP1252Codes, kWinCP1253Unicode},
};

// Answers null for a name that is not in the table, so callers must test the result before they
// use it.
const FontEncoding* encodingOf(HSAtom name) {
  const auto* const found = std::ranges::find_if(kEncodings, [name](const auto& e) { return e.name == name; });
  return found == std::end(kEncodings) ? nullptr : found;
}

// Turns the words into the elements of a Differences array, in the same order: a word that begins
// with a digit becomes an integer, another a name. "181 mu1 183 middot" thus gives 181, mu1, 183,
// middot; the digit at the end of mu1 does no harm, and .notdef is a name as well.
MoxObj differencesOf(const FontEncoding& encoding, MoxDoc document) {
  const MoxObj array = Mox::newArray(document, false, 0);
  for (std::string_view rest = encoding.differences; !rest.empty();) {
    // At the last word find answers npos, and substr then takes all that is left. Words must be
    // parted by exactly one space: a second one would give an empty word, which has no front
    // character to look at.
    const std::string word(rest.substr(0, rest.find(' ')));
    // Takes the space away with the word. The last word has no space after it, and without the
    // minimum the prefix would be one longer than the view, which is undefined.
    rest.remove_prefix(std::min(word.size() + 1, rest.size()));
    const bool isCode = '0' <= word.front() && word.front() <= '9';
    Mox::putElement(array, kMoxArrayEnd,
                    isCode ? Mox::newInteger(document, false, std::atoi(word.c_str()))
                           : Mox::newName(document, false, Core::atomFromText(word.c_str())));
  }
  return array;
}

template <class... Values>
std::string line(const char* format, Values... values) {
  // The longest line made here, with two codes and a character, has 17 characters including its
  // line break. A longer format would be cut off at 63 without notice.
  char buffer[64];
  std::snprintf(buffer, sizeof buffer, format, values...);
  return buffer;
}

// Writes the map as a CMap program in PostScript. The numbers in front of the two sections come
// from the sizes of the tables and must equal the lines that follow, so a table can grow without a
// change here.
std::string characterMapOf(const FontEncoding& encoding) {
  const std::string name = encoding.name.word();
  std::string map = "/CIDInit /ProcSet findresource begin\n12 dict begin\nbegincmap\n/CIDSystemInfo\n<<\n/Registry (" +
                    name + ")\n/Ordering (" + name + ")\n/Supplement 0\n>> def\n/CMapName /" + name + " def\n" +
                    std::to_string(encoding.codes.size()) + " begincodespacerange\n";
  for (const auto [first, last] : encoding.codes) map += line("<%.2X> <%.2X>\n", first, last);
  // A CMap section may hold at most 100 ranges. The longest table, that of WinCP1250, has 94, so
  // one that grows beyond the limit would have to be split into several sections.
  map += "endcodespacerange\n\n" + std::to_string(encoding.characters.size()) + " beginbfrange\n";
  for (const auto [first, last, character] : encoding.characters)
    map += line("<%.2X> <%.2X> <%.4X>\n", first, last, character);
  return map + "endbfrange\nendcmap\nCMapName currentdict /CMap defineresource pop\nend\nend\n";
}

// --- Their places in the store ---------------------------------------------------------------------------

MoxObj get(MoxObj store, HSAtom kind, HSAtom name) {
  const MoxObj all = Mox::entryValue(store, kind);
  // When the store has no dictionary of this kind, the answer is the null object. Nothing is
  // created, so looking leaves the store as it was.
  return Mox::objectType(all) == kMoxDictionary ? Mox::entryValue(all, name) : MoxObj();
}

}  // namespace

MoxObj EncodingGet(MoxObj store, HSAtom name) { return get(store, Encoding_K, name); }

// Answers the null object for an unknown name and also when the host raises an error, which
// guarded catches.
MoxObj EncodingNew(MoxObj store, HSAtom name) {
  const FontEncoding* const encoding = encodingOf(name);
  MoxObj result;
  // The table entry is tested first, so the lambda can rely on it.
  const bool isMade = encoding && guarded([&] {
                        const MoxObj encodings = PIMoxDictEnsure(store, Encoding_K);
                        const MoxDoc document = Mox::documentOfObject(store);
                        result = Mox::newDictionary(document, true, 3);
                        PIMoxPutName(result, Type_K, Encoding_K);
                        Mox::putEntry(result, Differences_K, differencesOf(*encoding, document));
                        if (encoding->isWinAnsi) PIMoxPutName(result, BaseEncoding_K, WinAnsiEncoding_K);
                        // Comes last, so that a failure before it leaves no unfinished encoding in
                        // the store for EncodingGet to find.
                        Mox::putEntry(encodings, name, result);
                      });
  // After a failure, result may already hold an incomplete dictionary, so it must not be handed
  // out.
  return isMade ? result : MoxObj();
}

// An encoding found in the store is taken as it is, without comparing it with the tables.
MoxObj EncodingGetOrNew(MoxObj store, HSAtom name) {
  const MoxObj encoding = EncodingGet(store, name);
  return encoding ? encoding : EncodingNew(store, name);
}

MoxObj ToUnicodeGet(MoxObj store, HSAtom name) { return get(store, ToUnicode_K, name); }

// Unlike EncodingNew this catches nothing, so an error of the host reaches the caller.
// PDFDocEncoding is known but has no characters, and so ends at the first test like an unknown
// name.
MoxObj ToUnicodeNew(MoxObj store, HSAtom name) {
  const FontEncoding* const encoding = encodingOf(name);
  if (!encoding || encoding->characters.empty()) return MoxObj();
  const MoxObj maps = PIMoxDictEnsure(store, ToUnicode_K);
  const MoxObj map = MoxStreamNew(Mox::documentOfObject(store), characterMapOf(*encoding));
  Mox::putEntry(maps, name, map);
  return map;
}

// For PDFDocEncoding this answers the null object at every call unless the store already has a map
// of that name.
MoxObj ToUnicodeGetOrNew(MoxObj store, HSAtom name) {
  const MoxObj map = ToUnicodeGet(store, name);
  return map ? map : ToUnicodeNew(store, name);
}

/*
 * Sorts UTF-16 units into classes and answers from two neighbouring classes whether a line may end
 * between them. The lists of hexadecimal units are spread at compile time into one array with an
 * entry for each of the 65536 units, so a lookup is a single index. Codes of PDFDocEncoding and of
 * fonts become a unit first and then go the same way, apart from a few codes that are answered
 * directly. IsBreakOpportunity settles spaces, surrogate pairs and line ends itself and leaves the
 * rest to the table of pairs.
 */
#include "plugin/richtext/wrap/CClass.h"

#include <array>
#include <string_view>

#include "host/api/PDModel.h"
#include "plugin/core/text/TextEncoding.h"

namespace {

// Each unit in a list takes five characters: four digits and a separator, which is a space, or a
// hyphen when the next unit is the last of a range. The filling of kClasses steps by five, so a
// missing digit or a second space would shift all that follows in that list.
struct ClassUnits {
  CClass unitClass;
  std::string_view list;  // hexadecimal units and ranges
};
// The order matters only if a unit stands in two lists: the later one would win.
constexpr ClassUnits kUnitsOfClasses[] = {
    {CClass::kOP,
     "0028 005B 007B 201A 201E 2045 207D 208D 2329 23B4 2768 276A 276C 276E 2770 2772 2774 27E6 "
     "27E8 27EA 2983 2985 2987 2989 298B 298D 298F 2991 2993 2995 2997 29D8 29DA 29FC 3008 300A "
     "300C 300E 3010 3014 3016 3018 301A 301D FE35 FE37 FE39 FE3B FE3D FE3F FE41 FE43 FE59 FE5B "
     "FE5D FF08 FF3B FF5B FF5F FF62"},
    {CClass::kCL,
     "0029 005D 007D 2046 207E 208E 232A 23B5 2769 276B 276D 276F 2771 2773 2775 27E7 27E9 27EB "
     "2984 2986 2988 298A 298C 298E 2990 2992 2994 2996 2998 29D9 29DB 29FD 3001-3002 3009 300B "
     "300D 300F 3011 3015 3017 3019 301B 301E-301F FE36 FE38 FE3A FE3C FE3E FE40 FE42 FE44 FE50 "
     "FE52 FE5A FE5C FE5E FF09 FF0C FF0E FF3D FF5D FF60-FF61 FF63-FF64"},
    {CClass::kQU, "0022 0027 00AB 00BB 2018-2019 201B-201D 201F 2039-203A 23B6 275B-275E"},
    {CClass::kGL, "00A0 2007 2011 202F 2060 FEFF"},
    {CClass::kNS,
     "203C 2044 3005 301C 303B-303C 3041 3043 3045 3047 3049 3063 3083 3085 3087 308E 3095-3096 "
     "309B-309E 30A0-30A1 30A3 30A5 30A7 30A9 30C3 30E3 30E5 30E7 30EE 30F5-30F6 30FB-30FE "
     "31F0-31FF FE54-FE55 FF1A-FF1B FF65 FF67-FF70 FF9E-FF9F"},
    {CClass::kEX, "0021 003F 2762-2763 FE56-FE57 FF01 FF1F"},
    {CClass::kSY, "002F"},
    {CClass::kIS, "002C 002E 003A-003B"},
    {CClass::kPR, "0024 002B 005C 00A3-00A5 00B1 20A0-20A6 20A8-20B1 2116 2212-2213 FE69 FF04 FFE1 FFE5-FFE6"},
    {CClass::kPO, "0025 00A2 00B0 2030-2037 20A7 2103 2109 2126 FE6A FF05 FFE0"},
    {CClass::kNU, "0030-0039"},
    {CClass::kID,
     "1100-1159 115F 2E80-2E99 2E9B-2EF3 2F00-2FD5 2FF0-2FFB 3000 3003-3004 3006-3007 3012-3013 "
     "3020-3029 3030-303A 303D-303F 3042 3044 3046 3048 304A-3062 3064-3082 3084 3086 3088-308D "
     "308F-3094 309F 30A2 30A4 30A6 30A8 30AA-30C2 30C4-30E2 30E4 30E6 30E8-30ED 30EF-30F4 "
     "30F7-30FA 30FF 3105-312C 3131-318E 3190-31B7 3200-321C 3220-3243 3251-327B 327F-32CB "
     "32D0-32FE 3300-3376 337B-33DD 33E0-33FE 3400-4DB5 4E00-9FA5 A000-A48C A490-A4C6 AC00-D7A3 "
     "F900-FA2D FA30-FA6A FE30-FE34 FE45-FE46 FE49-FE4F FE51 FE58 FE5F-FE66 FE68 FE6B FF02-FF03 "
     "FF06-FF07 FF0A-FF0B FF0D FF0F-FF19 FF1C-FF1E FF20-FF3A FF3C FF3E-FF5A FF5C FF5E FFE2-FFE4"},
    {CClass::kIN, "2024-2026"},
    {CClass::kHY, "002D"},
    {CClass::kBA, "0009 007C 00AD 2000-2006 2008-200A 2010 2012-2013 2027 205F"},
    {CClass::kBB, "00B4 02C8 02CC"},
    {CClass::kB2, "2014 FFFC"},
    {CClass::kZW, "200B"},
    {CClass::kCM,
     "0000-0008 000B 000E-001F 007F-009F 0300-034F 0360-036F 0483-0486 0488-0489 1160-11A2 "
     "11A8-11F9 200C-200F 202A-202E 206A-206F 20D0-20EA 302A-302F 3099-309A FE20-FE23 FFF9-FFFB"},
    {CClass::kSpace, "0020"},
    {CClass::kCR, "000D"},
    {CClass::kLF, "000A"},
    {CClass::kBK, "000C 2028-2029"},
    {CClass::kHighSurrogate, "D800-DBFF"},
    {CClass::kLowSurrogate, "DC00-DFFF"},
};

constexpr unsigned readUnit(std::string_view list, std::size_t at) {
  unsigned unit = 0;
  // Letters count from 'A', so the lists must use upper case. "201A" grows as 2, 32, 513, 8218.
  for (const char digit : list.substr(at, 4))
    unit = unit * 16 + unsigned(digit <= '9' ? digit - '0' : digit - 'A' + 10);
  return unit;
}

constexpr auto kClasses = [] {
  std::array<CClass, 0x10000> classes{};
  classes.fill(CClass::kAL);
  for (const auto& [unitClass, list] : kUnitsOfClasses) {
    for (std::size_t at = 0; at < list.size(); at += 5) {
      const unsigned first = readUnit(list, at);
      // The size is tested first because the final unit has no separator. In "3001-3002 3009" the
      // hyphen at 4 moves at to 5, where the last unit of the range is read; the step of five then
      // leads to 10, and 3009 is a range of one.
      const bool isRange = at + 4 < list.size() && list[at + 4] == '-';
      if (isRange) at += 5;
      for (unsigned unit = first, last = readUnit(list, at); unit <= last; ++unit) classes[unit] = unitClass;
    }
  }
  return classes;
}();

// What Japanese text sees in another way.
constexpr std::u16string_view kJapaneseOP = u"\u00A7\u2018\u201C\u266F\u3012\uFF04\uFF20\uFFE0\uFFE1\uFFE5";
constexpr std::u16string_view kJapaneseCL =
    u"\u2019\u201D\u3005\u3041\u3043\u3045\u3047\u3049\u3063\u3083\u3085\u3087\u308E\u30A1\u30A3\u30A5\u30A7\u30A9"
    u"\u30C3\u30E3\u30E5\u30E7\u30EE\u30F5\u30F6\u30FC\uFF01\uFF1A\uFF1B\uFF1F";

// 0: a line may end between the two; 2: only where spaces stand between them; 1: never.
constexpr std::string_view kPairs[kPairedClasses] = {
    // OP CL QU GL NS EX SY IS PR PO NU AL ID IN HY BA BB B2 ZW CM follows
    "11111111111111111112",  // OP
    "01221111020000220012",  // CL
    "11222111222222222212",  // QU
    "21222111222222222212",  // GL
    "01222111000000220012",  // NS
    "01222111000000220012",  // EX
    "01222111002000220012",  // SY
    "01222111002000220012",  // IS
    "21222111002220220012",  // PR
    "01222111000000220012",  // PO
    "01222111022202220012",  // NU
    "01222111002202220012",  // AL
    "01222111020002220012",  // ID
    "01222111000002220012",  // IN
    "01222111000000220012",  // HY
    "01222111000000220012",  // BA
    "21222111222222222212",  // BB
    "01222111000000220112",  // B2
    "00000000000000000012",  // ZW
    "01222111002202220012",  // CM
};

}  // namespace

// The Japanese lists are asked first and override the table: U+3041 is kNS there but kCL here, so
// that it stays with an ideograph before it even across spaces. They hold no ASCII, so those units
// skip the search.
CClass CharClassFromUCS(char16_t unit, bool japanese) {
  if (japanese && unit > 0x7F) {
    if (kJapaneseOP.find(unit) != kJapaneseOP.npos) return CClass::kOP;
    if (kJapaneseCL.find(unit) != kJapaneseCL.npos) return CClass::kCL;
  }
  return kClasses[unit];
}

CClass CharClassFromPDFDoc(uint8_t code) {
  constexpr uint8_t kRing = 0x1E;  // as a degree sign
  if (code == kRing) return CClass::kPO;
  // Taken as units, the first two would be kCM, which has no width, and the third kBA, which
  // allows a break behind it.
  if (code == 0x7F || code == 0x9F || code == 0xAD) return CClass::kAL;  // no characters
  return CharClassFromUCS(UnitOfPDFDocByte(char(code)), false);
}

CClass CharClassFromPDFont(const uint8_t* bytes, int32_t length, PDFont font) {
  // Room for one UTF-16 unit, high byte first. If nothing is written, the unit is 0, which the
  // table counts as kCM.
  uint8_t unit[2] = {};
  PDModel::fontTextToUnicode(font, reinterpret_cast<const char*>(bytes), length, unit, sizeof unit);
  return CharClassFromUCS(char16_t(unit[0] << 8 | unit[1]), PDModel::fontScript(font) == 1);
}

// The order of the tests is part of the rule, since the first that applies decides. Spaces come
// first: no line ends in front of a space, not even behind a line end.
bool IsBreakOpportunity(CClass before, CClass after, bool spaces) {
  if (after == CClass::kSpace) return false;
  if (before == CClass::kSpace) return true;
  if (before == CClass::kHighSurrogate && after == CClass::kLowSurrogate) return false;
  // Must precede the next test, which would split the two and make an extra line.
  if (before == CClass::kCR && after == CClass::kLF) return false;
  if (IsHardBreak(before)) return true;
  // A line end stays on the line that it closes.
  if (IsHardBreak(after)) return false;
  // Classes without a row, such as half of a surrogate pair on its own, count as letters; this
  // also keeps the index within the table.
  const auto paired = [](CClass c) { return std::size_t(c < CClass::kUnassigned ? c : CClass::kAL); };
  const char action = kPairs[paired(before)][paired(after)];
  // Two letters give '2', so they part only at spaces; two ideographs give '0' and part anywhere;
  // a letter and a closing bracket give '1' and stay together even with spaces between them.
  return action == '0' || (action == '2' && spaces);
}

/*
 * Converts text between bytes and UTF-16 by three ways: a table for PDFDocEncoding, code of its
 * own for UTF-8, and iconv for the other names. decoded and encoded choose the way by name, and
 * raise when iconv does not know it. The script functions count characters by range to find an
 * encoding that suits a text. The converters for the table CoreTool wrap all this for callers that
 * hand over big-endian bytes and buffers of limited size; they look the name up first and report
 * an unknown one through an error code.
 */
#include "host/core/Encodings.h"

#include <iconv.h>
#include <strings.h>

#include <algorithm>
#include <array>
#include <bit>
#include <cerrno>
#include <cstring>
#include <deque>
#include <optional>
#include <utility>

#include "host/api/CoreTool.h"
#include "host/api/HSExtra.h"
#include "host/api/HavrSupport.h"
#include "host/core/Errors.h"
#include "host/core/HostStart.h"

namespace viewer {
namespace {

constexpr char16_t kReplacement = 0xFFFD;
// The upper six bits tell the halves of a pair apart: 0xD83D & 0xFC00 is 0xD800, 0xDE00 & 0xFC00
// is 0xDC00.
constexpr bool isHighSurrogate(char16_t unit) { return (unit & 0xFC00) == 0xD800; }
constexpr bool isLowSurrogate(char16_t unit) { return (unit & 0xFC00) == 0xDC00; }

// Answers the units up to the first character that is not the same in ASCII: mostly these are all.
std::string plainBeginning(std::u16string_view units) {
  // Tabs and line breaks end the run as well. One byte stands for one unit here, so callers go on
  // at the index that equals the length of the result.
  const auto end = std::find_if(units.begin(), units.end(), [](char16_t unit) { return unit < 0x20 || unit > 0x7E; });
  return std::string(units.begin(), end);
}

// --- PDFDocEncoding ---

struct Special {
  uint8_t byte;
  char16_t unit;
};
constexpr Special kPDFDocSpecials[] = {
    {0x18, 0x02D8}, {0x19, 0x02C7}, {0x1A, 0x02C6}, {0x1B, 0x02D9},       {0x1C, 0x02DD}, {0x1D, 0x02DB},
    {0x1E, 0x02DA}, {0x1F, 0x02DC}, {0x80, 0x2022}, {0x81, 0x2020},       {0x82, 0x2021}, {0x83, 0x2026},
    {0x84, 0x2014}, {0x85, 0x2013}, {0x86, 0x0192}, {0x87, 0x2044},       {0x88, 0x2039}, {0x89, 0x203A},
    {0x8A, 0x2212}, {0x8B, 0x2030}, {0x8C, 0x201E}, {0x8D, 0x201C},       {0x8E, 0x201D}, {0x8F, 0x2018},
    {0x90, 0x2019}, {0x91, 0x201A}, {0x92, 0x2122}, {0x93, 0xFB01},       {0x94, 0xFB02}, {0x95, 0x0141},
    {0x96, 0x0152}, {0x97, 0x0160}, {0x98, 0x0178}, {0x99, 0x017D},       {0x9A, 0x0131}, {0x9B, 0x0142},
    {0x9C, 0x0153}, {0x9D, 0x0161}, {0x9E, 0x017E}, {0x9F, kReplacement}, {0xA0, 0x20AC}};

// Each byte first stands for the character of the same number, then the specials overwrite theirs:
// 0x41 stays U+0041, while 0xA0 becomes U+20AC.
constexpr auto kPDFDocUnits = [] {
  std::array<char16_t, 256> units{};
  for (size_t byte = 0; byte < units.size(); ++byte) units[byte] = char16_t(byte);
  for (const Special& special : kPDFDocSpecials) units[special.byte] = special.unit;
  return units;
}();

// The same pairs in the order of their units, sorted while compiling, because the binary search in
// pdfDocByte depends on that order.
constexpr auto kPDFDocByUnit = [] {
  auto sorted = std::to_array(kPDFDocSpecials);
  std::sort(sorted.begin(), sorted.end(), [](const Special& a, const Special& b) { return a.unit < b.unit; });
  return sorted;
}();

// 0x7F, 0x9F and 0xAD stand for nothing, so nothing is written with them.
std::optional<char> pdfDocByte(char16_t unit) {
  // These units are their own bytes. U+00A0 is left out, since byte 0xA0 means U+20AC; it is not
  // among the specials either, so it ends as not writable.
  if (unit < 0x18 || (unit >= 0x20 && unit < 0x7F) || (unit > 0xA0 && unit <= 0xFF && unit != 0xAD)) return char(unit);
  const auto found = std::lower_bound(kPDFDocByUnit.begin(), kPDFDocByUnit.end(), unit,
                                      [](const Special& special, char16_t wanted) { return special.unit < wanted; });
  // The table holds U+FFFD for reading byte 0x9F only; without the last test a replacement
  // character would be written as that byte.
  if (found == kPDFDocByUnit.end() || found->unit != unit || unit == kReplacement) return std::nullopt;
  return char(found->byte);
}

std::u16string fromPDFDoc(std::string_view bytes) {
  std::u16string units(bytes.size(), 0);
  std::transform(bytes.begin(), bytes.end(), units.begin(), [](char byte) { return kPDFDocUnits[uint8_t(byte)]; });
  return units;
}

Encoded toPDFDoc(std::u16string_view units) {
  Encoded result{plainBeginning(units), true};
  result.bytes.reserve(units.size());
  char16_t last = 0;
  for (char16_t unit : units.substr(result.bytes.size())) {
    // For D83D DE00 the first half writes "?" and is kept in "last", so the second is passed over.
    // The exchange also stores the low half, so another low half after it gets a "?" of its own.
    if (isLowSurrogate(unit) && isHighSurrogate(std::exchange(last, unit))) continue;  // one "?" for the pair
    last = unit;
    const std::optional<char> byte = pdfDocByte(unit);
    result.bytes += byte.value_or('?');
    result.complete &= byte.has_value();
  }
  return result;
}

// --- Everything else, through the C library ---

class Coding {
 public:
  // The byte order is part of the name because plain "UTF-16" may make iconv write or expect a
  // byte order mark, which would end up among the units.
  static constexpr const char* kUnits = std::endian::native == std::endian::little ? "UTF-16LE" : "UTF-16BE";

  // iconv_open takes the target first and the source second, so the decoder leads to UTF-16 and
  // the encoder away from it.
  Coding(const char* name, const char* libraryName)
      : name_(name), decoder_(iconv_open(kUnits, libraryName)), encoder_(iconv_open(libraryName, kUnits)) {}

  const char* name() const { return name_.c_str(); }
  // iconv_open answers -1 on failure. A name counts as known only when both directions could be
  // opened.
  bool isKnown() const { return decoder_ != iconv_t(-1) && encoder_ != iconv_t(-1); }

  // Each byte that iconv rejects becomes one U+FFFD, and reading resumes at the very next byte.
  std::u16string decode(std::string_view bytes) const {
    std::u16string units;
    convert(
        decoder_, bytes, 1, [&](std::string_view converted) { appendUnits(units, converted); },
        [&](std::string_view) {
          units += kReplacement;
          return size_t(1);
        });
    return units;
  }

  Encoded encode(std::u16string_view units) const {
    Encoded result;
    const std::string_view bytes(reinterpret_cast<const char*>(units.data()), units.size() * 2);
    convert(
        encoder_, bytes, 2, [&](std::string_view converted) { result.bytes += converted; },
        [&](std::string_view rest) {
          result.complete = false;
          result.bytes += '?';
          // Stays zero where the text has ended, so a high half in last place is not taken for a
          // pair.
          char16_t next[2] = {};
          std::memcpy(next, rest.data(), std::min(rest.size(), sizeof next));
          // A whole pair is left out at once, 4 bytes for one "?". Leaving out only 2 would let
          // its low half fail again and add a second "?".
          return size_t(isHighSurrogate(next[0]) && isLowSurrogate(next[1]) ? 4 : 2);
        });
    return result;
  }

 private:
  static void appendUnits(std::u16string& units, std::string_view bytes) {
    const size_t old = units.size();
    units.resize(old + bytes.size() / 2);
    // Copied as bytes, since the char buffer it comes from need not be aligned for char16_t.
    std::memcpy(units.data() + old, bytes.data(), bytes.size());
  }

  // What cannot be converted goes to "skip", which answers how many bytes to leave out.
  template <class Take, class Skip>
  static void convert(iconv_t converter, std::string_view bytes, size_t unitSize, Take take, Skip skip) {
    // Only a portion: when it is full, iconv fails with E2BIG, and the next round continues with
    // an empty buffer where the input stopped.
    char buffer[4096];
    char* in = const_cast<char*>(bytes.data());  // iconv's type; it does not write there
    size_t inLeft = bytes.size();
    // Puts the converter back into its initial state. One Coding serves many texts, and the one
    // before may have left a shift state behind.
    iconv(converter, nullptr, nullptr, nullptr, nullptr);
    while (true) {
      char* out = buffer;
      size_t outLeft = sizeof buffer;
      const bool ending = inLeft < unitSize;  // then what closes a shift state is still to come
      // Null input makes iconv write the closing sequence, if the encoding has one. An empty text
      // goes through this round alone.
      const size_t result = iconv(converter, ending ? nullptr : &in, ending ? nullptr : &inLeft, &out, &outLeft);
      // Saved before "take" runs, as appending may allocate and change errno.
      const int error = errno;
      take(std::string_view(buffer, size_t(out - buffer)));
      if (ending) return;
      // A full buffer is no failure of the text. An invalid sequence and one cut off at the end
      // both land here.
      if (result == size_t(-1) && error != E2BIG) {
        // The limit keeps inLeft from wrapping below zero when "skip" asks for more than there is.
        const size_t skipped = std::min(inLeft, skip(std::string_view(in, inLeft)));
        in += skipped;
        inLeft -= skipped;
      }
    }
  }

  // A copy, because encodingOfName hands out this pointer as the lasting name and the caller's
  // string may vanish.
  std::string name_;
  iconv_t decoder_, encoder_;  // open as long as the process lives
};

// Common names of encodings, with the C library's names for what they mean.
constexpr struct {
  const char* name;
  const char* libraryName;
} kNames[] = {{"Shift-JIS", "CP932"},    {"GBK", "CP936"},
              {"Big5", "CP950"},         {"EUC-KR", "CP949"},
              {"WinAnsi", "CP1252"},     {"WinAnsiEncoding", "CP1252"},
              {"MacRoman", "MACINTOSH"}, {"MacRomanEncoding", "MACINTOSH"}};

const Coding* codingOfName(const char* name) {
  // A deque leaves its elements in place when one is added at the end, so pointers to a Coding and
  // to its name stay good. It is never destroyed, so they hold until the process ends.
  static auto& codings = *new std::deque<Coding>;  // the few that were asked for
  for (const Coding& coding : codings)
    if (strcasecmp(coding.name(), name) == 0) return coding.isKnown() ? &coding : nullptr;
  const char* libraryName = name;
  // Names that are not in kNames go to iconv_open as they stand.
  for (const auto& known : kNames)
    if (strcasecmp(known.name, name) == 0) libraryName = known.libraryName;
  // Names that iconv rejects are kept as well, so they are not tried again.
  const Coding& coding = codings.emplace_back(name, libraryName);
  return coding.isKnown() ? &coding : nullptr;
}

const Coding& requiredCoding(const char* name) {
  const Coding* coding = codingOfName(name);
  if (!coding) raise(kErrorBadParameter, (std::string("unknown encoding ") + name).c_str());
  return *coding;
}

bool isPDFDoc(HSEncoding encoding) {
  return encoding == kPDFDocEncoding || (encoding && strcasecmp(encoding, kPDFDocEncoding) == 0);
}
bool isUTF8(HSEncoding encoding) {
  // Null has to be tested first, since strcasecmp may not be given it.
  return !encoding || encoding == kPlatformEncoding || strcasecmp(encoding, "UTF-8") == 0 ||
         strcasecmp(encoding, "UTF8") == 0;
}

// --- Scripts ---

constexpr struct {
  // A script that is absent here gets UTF-8 from encodingOfScript.
  HSScript script;
  HSEncoding encoding;
} kScriptEncodings[] = {{kScriptRoman, "WinAnsi"},           {kScriptJapanese, "Shift-JIS"},
                        {kScriptKorean, "EUC-KR"},           {kScriptSimplifiedChinese, "GBK"},
                        {kScriptTraditionalChinese, "Big5"}, {kScriptArabic, "CP1256"},
                        {kScriptHebrew, "CP1255"},           {kScriptThai, "CP874"}};

constexpr struct {
  // Both ends belong to the range. The ranges do not overlap, so a unit matches at most one of
  // them.
  char16_t first, last;
  HSScript script;  // unknown: a Chinese character, which four scripts share
} kScriptRanges[] = {
    {0x0041, 0x024F, kScriptRoman},    {0x0590, 0x05FF, kScriptHebrew},  {0x0600, 0x077F, kScriptArabic},
    {0x0E00, 0x0E7F, kScriptThai},     {0x1100, 0x11FF, kScriptKorean},  {0x1E00, 0x1EFF, kScriptRoman},
    {0x3040, 0x30FF, kScriptJapanese}, {0x3130, 0x318F, kScriptKorean},  {0x3400, 0x9FFF, kScriptUnknown},
    {0xAC00, 0xD7AF, kScriptKorean},   {0xF900, 0xFAFF, kScriptUnknown}, {0xFB1D, 0xFB4F, kScriptHebrew},
    {0xFB50, 0xFDFF, kScriptArabic},   {0xFE70, 0xFEFE, kScriptArabic},  {0xFF66, 0xFF9F, kScriptJapanese}};

// True for every script that uses Chinese characters, Japanese and Korean among them, and not only
// for the two Chinese ones.
bool isChinese(int32_t script) {
  return script == kScriptJapanese || script == kScriptKorean || script == kScriptSimplifiedChinese ||
         script == kScriptTraditionalChinese;
}

// A hint that names one of the four scripts decides at once. Otherwise the first encoding that can
// write the whole text wins: U+56FD is in GB2312 and gives simplified, U+570B is not but is in
// Big5 and gives traditional. A text that none can write counts as simplified.
int32_t scriptOfChineseCharacters(std::u16string_view units, int32_t hint) {
  if (isChinese(hint)) return hint;
  for (HSScript script : {kScriptSimplifiedChinese, kScriptTraditionalChinese, kScriptJapanese}) {
    // GB2312 has the simplified characters alone, where GBK has them all.
    const char* encoding = script == kScriptSimplifiedChinese ? "GB2312" : encodingOfScript(script);
    if (encoded(units, encoding).complete) return script;
  }
  return kScriptSimplifiedChinese;
}

// --- The converters of the table CoreTool ---

std::u16string fromBigEndian(const uint8_t* bytes, int32_t length) {
  // An odd last byte is ignored, and a length below 2, negative ones included, gives an empty text
  // without touching the pointer.
  std::u16string units(length < 2 ? 0 : size_t(length) / 2, 0);
  for (char16_t& unit : units) {
    unit = char16_t(bytes[0] << 8 | bytes[1]);
    bytes += 2;
  }
  return units;
}

void report(int32_t* error, int32_t value) {
  if (error) *error = value;
}

// Writes big-endian bytes whatever the machine's order is. With a null destination it only answers
// how many bytes the whole text needs.
int32_t convertToUTF16(HSEncoding encoding, const char* source, int32_t sourceLength, uint8_t* destination,
                       int32_t destinationSize, int32_t* error) {
  // Asked first because decoded would raise for an unknown name, while this caller expects an
  // error code and 0.
  if (!encodingOfName(encoding)) return report(error, CoreTool::kNotConvertible), 0;
  const std::u16string units = decoded({source, source ? size_t(std::max(sourceLength, 0)) : 0}, encoding);
  report(error, CoreTool::kConverted);
  if (!destination) return int32_t(units.size() * 2);
  size_t count = std::min(units.size(), size_t(std::max(destinationSize, 0)) / 2);
  if (count < units.size()) {
    report(error, CoreTool::kDestinationTooSmall);
    // A pair is not torn apart. With room for 5 bytes, 0041 D83D DE00 gives a count of 2, which
    // would end on D83D; so only 0041 is written and 2 is returned.
    if (count > 0 && isHighSurrogate(units[count - 1])) --count;
  }
  for (size_t index = 0; index < count; ++index) {
    *destination++ = uint8_t(units[index] >> 8);
    *destination++ = uint8_t(units[index]);
  }
  return int32_t(count * 2);
}

// The longest beginning of whole characters that fits.
std::string whatFits(std::u16string_view units, HSEncoding encoding, size_t size) {
  // Searches by halves: "fits" is a length known to fit, "tooMany" one taken not to. This relies
  // on longer beginnings never taking fewer bytes. For U+0061 U+00E9 in UTF-8 and size 2, length 1
  // takes 1 byte and fits, length 2 takes 3 and does not, so the first character remains.
  size_t fits = 0, tooMany = units.size() + 1;
  while (fits + 1 < tooMany) {
    const size_t middle = (fits + tooMany) / 2;
    (encoded(units.substr(0, middle), encoding).bytes.size() <= size ? fits : tooMany) = middle;
  }
  // The search may stop inside a pair, whose first half would be written as a replacement.
  if (fits > 0 && fits < units.size() && isHighSurrogate(units[fits - 1])) --fits;
  return encoded(units.substr(0, fits), encoding).bytes;
}

// With a null destination this answers the size needed. Characters that the encoding lacks are
// reported ahead of a buffer that is too small, though the text is shortened to fit all the same.
int32_t convertFromUTF16(HSEncoding encoding, const uint8_t* source, int32_t sourceLength, char* destination,
                         int32_t destinationSize, int32_t* error) {
  if (!encodingOfName(encoding)) return report(error, CoreTool::kNotConvertible), 0;
  const std::u16string units = fromBigEndian(source, source ? sourceLength : 0);
  Encoded result = encoded(units, encoding);
  const size_t size = size_t(std::max(destinationSize, 0));
  const bool fits = !destination || result.bytes.size() <= size;
  report(error, !result.complete ? CoreTool::kNotRepresentable
                : !fits          ? CoreTool::kDestinationTooSmall
                                 : CoreTool::kConverted);
  if (!destination) return int32_t(result.bytes.size());
  if (!fits) result.bytes = whatFits(units, encoding, size);
  std::copy(result.bytes.begin(), result.bytes.end(), destination);
  return int32_t(result.bytes.size());
}

}  // namespace

std::u16string fromUTF8(std::string_view bytes) {
  std::u16string units(bytes.size(), 0);  // never more units than bytes
  char16_t* out = units.data();
  const auto* next = reinterpret_cast<const uint8_t*>(bytes.data());
  const auto* const end = next + bytes.size();
  while (next < end) {
    const uint8_t lead = *next++;
    if (lead < 0x80) {
      *out++ = lead;
      continue;
    }
    // How many bytes must follow. 0xC0, 0xC1, bytes above 0xF4 and stray following bytes get 0,
    // and each becomes a U+FFFD.
    const int more = lead >= 0xC2 && lead <= 0xDF   ? 1
                     : (lead & 0xF0) == 0xE0        ? 2
                     : lead >= 0xF0 && lead <= 0xF4 ? 3
                                                    : 0;
    // The mask keeps the lead's own bits: 0x1F, 0x0F or 0x07 for one, two or three more bytes.
    char32_t character = more ? lead & (0x3F >> more) : kReplacement;
    for (int count = 0; count < more; ++count) {
      // At the end of the text 0 stands in; it lies below every lower limit, so a character cut
      // short becomes U+FFFD.
      const uint8_t byte = next < end ? *next : 0;
      // The second byte may not make an overlong form, a surrogate or something above U+10FFFF.
      const uint8_t least = count ? 0x80 : lead == 0xE0 ? 0xA0 : lead == 0xF0 ? 0x90 : 0x80;
      const uint8_t most = count ? 0xBF : lead == 0xED ? 0x9F : lead == 0xF4 ? 0x8F : 0xBF;
      // The byte that does not fit is not consumed, as it may begin the next character: E2 82 41
      // gives U+FFFD and then "A".
      if (byte < least || byte > most) {
        character = kReplacement;
        break;
      }
      character = character << 6 | (byte & 0x3F);
      ++next;
    }
    // 0xD7C0 is 0xD800 less 0x40, which takes off the 0x10000 in the same step. U+1F600 gives
    // 0xD7C0 + 0x7D = 0xD83D and 0xDC00 + 0x200 = 0xDE00.
    if (character >= 0x10000) {
      *out++ = char16_t(0xD7C0 + (character >> 10));
      *out++ = char16_t(0xDC00 + (character & 0x3FF));
    } else {
      *out++ = char16_t(character);
    }
  }
  units.resize(size_t(out - units.data()));
  return units;
}

std::string toUTF8(std::u16string_view units) {
  std::string bytes = plainBeginning(units);
  for (size_t index = bytes.size(); index < units.size(); ++index) {
    char32_t character = units[index];
    if (character < 0x80) {
      bytes += char(character);
      continue;
    }
    // A pair is joined and the index moved past its low half: D83D DE00 gives 0x10000 + 0xF400 +
    // 0x200 = 0x1F600.
    if (isHighSurrogate(units[index]) && index + 1 < units.size() && isLowSurrogate(units[index + 1]))
      character = 0x10000 + ((character - 0xD800) << 10) + (units[++index] - 0xDC00);
    else if (character >= 0xD800 && character < 0xE000)
      character = kReplacement;  // half a character
    if (character < 0x800) {
      bytes += char(0xC0 | character >> 6);
    } else {
      // Three bytes, or four from 0x10000 on. U+20AC gives E2, 82 and, from the line that all
      // lengths share, AC.
      if (character < 0x10000) {
        bytes += char(0xE0 | character >> 12);
      } else {
        bytes += char(0xF0 | character >> 18);
        bytes += char(0x80 | (character >> 12 & 0x3F));
      }
      bytes += char(0x80 | (character >> 6 & 0x3F));
    }
    bytes += char(0x80 | (character & 0x3F));
  }
  return bytes;
}

std::u16string decoded(std::string_view bytes, HSEncoding encoding) {
  if (isPDFDoc(encoding)) return fromPDFDoc(bytes);
  if (isUTF8(encoding)) return fromUTF8(bytes);
  return requiredCoding(encoding).decode(bytes);
}

Encoded encoded(std::u16string_view units, HSEncoding encoding) {
  if (isPDFDoc(encoding)) return toPDFDoc(units);
  // Complete in every case, since UTF-8 has a form for each character; half a pair is written as
  // U+FFFD without being reported.
  if (isUTF8(encoding)) return {toUTF8(units), true};
  return requiredCoding(encoding).encode(units);
}

HSEncoding encodingOfName(const char* name) {
  if (isPDFDoc(name)) return kPDFDocEncoding;
  if (isUTF8(name)) return kPlatformEncoding;
  const Coding* coding = codingOfName(name);
  // The spelling is that of the first request: after "gbk", a request for "GBK" answers "gbk" too.
  return coding ? coding->name() : nullptr;
}

HSEncoding encodingOfScript(int32_t script) {
  for (const auto& entry : kScriptEncodings)
    if (entry.script == script) return entry.encoding;
  return kPlatformEncoding;
}

HSEncoding bestEncoding(std::u16string_view units) {
  if (encoded(units, kPDFDocEncoding).complete) return kPDFDocEncoding;
  const HSEncoding encoding = encodingOfScript(bestScript(units, kScriptUnknown));
  // A text that mixes scripts often fails here, and UTF-8 takes it whole.
  return encoded(units, encoding).complete ? encoding : kPlatformEncoding;
}

int32_t bestScript(std::u16string_view units, int32_t hint) {
  size_t counts[kScriptUnicode + 1] = {};
  size_t shared = 0;
  for (char16_t unit : units) {
    // Digits and most punctuation lie in no range and count for no script. Letters outside the
    // table, such as Greek or Cyrillic, count for kScriptUnicode.
    const auto range = std::find_if(std::begin(kScriptRanges), std::end(kScriptRanges),
                                    [&](const auto& known) { return unit >= known.first && unit <= known.last; });
    if (range != std::end(kScriptRanges))
      ++(range->script == kScriptUnknown ? shared : counts[range->script]);
    else if (unit > 0x2FF && (unit < 0x2000 || unit > 0x30FF))
      ++counts[kScriptUnicode];
  }
  if (shared > 0) {
    // Japanese and Korean mix them with characters of their own.
    const int32_t script = counts[kScriptJapanese] ? kScriptJapanese
                           : counts[kScriptKorean] ? kScriptKorean
                                                   : scriptOfChineseCharacters(units, hint);
    counts[script] += shared;
  }
  // The fonts and encodings of each script have Roman letters too; only Roman ones have no others.
  const auto most = std::max_element(counts + kScriptJapanese, counts + kScriptUnicode);
  // One such character outweighs any number of Roman letters. On a tie the script with the lower
  // number wins.
  if (*most) return int32_t(most - counts);
  // An empty text, or one of digits alone, has equal counts of 0 and is taken as Roman.
  return counts[kScriptUnicode] > counts[kScriptRoman] ? kScriptUnicode : kScriptRoman;
}

void provideEncodings() {
  // The table is dereferenced at once, so it must exist before this is called.
  HostTable& coreTool = *gCoreToolHFT;
  coreTool.provide<CoreTool::toUTF16, &convertToUTF16>();
  coreTool.provide<CoreTool::fromUTF16, &convertFromUTF16>();
  coreTool.provide<CoreTool::encodingOfScript, &encodingOfScript>();
  coreTool.provide<CoreTool::bestEncoding,
                   [](const uint8_t* text, int32_t length) { return bestEncoding(fromBigEndian(text, length)); }>();
}

}  // namespace viewer

/*
 * Finds out from a font's dictionary how text has to be encoded for that font, and then converts
 * UTF-16 text accordingly. The constructor settles this once: a named encoding goes first, then an
 * encoding dictionary, and finally the script of the font. The outcome is a table of 256
 * characters, PDFDocEncoding, a host encoding or plain UTF-16, and toFontEncoding branches on it.
 * Where a table is in use, characters that it lacks become bullets.
 */
#include "plugin/richtext/fonts/CFontEncodingConverter.h"

#include <algorithm>

#include "host/api/Core.h"
#include "host/api/CoreTool.h"
#include "host/api/Mox.h"
#include "host/api/PDModel.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/core/HostExceptions.h"
#include "plugin/core/text/TextEncoding.h"
#include "plugin/richtext/fonts/GlyphNames.h"

namespace {

constinit const CLazyAtom MacRomanEncoding_K{"MacRomanEncoding"};

using Characters = std::array<char16_t, 256>;

constinit const CLazyAtom Japan1_K("Japan1"), Korea1_K("Korea1"), GB1_K("GB1"), KSCmsUHCH_K("KSCms-UHC-H"),
    KSCpcEUCH_K("KSCpc-EUC-H");

constexpr int32_t kUnknownScript = -1, kLatinScript = 0, kUnicodeScript = 32;
// The codes at which the two tables below hold U+2022.
constexpr char kWinAnsiBullet = '\x95', kMacRomanBullet = '\xA5';

// The lower half is ASCII; of its control codes only the line ends mean something.
constexpr Characters withUpperHalf(std::u16string_view upperHalf) {
  // Codes without a character stay 0, which toFontEncoding relies on when it skips the search for
  // a zero unit.
  Characters characters{};
  for (std::size_t code = 0x20; code < 0x7F; ++code) characters[code] = char16_t(code);
  characters['\n'] = u'\n';
  characters['\r'] = u'\r';
  std::copy(upperHalf.begin(), upperHalf.end(), characters.begin() + 0x80);
  // Codes behind the given characters stand for the Unicode character of the same number. WinAnsi
  // gives 32, so this begins at 0xA0; Mac Roman gives all 128 and leaves nothing to fill.
  for (std::size_t code = 0x80 + upperHalf.size(); code < 0x100; ++code) characters[code] = char16_t(code);
  return characters;
}

// The length is spelled out here and in the next table because the literals contain zeros, at
// which a view made from the bare pointer would end.
constexpr Characters kWinAnsi =
    withUpperHalf({u"\u20AC\0\u201A\u0192\u201E\u2026\u2020\u2021\u02C6\u2030\u0160\u2039\u0152\0\u017D\0"
                   u"\0\u2018\u2019\u201C\u201D\u2022\u2013\u2014\u02DC\u2122\u0161\u203A\u0153\0\u017E\u0178",
                   32});
constexpr Characters kMacRoman =
    withUpperHalf({u"\u00C4\u00C5\u00C7\u00C9\u00D1\u00D6\u00DC\u00E1\u00E0\u00E2\u00E4\u00E3\u00E5\u00E7\u00E9\u00E8"
                   u"\u00EA\u00EB\u00ED\u00EC\u00EE\u00EF\u00F1\u00F3\u00F2\u00F4\u00F6\u00F5\u00FA\u00F9\u00FB\u00FC"
                   u"\u2020\u00B0\u00A2\u00A3\u00A7\u2022\u00B6\u00DF\u00AE\u00A9\u2122\u00B4\u00A8\0\u00C6\u00D8"
                   u"\0\u00B1\0\0\u00A5\u00B5\0\0\0\0\0\u00AA\u00BA\0\u00E6\u00F8"
                   u"\u00BF\u00A1\u00AC\0\u0192\0\0\u00AB\u00BB\u2026\u00A0\u00C0\u00C3\u00D5\u0152\u0153"
                   u"\u2013\u2014\u201C\u201D\u2018\u2019\u00F7\0\u00FF\u0178\u2044\u20AC\u2039\u203A\uFB01\uFB02"
                   u"\u2021\u00B7\u201A\u201E\u2030\u00C2\u00CA\u00C1\u00CB\u00C8\u00CD\u00CE\u00CF\u00CC\u00D3\u00D4"
                   u"\0\u00D2\u00DA\u00DB\u00D9\u0131\u02C6\u02DC\u00AF\u02D8\u02D9\u02DA\u00B8\u02DD\u02DB\u02C7",
                   128});

// An entry of another type counts as absent, so callers can compare the result with the names they
// know.
HSAtom nameEntry(MoxObj dictionary, HSAtom key) {
  const MoxObj name = Mox::entryValue(dictionary, key);
  return Mox::objectType(name) == kMoxName ? Mox::nameValue(name) : kNoAtom;
}

bool isUnicodeCMap(std::string_view encodingName) {
  return encodingName.find("UCS2") != encodingName.npos || encodingName.find("UTF16") != encodingName.npos;
}

}  // namespace

CFontEncodingConverter::CFontEncodingConverter(PDFont font) {
  // Without a font the members keep their initial values.
  if (!font) return;
  // The script has to be known before readEncoding, which falls back on it.
  script_ = PDModel::fontScript(font);
  readEncoding(font);
  const HSAtom collection = PDModel::fontCollection(font);
  collection_ = collection == Japan1_K   ? Collection::kJapanese
                : collection == Korea1_K ? Collection::kKorean
                : collection == GB1_K    ? Collection::kSimplifiedChinese
                                         : Collection::kOther;
}

void CFontEncodingConverter::readEncoding(PDFont font) {
  const MoxObj encoding = Mox::entryValue(PDModel::fontObject(font), Encoding_K);
  if (Mox::objectType(encoding) == kMoxName) {
    const HSAtom name = Mox::nameValue(encoding);
    if (name == WinAnsiEncoding_K) return useBytes(kWinAnsi, kWinAnsiBullet);
    if (name == MacRomanEncoding_K) return useBytes(kMacRoman, kMacRomanBullet);
    // A Korean map of this kind only sets the flag for remapCJK; its bytes still come from the
    // encoding of the script below.
    isKoreanCMap_ = name == KSCmsUHCH_K || name == KSCpcEUCH_K;
    isUnicodeCMap_ = isUnicodeCMap(Core::atomText(name));
    // Text for a Unicode map needs no table, so encoding_ is left as it is.
    if (isUnicodeCMap_) return;
  }
  bool isKnown = false;
  // isKnown becomes true only if the dictionary was read to its end, so a read that is broken off
  // leads to the encoding of the script.
  if (Mox::objectType(encoding) == kMoxDictionary) guarded([&] { isKnown = readEncodingDictionary(encoding); });
  if (!isKnown) takeEncodingOfScript(font);
}

// False means that the base encoding is absent or neither of these two; the caller then goes by
// the script, and the differences are not read.
bool CFontEncodingConverter::readEncodingDictionary(MoxObj encoding) {
  const HSAtom base = nameEntry(encoding, BaseEncoding_K);
  const MoxObj differences = Mox::entryValue(encoding, Differences_K);
  const bool hasDifferences = Mox::objectType(differences) == kMoxArray;
  if (base == WinAnsiEncoding_K) {
    // The base table has to be in place first, since the differences overwrite single codes of it.
    useBytes(kWinAnsi, kWinAnsiBullet);
    if (hasDifferences) readDifferences(differences);
    return true;
  }
  if (base == MacRomanEncoding_K) {
    useBytes(kMacRoman, kMacRomanBullet);
    return true;
  }
  return false;
}

void CFontEncodingConverter::takeEncodingOfScript(PDFont font) {
  if (script_ == kUnicodeScript) return;
  if (script_ == kLatinScript) {
    const int32_t index = PDModel::fontEncodingIndex(font);
    if (index == 0) return useBytes(kMacRoman, kMacRomanBullet);
    if (index == 2) return useBytes(kWinAnsi, kWinAnsiBullet);
    encoding_ = EStrEncoding::pdfDoc;
    return;
  }
  encoding_ = EStrEncoding::host;
  // Fonts of symbols have bytes too, which the host's own UTF-8 would not give.
  hostEncoding_ = CoreTool::encodingOfScript(script_ == kUnknownScript ? kLatinScript : script_);
}

// Numbers say at which code the names go on.
void CFontEncodingConverter::readDifferences(MoxObj differences) {
  // For the array 65 A B 200 C, A goes to code 65, B to 66 and C to 200.
  int32_t code = 0;
  for (int32_t i = 0, count = Mox::arrayLength(differences); i < count; ++i) {
    const MoxObj element = Mox::elementValue(differences, i);
    const int32_t type = Mox::objectType(element);
    // Reals are accepted as well and lose their fraction, so 65.5 counts as 65.
    if (type == kMoxInteger || type == kMoxReal) code = Mox::fixedValue(element) / kFixedOne;
    if (type != kMoxName) continue;
    // Names outside the table are passed over but still counted, so a name that follows keeps its
    // right code.
    if (0 <= code && code < 256)
      characters_[std::size_t(code)] = UnitOfGlyphName(Core::atomText(Mox::nameValue(element)));
    ++code;
  }
}

// Setting the bullet also switches toFontEncoding to the table, so it must not be zero.
void CFontEncodingConverter::useBytes(const Characters& characters, char bullet) {
  encoding_ = EStrEncoding::host;
  characters_ = characters;
  bullet_ = bullet;
}

char16_t CFontEncodingConverter::remapCJK(char16_t unit) const {
  const bool isKorean = collection_ == Collection::kKorean;
  // Stands in front of the test for Unicode maps because it is the one replacement that the Korean
  // maps share with them.
  if (isKorean && unit == u'\\' && (isUnicodeCMap_ || isKoreanCMap_)) return u'\uFFE6';
  if (!isUnicodeCMap_) return unit;
  if (collection_ == Collection::kJapanese && unit == u'\\') return u'\u00A5';
  if (isKorean && unit == u'\u00A5') return u'\uFFE5';
  if ((isKorean || collection_ == Collection::kSimplifiedChinese) && unit == u'\u00A3') return u'\uFFE1';
  return unit;
}

// The order of the branches counts: UTF-16 keeps its surrogate pairs, while the encodings by byte
// work on the shortened copy.
std::string CFontEncodingConverter::toFontEncoding(std::u16string_view units) const {
  if (encoding_ == EStrEncoding::utf16) return BigEndianFromUTF16(units);
  std::u16string text(units);
  // U+1F600 is the pair D83D DE00. Its second half is dropped here, and the first is not in the
  // table, so one bullet comes out and not two.
  std::erase_if(text, [](char16_t unit) { return (unit & 0xFC00) == 0xDC00; });  // one bullet a character
  if (encoding_ == EStrEncoding::pdfDoc) return PDFDocFromUTF16WithBullets(text);
  if (bullet_) {
    std::string bytes;
    bytes.reserve(text.size());
    for (const char16_t unit : text) {
      // A zero unit would match the first unused code, so it goes straight to the bullet. Where a
      // character occurs twice, the lower code wins.
      const auto code = unit ? std::ranges::find(characters_, unit) : characters_.end();
      bytes += code == characters_.end() ? bullet_ : char(code - characters_.begin());
    }
    return bytes;
  }
  // Takes the original units and not the shortened copy, because the host's conversion needs whole
  // surrogate pairs.
  return toHostEncoding(units);
}

std::string CFontEncodingConverter::toHostEncoding(std::u16string_view text) const {
  const std::string units = BigEndianFromUTF16(text);
  // Called twice: without a buffer it only tells the size, then it fills a string of that size.
  // Failures, reported as negative lengths, count as 0 and give an empty string.
  const auto convert = [&](char* bytes, std::size_t size) {
    const auto* source = reinterpret_cast<const uint8_t*>(units.data());
    const int32_t length =
        CoreTool::fromUTF16(hostEncoding_, source, int32_t(units.size()), bytes, int32_t(size), nullptr);
    return std::size_t(std::max(length, 0));
  };
  std::string bytes(convert(nullptr, 0), '\0');
  // The second call's own length is final, in case it wrote fewer bytes than the first announced.
  bytes.resize(convert(bytes.data(), bytes.size()));
  return bytes;
}

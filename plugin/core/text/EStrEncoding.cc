/*
 * Converts texts between encodings, with Unicode units as the step between: EStrGetUnits decodes a
 * record, and encoded or encodedWithBullets writes the units in the target encoding. UTF-8, UTF-16
 * and PDFDocEncoding have converters of their own, while Shift-JIS goes through the host's
 * CoreTool table. Host tables are requested at first need, and where one is missing the functions
 * fall back to PDFDocEncoding or to the host's encoding. The escapes for languages and entities,
 * the choice of an encoding for a script or font, and the hash of a record are worked out here
 * too.
 */
#include <algorithm>
#include <array>
#include <memory>
#include <unordered_map>

#include "host/api/Core.h"
#include "host/api/CoreTool.h"
#include "host/api/HavrScriptInterface.h"
#include "host/api/HavrViewUserInterface.h"
#include "plugin/core/text/EStr.h"
#include "plugin/core/text/TextEncoding.h"

namespace {

// The conversions below compare these names by pointer. That holds only for names from
// ConvertEncodingToPtfm, which returns these very constants; a name from the host must go through
// ConvertPtfmToEncoding, which compares the text.
constexpr HSEncoding kUTF8 = "UTF-8";
constexpr HSEncoding kPDFDoc = "PDFDocEncoding";
constexpr HSEncoding kShiftJIS = "Shift-JIS";
constexpr char16_t kBullet = 0x2022;
constexpr char16_t kLanguageEscape = 0x001B;

// Asks for a table that is not there yet; false when the host has none of that name and version.
bool importTable(HFT& table, const char* name, uint32_t version) {
  // A table once found stays in the caller's global. While it is missing, each call asks again.
  if (!table) table = Core::requestTable(Core::atomFromText(name), version);
  return table != nullptr;
}

bool hasCoreTool() { return importTable(gCoreToolHFT, "CoreTool", 0x00050010); }
bool hasScriptInterface() { return importTable(gHavrScriptInterfaceHFT, "HavrScriptInterface", 0x00070000); }

// --- Encodings that only the host knows ------------------------------------------------------------

std::u16string fromHostEncoding(std::string_view bytes, HSEncoding encoding) {
  if (!hasCoreTool()) return UTF16FromPDFDoc(bytes);
  const auto length = int32_t(bytes.size());
  // The first call, without a buffer, gives the size in bytes; the second fills the buffer.
  std::string units(std::size_t(CoreTool::toUTF16(encoding, bytes.data(), length, nullptr, 0, nullptr)), '\0');
  CoreTool::toUTF16(encoding, bytes.data(), length, reinterpret_cast<uint8_t*>(units.data()), int32_t(units.size()),
                    nullptr);
  return UTF16FromBigEndian(units);
}

std::optional<std::string> hostBytesOf(char16_t unit, HSEncoding encoding) {
  // The host takes the unit as big-endian bytes. Callers must have made sure of the CoreTool table
  // first, as toHostEncoding does.
  const uint8_t source[] = {uint8_t(unit >> 8), uint8_t(unit)};
  char bytes[8];
  int32_t error = CoreTool::kConverted;
  const int32_t size = CoreTool::fromUTF16(encoding, source, sizeof source, bytes, sizeof bytes, &error);
  if (error != CoreTool::kConverted) return std::nullopt;
  return std::string(bytes, std::size_t(size));
}

// Asks the host once for each different character. A missing one gives the substitute; without one, no result.
std::optional<std::string> toHostEncoding(std::u16string_view units, HSEncoding encoding,
                                          const std::optional<std::string>& substitute = {}) {
  if (!hasCoreTool()) return PDFDocFromUTF16WithBullets(units);
  std::unordered_map<char16_t, std::optional<std::string>> known;
  std::string bytes;
  for (char16_t unit : units) {
    // The answers are kept for this call only. For "aab" the host is asked twice, and a substitute
    // is remembered like an answer.
    const auto [entry, isNew] = known.try_emplace(unit);
    if (isNew) entry->second = hostBytesOf(unit, encoding);
    if (!entry->second) entry->second = substitute;
    if (!entry->second) return std::nullopt;
    bytes += *entry->second;
  }
  return bytes;
}

// --- Any encoding ----------------------------------------------------------------------------------

// No result when a character is missing there.
std::optional<std::string> encoded(std::u16string_view units, EStrEncoding target) {
  const HSEncoding encoding = ConvertEncodingToPtfm(target);
  // This test must come before the PDFDocEncoding one, because ConvertEncodingToPtfm gives that
  // name for the UTF-16 encodings too.
  if (IsUTF16(target)) return "\xFE\xFF" + BigEndianFromUTF16(units);
  if (encoding == kUTF8) return UTF8FromUTF16(units);
  if (encoding == kPDFDoc) return PDFDocFromUTF16(units);
  return toHostEncoding(units, encoding);
}

std::string encodedWithBullets(std::u16string_view units, EStrEncoding target) {
  if (auto bytes = encoded(units, target)) return *std::move(bytes);
  const HSEncoding encoding = ConvertEncodingToPtfm(target);
  // If the encoding has no bullet either, "?" stands in. With a substitute toHostEncoding always
  // has a result, so it can be dereferenced.
  if (encoding != kPDFDoc) return *toHostEncoding(units, encoding, hostBytesOf(kBullet, encoding).value_or("?"));
  // The Macintosh euro sign, byte DB, reads as U+FF9B when it was taken for Shift-JIS.
  std::u16string repaired(units);
  // PDFDocEncoding has the euro sign, so it survives instead of becoming a bullet.
  std::replace(repaired.begin(), repaired.end(), u'\xFF9B', u'\x20AC');
  return PDFDocFromUTF16WithBullets(repaired);
}

// Readers would take such a text, "þÿ..." for one, for Unicode.
bool beginsLikeByteOrderMark(std::string_view bytes) {
  return bytes.starts_with("\xFE\xFF") || bytes.starts_with("\xFF\xFE") || bytes.starts_with("\xEF\xBB\xBF");
}

bool isLetter(char16_t unit) { return (unit >= 'A' && unit <= 'Z') || (unit >= 'a' && unit <= 'z'); }

}  // namespace

std::u16string EStrGetUnits(ConstEStr text) {
  if (!text) return {};
  if (text->isUTF16()) return UTF16FromBigEndian(text->characters());
  const HSEncoding encoding = ConvertEncodingToPtfm(text->encoding());
  if (encoding == kUTF8) return UTF16FromUTF8(text->bytes());
  if (encoding == kPDFDoc) return UTF16FromPDFDoc(text->bytes());
  return fromHostEncoding(text->bytes(), encoding);
}

std::optional<std::string> EStrGetBytesIn(ConstEStr text, EStrEncoding target) {
  // The bytes go out undecoded, and for UTF-16 with the mark, which callers that want only
  // characters must take off.
  if (text->encoding() == target) return std::string(text->bytes());
  return encoded(EStrGetUnits(text), target);
}

void EStrSetEncoding(EStr text, EStrEncoding target) {
  if (target == text->encoding()) return;
  // The script is settled first, and the second call then converts to a concrete encoding.
  if (target == EStrEncoding::bestScript) return EStrSetEncoding(text, EStrGetBestQSEEncoding(text));
  if (target == EStrEncoding::choose) {
    if (text->encoding() == EStrEncoding::pdfDoc) return;
    const std::u16string units = EStrGetUnits(text);
    // "é" fits and becomes the single byte E9. A text beginning with "þÿ" would fit as well, but
    // its bytes FE FF would be read as the mark, so it ends up as utf16.
    if (const auto bytes = encoded(units, EStrEncoding::pdfDoc); bytes && !beginsLikeByteOrderMark(*bytes)) {
      text->set(*bytes, EStrEncoding::pdfDoc);
    } else if (text->encoding() != EStrEncoding::utf16) {
      // encoded always has a result for UTF-16, so it needs no check. A text that is utf16 already
      // is left untouched.
      text->set(*encoded(units, EStrEncoding::utf16), EStrEncoding::utf16);
    }
    return;
  }
  // The new bytes are complete before set() overwrites the old ones. Language and country stay.
  text->set(encodedWithBullets(EStrGetUnits(text), target), target);
}

EStr EStrCopySetEncodingImpl(ConstEStr text, EStrEncoding target) {
  if (!text) return nullptr;
  // The copy takes language and country along, and the unique_ptr frees it if the conversion
  // throws.
  std::unique_ptr<_EStrRec> copy(EStrCopyImpl(text));
  EStrSetEncoding(copy.get(), target);
  return copy.release();
}

EStrEncoding EStrGetEncoding(ConstEStr text) { return text->encoding(); }
uint16_t EStrGetLanguage(ConstEStr text) { return text->language; }
uint16_t EStrGetCountry(ConstEStr text) { return text->country; }
uint32_t EStrHash(ConstEStr text) { return text->hash(); }

// --- The encoding that suits a text ----------------------------------------------------------------

EStrEncoding EStrGetBestQSEEncoding(ConstEStr text) {
  if (!hasScriptInterface() || !hasCoreTool()) return EStrEncoding::host;
  // Such a text already names its script, so the host is not asked.
  if (!text->isUTF16() && text->encoding() != EStrEncoding::pdfDoc) return text->encoding();
  // The host gets the units without the mark.
  const std::string units = BigEndianFromUTF16(EStrGetUnits(text));
  return ConvertPtfmToEncoding(
      CoreTool::bestEncoding(reinterpret_cast<const uint8_t*>(units.data()), int32_t(units.size())));
}

EStrEncoding EStrGetBestEncodingWithPref(ConstEStr text, EStrEncoding preferred) {
  if (preferred == EStrEncoding::bestScript) return EStrGetBestQSEEncoding(text);
  if (!hasScriptInterface()) return EStrEncoding::host;
  const std::string units = BigEndianFromUTF16(EStrGetUnits(text));
  // The preferred encoding goes to the host only as a name, and another may come back; callers
  // have to compare the result.
  return ConvertPtfmToEncoding(HavrScriptInterface::bestEncoding(
      reinterpret_cast<const uint8_t*>(units.data()), int32_t(units.size()), ConvertEncodingToPtfm(preferred)));
}

HSEncoding ConvertEncodingToPtfm(EStrEncoding encoding) {
  constexpr EStrEncoding kHostScript{15};
  // There are just three names for all encodings, so the way back is not exact: 7 gives
  // PDFDocEncoding, which ConvertPtfmToEncoding turns into pdfDoc (1).
  if (encoding == EStrEncoding::host || encoding == kHostScript) return kUTF8;
  return encoding == EStrEncoding::shiftJIS ? kShiftJIS : kPDFDoc;
}

EStrEncoding ConvertPtfmToEncoding(HSEncoding encoding) {
  // Null and unknown names end up as host.
  const std::string_view name = encoding ? encoding : "";
  if (name == kPDFDoc) return EStrEncoding::pdfDoc;
  return name == kShiftJIS ? EStrEncoding::shiftJIS : EStrEncoding::host;
}

int32_t QSEToFontType(EStrEncoding encoding) {
  constexpr int8_t kTypes[] = {0, 1, 0, 0, 2, 1, 15, 10, 11, 14, 8, 9, 3, 4, 5, 12, 13};
  // Negative numbers become huge here and fail the range test, like 17 and 18, which have no
  // entry; all of them give 0.
  const auto index = std::size_t(encoding);
  return index < std::size(kTypes) ? kTypes[index] : 0;
}

EStrEncoding FontTypeToQSE(int32_t fontType) {
  constexpr int8_t kEncodings[] = {2, 5, 4, 12, 13, 14, 9, 6, 10, 11, 7, 8, 15, 16, 9, 6};
  // A negative kind also falls outside the table and gives host. The two tables are not exact
  // inverses: host has kind 0, which leads back to utf16.
  const auto index = std::size_t(fontType);
  return index < std::size(kEncodings) ? EStrEncoding(kEncodings[index]) : EStrEncoding::host;
}

void EStrSetEncodingWithPDScript(EStr text, int32_t script) {
  EStrSetEncoding(text, script == 32 || script == -1 ? EStrEncoding::utf16 : EStrEncoding::host);
}

// --- Escapes -----------------------------------------------------------------------------------------

EStr EStrIffyCharsToCharEntities(EStr text) {
  const std::u16string units = EStrGetUnits(text);
  std::string ascii;
  // Ends at the first zero unit, even if text follows it. TakeCharacter shortens the rest, which
  // is what moves the loop on.
  for (std::u16string_view rest = units; !rest.empty() && rest[0] != 0;) {
    const char32_t character = TakeCharacter(rest);
    if (character == '<') {
      ascii += "&lt;";
    } else if (character == '>') {
      ascii += "&gt;";
    } else if (character == '&') {
      // The ampersand is escaped as well, so a second call escapes again: "&lt;" becomes
      // "&amp;lt;".
      ascii += "&amp;";
    } else if (character == '/' || character >= 0x80) {
      ascii += "&#" + std::to_string(uint32_t(character)) + ";";
    } else {
      ascii += char(character);
    }
  }
  *text = _EStrRec(ascii, EStrEncoding::pdfDoc);
  return text;
}

EStr EStrCollapseCountryAndLanguageEscapes(EStr text) {
  // A utf16WithLanguages text is passed over, so its escapes stay. setView calls this for each
  // text it sets.
  if (!text || text->encoding() != EStrEncoding::utf16 || text->length() == 0) return text;
  const auto unit = [&](int32_t index) {
    // Past the end this reads as 0, which is neither letter nor escape, so a text that breaks off
    // within the escape needs no further checks.
    return index < text->length() ? UnitOfBigEndian(text->characters().data() + 2 * index) : u'\0';
  };
  // Only an escape at the very start is taken; later ones stay in the text.
  if (unit(0) != kLanguageEscape) return text;

  int32_t end = 1;
  // A code is one unit whose two bytes are letters.
  const auto takeCode = [&]() -> uint16_t {
    const char16_t code = unit(end);
    if (!isLetter(code >> 8) || !isLetter(code & 0xFF)) return 0;
    ++end;
    return code;
  };
  // For units 001B 656E 5553 001B the language becomes 656E ('en'), the country 5553 ('US') and
  // end 4, so 8 bytes are removed behind the mark. Without a language no country is looked for,
  // and the closing escape may be missing.
  text->language = takeCode();
  text->country = text->language != 0 ? takeCode() : 0;
  if (unit(end) == kLanguageEscape) ++end;
  text->replace(text->markSize(), std::size_t(2 * end), {});
  return text;
}

bool IsUIMirrored() {
  // Asked once, at the first call; the answer then holds for the rest of the run, also the false
  // of a missing table.
  static const bool mirrored = [] {
    if (!gHavrViewUserInterfaceHFT && hasCoreTool()) {
      // This table is requested through CoreTool, not Core, so the CoreTool table has to be there
      // first.
      gHavrViewUserInterfaceHFT = CoreTool::requestTable(Core::atomFromText("HavrViewUserInterface"), 0x00060000);
    }
    return gHavrViewUserInterfaceHFT && HavrViewUserInterface::interfaceIsMirrored();
  }();
  return mirrored;
}

// --- The hash ----------------------------------------------------------------------------------------

// Bob Jenkins's lookup2. Stamps are listed in the order of these values, so they stay as they are.
uint32_t _EStrRec::hashOf(std::string_view bytes) {
  constexpr uint32_t kStart = 725005;
  uint32_t a = 0x9E3779B9, b = a, c = kStart;
  const auto mix = [&] {
    a = (a - b - c) ^ (c >> 13);
    b = (b - c - a) ^ (a << 8);
    c = (c - a - b) ^ (b >> 13);
    a = (a - b - c) ^ (c >> 12);
    b = (b - c - a) ^ (a << 16);
    c = (c - a - b) ^ (b >> 5);
    a = (a - b - c) ^ (c >> 3);
    b = (b - c - a) ^ (a << 10);
    c = (c - a - b) ^ (b >> 15);
  };
  const auto littleEndian = [&](std::size_t from, std::size_t count) {
    uint32_t value = 0;
    // Low byte first on any machine. Bytes past the end count as zero, so the tail needs no cases
    // of its own. The unsigned cast keeps bytes from 80 up from spreading their sign into the
    // higher bits.
    for (std::size_t at = 0; at < count && from + at < bytes.size(); ++at) {
      value |= uint32_t(static_cast<unsigned char>(bytes[from + at])) << (8 * at);
    }
    return value;
  };
  std::size_t at = 0;
  for (; bytes.size() - at >= 12; at += 12) {
    a += littleEndian(at, 4);
    b += littleEndian(at + 4, 4);
    c += littleEndian(at + 8, 4);
    mix();
  }
  a += littleEndian(at, 4);
  b += littleEndian(at + 4, 4);
  // For 14 bytes one full round takes 12, the last two go into a, and c gets only the length 14.
  c += uint32_t(bytes.size()) + (littleEndian(at + 8, 3) << 8);  // the lowest byte belongs to the length
  mix();
  // In hash_ 0 means "not known yet", so a result of 0 is replaced by another fixed value.
  return c != 0 ? c : kStart;
}

#include "host/core/Texts.h"

#include <algorithm>
#include <bit>
#include <cstring>

#include "host/api/HSExtra.h"
#include "host/core/Collation.h"
#include "host/core/Encodings.h"
#include "host/core/Errors.h"
#include "host/core/Heap.h"
#include "host/core/HostStart.h"
#include "host/core/cabinets/Cabinets.h"

void HSTextRec::set(std::u16string units) {
  units_ = std::move(units);
  if (const size_t zero = units_.find(u'\0'); zero != units_.npos) units_.resize(zero);
  derived_.reset();
}

HSTextRec::Derived& HSTextRec::derived() const {
  if (!derived_) derived_ = std::make_unique<Derived>();
  return *derived_;
}

const std::string& HSTextRec::bytes(HSEncoding encoding) const {
  if (!encoding) encoding = viewer::kPlatformEncoding;
  auto& known = derived().bytes;
  auto found = known.find(encoding);
  if (found == known.end()) found = known.emplace(encoding, viewer::encoded(units_, encoding).bytes).first;
  return found->second;
}

const std::string& HSTextRec::sortKey() const {
  std::optional<std::string>& key = derived().sortKey;
  if (!key) key = viewer::collationKey(units_);
  return *key;
}

namespace viewer {
namespace {

constexpr char16_t kEscape = 0x1B;  // on both sides of language codes

HSTextRec& existing(HSText text) {
  if (!text) raise(kErrorBadParameter, "no text given");
  return *text;
}

// --- Unicode at the border ---

constexpr bool isHostOrder(int32_t format) {
  return format == kUTF16Host || (format == kUTF16BigEndian && std::endian::native == std::endian::big);
}

std::u16string swapped(std::u16string_view units) {
  std::u16string result(units);
  for (char16_t& unit : result) unit = char16_t(unit << 8 | unit >> 8);
  return result;
}

std::u16string fromUnicode(std::string_view bytes, int32_t format) {
  if (format == kUTF8) return fromUTF8(bytes);
  std::u16string units(bytes.size() / 2, 0);
  if (!units.empty()) std::memcpy(units.data(), bytes.data(), units.size() * 2);
  return isHostOrder(format) ? units : swapped(units);
}

std::string_view counted(const void* bytes, int32_t length) {
  return {static_cast<const char*>(bytes), bytes && length > 0 ? size_t(length) : 0};
}

std::string toUnicode(const std::u16string& units, int32_t format) {
  if (format == kUTF8) return toUTF8(units);
  const std::u16string ordered = isHostOrder(format) ? units : swapped(units);
  return {reinterpret_cast<const char*>(ordered.data()), ordered.size() * 2};
}

// --- PDF text ---

constexpr std::string_view kBigEndianMark = "\xFE\xFF";
constexpr std::string_view kLittleEndianMark = "\xFF\xFE";  // against the rules, but written by some programs
constexpr std::string_view kUTF8Mark = "\xEF\xBB\xBF";

bool hasMark(std::string_view bytes) {
  return bytes.starts_with(kBigEndianMark) || bytes.starts_with(kLittleEndianMark) || bytes.starts_with(kUTF8Mark);
}

bool areLetters(char16_t code) {
  const auto isLetter = [](int byte) { return (byte | 0x20) >= 'a' && (byte | 0x20) <= 'z'; };
  return isLetter(code >> 8) && isLetter(code & 0xFF);
}

// Units of a language escape that begins there: escape, language, perhaps country, escape. Else 0.
size_t escapeLength(std::u16string_view units) {
  if (units.size() < 3 || units[0] != kEscape || !areLetters(units[1])) return 0;
  if (units[2] == kEscape) return 3;
  return units.size() >= 4 && areLetters(units[2]) && units[3] == kEscape ? 4 : 0;
}

// A text has one language: that of the first escape. The others go too, since they are no characters.
void takeLanguage(HSTextRec& text, std::u16string& units) {
  size_t escape = units.find(kEscape);
  if (escape == units.npos) return;
  const std::u16string_view old = units;
  std::u16string kept;
  size_t start = 0;
  for (; escape != old.npos; escape = old.find(kEscape, escape)) {
    const size_t length = escapeLength(old.substr(escape));
    if (length > 0) {
      if (!text.language) {
        text.language = old[escape + 1];
        text.country = length == 4 ? old[escape + 2] : 0;
      }
      kept += old.substr(start, escape - start);
      start = escape + length;
    }
    escape += std::max<size_t>(length, 1);
  }
  kept += old.substr(start);
  units = std::move(kept);
}

std::u16string languageEscape(const HSTextRec& text) {
  if (!text.language) return {};
  std::u16string escape{kEscape, char16_t(text.language)};
  if (text.country) escape += char16_t(text.country);
  return escape + kEscape;
}

char* copyPDText(HSText text, int32_t* length) {
  const std::string bytes = text ? toPDText(*text) : std::string();
  if (length) *length = int32_t(bytes.size());
  return heapCopy(bytes, 2);
}

// --- Changing ---

void replaceAll(HSTextRec& text, std::u16string_view pattern, std::u16string_view replacement) {
  const std::u16string& old = text.units();
  size_t found = pattern.empty() ? old.npos : old.find(pattern);
  if (found == old.npos) return;
  std::u16string result;
  size_t start = 0;
  for (; found != old.npos; found = old.find(pattern, start)) {
    result.append(old, start, found - start).append(replacement);
    start = found + pattern.size();
  }
  text.set(result.append(old, start));
}

void appendText(HSText text, HSText other) {
  if (unitsOf(other).empty()) return;
  existing(text).set(text->units() + other->units());
}

void assignText(HSText text, HSText source) {
  HSTextRec& target = existing(text);
  if (text == source) return;
  target.set(unitsOf(source));
  target.language = source ? source->language : 0;
  target.country = source ? source->country : 0;
}

// "R&D" and "Cut & paste" keep their sign: an access key follows a "&" at the start of a word.
std::u16string withoutAccessKey(std::u16string_view units) {
  std::u16string result;
  for (size_t index = 0; index < units.size(); ++index) {
    if (units[index] == u'&' && index + 1 < units.size()) {
      if (units[index + 1] == u'&')
        ++index;  // a doubled sign is meant as one
      else if (units[index + 1] != u' ' && (index == 0 || !isalnum(units[index - 1] < 0x80 ? units[index - 1] : 'x')))
        continue;
    }
    result += units[index];
  }
  return result;
}

void filterText(HSText text, int32_t flags) {
  if (!text || !flags) return;
  std::u16string units = text->units();
  if (flags & 1) units = withoutAccessKey(units);
  if (flags & 2 && units.size() >= 2 && units[units.size() - 2] == u'|') units.resize(units.size() - 2);
  if (flags & 4) {
    while (!units.empty() && (units.back() == u'.' || units.back() == u'\u2026' || units.back() == u' '))
      units.pop_back();
  }
  if (flags & 8) std::erase_if(units, [](char16_t unit) { return unit < 0x20 || unit == 0x7F; });
  text->set(std::move(units));
}

void fillPlaceholders(HSText text, HSCabinet values) {
  if (!values || !text) return;
  const std::u16string& old = text->units();
  std::u16string result;
  size_t start = 0;
  for (size_t open = old.find(u'%'); open != old.npos; open = old.find(u'%', open)) {
    const size_t close = old.find(u'%', open + 1);
    if (close == old.npos) break;
    const std::string key = toUTF8(std::u16string_view(old).substr(open + 1, close - open - 1));
    const std::optional<std::u16string> value = values->textOrString(key);
    if (value) {
      result.append(old, start, open - start).append(*value);
      start = close + 1;
    }
    open = value ? close + 1 : close;  // the second sign of "5% or %docname%" may open a placeholder
  }
  text->set(result.append(old, start));
}

int32_t compareOrNull(HSText a, HSText b) {
  if (!a || !b) return int32_t(a != nullptr) - int32_t(b != nullptr);
  return compareTexts(*a, *b);
}

void provideMakingTexts(HostTable& table) {
  table.provide<HSExtra::newText, [] { return newText(); }>();
  table.provide<HSExtra::textFromUnicodeBytes, [](const void* units, int32_t length, int32_t format) {
    return newText(fromUnicode(counted(units, length), format));
  }>();
  table.provide<HSExtra::textFromEncodedBytes, [](const char* bytes, int32_t length, HSEncoding encoding) {
    return newText(decoded(counted(bytes, length), encoding));
  }>();
  table.provide<HSExtra::textFromScriptBytes, [](const char* bytes, int32_t length, int32_t script) {
    return newText(decoded(counted(bytes, length), encodingOfScript(script)));
  }>();
  table.provide<HSExtra::textFromPDTextBytes, [](const char* bytes, int32_t length) -> HSText {
    return new HSTextRec(fromPDText(counted(bytes, length)));
  }>();
  table.provide<HSExtra::copyText, [](HSText text) -> HSText { return text ? new HSTextRec(*text) : new HSTextRec; }>();
  table.provide<HSExtra::destroyText, &destroyText>();
}

void provideReadingTexts(HostTable& table) {
  table.provide<HSExtra::textUnits, [](HSText text) { return unitsOf(text).c_str(); }>();
  table.provide<HSExtra::copyUnicode,
                [](HSText text, int32_t format) -> void* { return heapCopy(toUnicode(unitsOf(text), format), 2); }>();
  table.provide<HSExtra::encodedBytes,
                [](HSText text, HSEncoding encoding) { return existing(text).bytes(encoding).c_str(); }>();
  table.provide<HSExtra::scriptBytes,
                [](HSText text, int32_t script) { return existing(text).bytes(encodingOfScript(script)).c_str(); }>();
  table.provide<HSExtra::copyPDText, &copyPDText>();
  table.provide<HSExtra::bestEncoding, [](HSText text, HSEncoding preferred) {
    const bool suffices = encodingOfName(preferred) && encoded(unitsOf(text), preferred).complete;
    return suffices ? encodingOfName(preferred) : bestEncoding(unitsOf(text));
  }>();
  table.provide<HSExtra::isEmptyText, [](HSText text) { return unitsOf(text).empty(); }>();
  table.provide<HSExtra::compareTexts, &compareOrNull>();
  table.provide<HSExtra::bestScript, [](HSText text, int32_t hint) { return bestScript(unitsOf(text), hint); }>();
  table.provide<HSExtra::foldCase, &foldedCase>();
}

void provideChangingTexts(HostTable& table) {
  table.provide<HSExtra::setUnicodeBytes, [](HSText text, const void* units, int32_t format, int32_t length) {
    existing(text).set(fromUnicode(counted(units, length), format));
  }>();
  table.provide<HSExtra::setCountry, [](HSText text, uint16_t country) { existing(text).country = country; }>();
  table.provide<HSExtra::setLanguage, [](HSText text, uint16_t language) { existing(text).language = language; }>();
  table.provide<HSExtra::appendText, &appendText>();
  table.provide<HSExtra::assignText, &assignText>();
  table.provide<HSExtra::replaceText, [](HSText text, HSText pattern, HSText replacement) {
    replaceAll(existing(text), unitsOf(pattern), unitsOf(replacement));
  }>();
  table.provide<HSExtra::filterText, &filterText>();
  table.provide<HSExtra::fillPlaceholders, &fillPlaceholders>();
}

}  // namespace

HSText newText(std::u16string units) { return new HSTextRec(std::move(units)); }
HSText newText(std::string_view utf8) { return newText(fromUTF8(utf8)); }
void destroyText(HSText text) { delete text; }

const std::u16string& unitsOf(HSText text) {
  static const std::u16string none;
  return text ? text->units() : none;
}
std::string utf8Of(HSText text) { return toUTF8(unitsOf(text)); }
void setText(HSText text, std::string_view utf8) { existing(text).set(fromUTF8(utf8)); }

int32_t compareTexts(const HSTextRec& a, const HSTextRec& b) {
  if (a.units() == b.units()) return 0;
  const int order = a.sortKey().compare(b.sortKey());
  return (order ? order : a.units().compare(b.units())) < 0 ? -1 : 1;
}

std::string toPDText(const HSTextRec& text) {
  if (!text.language) {
    Encoded simple = encoded(text.units(), kPDFDocEncoding);
    if (simple.complete && !hasMark(simple.bytes)) return std::move(simple.bytes);
  }
  return std::string(kBigEndianMark) + toUnicode(languageEscape(text) + text.units(), kUTF16BigEndian);
}

HSTextRec fromPDText(std::string_view bytes) {
  HSTextRec text;
  std::u16string units;
  if (bytes.starts_with(kBigEndianMark))
    units = fromUnicode(bytes.substr(2), kUTF16BigEndian);
  else if (bytes.starts_with(kLittleEndianMark))
    units = swapped(fromUnicode(bytes.substr(2), kUTF16BigEndian));
  else if (bytes.starts_with(kUTF8Mark))
    units = fromUTF8(bytes.substr(3));
  else
    return HSTextRec(decoded(bytes, kPDFDocEncoding));
  takeLanguage(text, units);
  text.set(std::move(units));
  return text;
}

void provideTexts() {
  provideMakingTexts(*gHSExtraHFT);
  provideReadingTexts(*gHSExtraHFT);
  provideChangingTexts(*gHSExtraHFT);
}

}  // namespace viewer

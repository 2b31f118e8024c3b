/*
 * Holds one text object of the host per instance, converts bytes of several encodings into it and
 * back, and edits it. The constructors get their object from the local helpers, and erase() gives
 * it back to the host. Some edits are done by the host on the object in place; others copy the
 * UTF-16 units, rework the copy and move a new instance in, which destroys the old object. A
 * handle from get() or a view from units() must therefore not be kept across a change. Localized
 * strings come through one function shared by all instances, which has to be registered before the
 * first set(StrIDS).
 */
#include "plugin/core/text/CHSText.h"

#include <algorithm>
#include <array>
#include <climits>
#include <cstdlib>

#include "host/api/Core.h"
#include "host/api/HSExtra.h"
#include "host/api/HavrView.h"
#include "host/api/Mox.h"
#include "host/api/MoxTexts.h"
#include "host/api/PDModel.h"
#include "plugin/core/ForeignWords.h"
#include "plugin/core/HostExceptions.h"
#include "plugin/core/HostMemory.h"
#include "plugin/core/HostStream.h"
#include "plugin/core/text/TextEncoding.h"
#include "plugin/core/text/miText.h"

namespace {

// Null until registerLocalizedText() is called; set(StrIDS) raises a host error as long as it is.
CHSText::LocalizedText* gLocalizedText = nullptr;

// An encoding named in the form counts for all types but kPlatform. Without one, kEncoded and
// kViewerLanguage mean the same.
HSEncoding encodingOf(const CHSText::Form& form) {
  if (form.type == CHSText::kPlatform) return PDModel::hostEncoding();
  return form.encoding ? form.encoding : HavrView::languageEncoding();
}

HSText newText(std::string_view bytes, const CHSText::Form& form) {
  const auto size = static_cast<int32_t>(bytes.size());
  switch (form.type) {
    case CHSText::kUTF8:
      return HSExtra::textFromUnicodeBytes(bytes.data(), size, ::kUTF8);
    case CHSText::kScript:
      return HSExtra::textFromScriptBytes(bytes.data(), size, form.script);
    case CHSText::kEncoded:
    case CHSText::kPlatform:
    case CHSText::kViewerLanguage:
      return HSExtra::textFromEncodedBytes(bytes.data(), size, encodingOf(form));
    case CHSText::kPDText:
    case CHSText::kMarkedUTF16:
      // Both go to the PDText call below: marked UTF-16 is one of the two shapes that PDText can
      // have.
      break;
  }
  return HSExtra::textFromPDTextBytes(bytes.data(), size);
}

HSText newText(std::u16string_view units) {
  // The host counts bytes, not units: three units are passed as 6.
  return HSExtra::textFromUnicodeBytes(units.data(), static_cast<int32_t>(units.size() * sizeof(char16_t)), kUTF16Host);
}

HSText copyOf(HSText text) { return text ? HSExtra::copyText(text) : nullptr; }

HSText textOfObject(MoxObj object, const CHSText::Form& form) {
  switch (Mox::objectType(object)) {
    case kMoxString: {
      int32_t length = 0;
      const char* bytes = Mox::stringValue(object, &length);
      return newText({bytes, std::size_t(length)}, form);
    }
    case kMoxName: {
      const char* name = Core::atomText(Mox::nameValue(object));
      // The bytes of a name are taken as UTF-8 if they pass as such; the caller's form is only the
      // fallback.
      return newText(name, IsUTF8(name) ? CHSText::Form(CHSText::kUTF8) : form);
    }
    case kMoxStream: {
      const std::string data = HostStream(Mox::openStream(object, kMoxStreamText)).readToEnd();
      // A stream without data gives no text at all, unlike the default case, which gives an empty
      // one.
      return data.empty() ? nullptr : newText(data, form);
    }
    default:
      return HSExtra::newText();
  }
}

void stripEnd(std::u16string& units) {
  // base() of the reverse iterator points just behind the last unit that is not white space. In a
  // text of nothing but white space that is the beginning, so everything goes.
  units.erase(std::find_if_not(units.rbegin(), units.rend(), miUCSIsSpace).base(), units.end());
}

// The digits of the scripts that have their own, by their zero.
bool isScriptZero(char32_t character) {
  constexpr std::array<char32_t, 20> kZeros{0x30,  0x660, 0x6F0, 0x966, 0x9E6, 0xA66,  0xAE6,  0xB66,  0xBE6,  0xC66,
                                            0xCE6, 0xD66, 0xE50, 0xED0, 0xF20, 0x1040, 0x1368, 0x17E0, 0x1810, 0xFF10};
  return std::find(kZeros.begin(), kZeros.end(), character) != kZeros.end();
}

// Tamil and Ethiopic are written without a zero of their own.
bool hasZeroDigit(char32_t zero) { return zero != 0xBE6 && zero != 0x1368; }

char32_t convertDigit(char16_t digit, char32_t fromZero, char32_t toZero) {
  if (digit != fromZero) return digit + toZero - fromZero;
  // A target script without a zero gets the ASCII one: ASCII 10 turned into Tamil becomes U+0BE7
  // followed by 0.
  return hasZeroDigit(toZero) ? toZero : U'0';
}

}  // namespace

// --- Making one --------------------------------------------------------------------------------

CHSText::CHSText() : text_(HSExtra::newText()) {}
CHSText::CHSText(std::string_view utf8) : CHSText(utf8, kUTF8) {}
CHSText::CHSText(std::u16string_view units) : text_(newText(units)) {}
CHSText::CHSText(std::string_view bytes, Form form) : text_(newText(bytes, form)) {}
CHSText::CHSText(HSText text) : text_(copyOf(text)) {}
CHSText::CHSText(MoxObj object, Form form) : text_(textOfObject(object, form)) {}
CHSText::CHSText(const CHSText& other) : text_(copyOf(other.text_)) {}

CHSText CHSText::adopt(HSText text) noexcept {
  // Starts without a text, so there is nothing to destroy when the handle is put in. From here on
  // the result owns it, and the caller must not destroy it.
  CHSText result(nullptr);
  result.text_ = text;
  return result;
}

CHSText& CHSText::operator=(const CHSText& other) {
  if (this != &other) set(other.text_);
  return *this;
}

CHSText& CHSText::operator=(CHSText&& other) noexcept {
  // The old text ends up in the local and is destroyed with it. Moving a text onto itself keeps
  // it, since it goes out to the local and comes back.
  CHSText taken(std::move(other));
  swap(*this, taken);
  return *this;
}

HSText CHSText::ensure() {
  if (!text_) text_ = HSExtra::newText();
  return text_;
}

// --- Replacing the content ---------------------------------------------------------------------

void CHSText::set(std::string_view bytes, Form form) { *this = CHSText(bytes, form); }
// The copy is made before the old text is destroyed, so a handle to this very text may be passed.
void CHSText::set(HSText text) { *this = CHSText(text); }

void CHSText::set(StrIDS id) {
  if (!gLocalizedText) raiseHostError(kErrorBadState);
  gLocalizedText(id, ensure());
}

void CHSText::registerLocalizedText(LocalizedText* fill) { gLocalizedText = fill; }

void CHSText::erase() noexcept {
  // release() clears the member first, so a second erase() or the destructor finds nothing left to
  // destroy.
  if (text_) HSExtra::destroyText(release());
}

// --- Reading -----------------------------------------------------------------------------------

bool CHSText::isEmpty() const { return !text_ || HSExtra::isEmptyText(text_); }

std::string CHSText::getString(Form form) const {
  if (isEmpty()) return {};
  switch (form.type) {
    case kScript:
      return HSExtra::scriptBytes(text_, form.script);
    case kEncoded:
    case kPlatform:
    case kViewerLanguage:
      return HSExtra::encodedBytes(text_, encodingOf(form));
    case kUTF8:
      // Inside the class, plain kUTF8 would be the enumerator of encodingType; the colons select
      // the host's constant.
      return takeHostString(static_cast<char*>(HSExtra::copyUnicode(text_, ::kUTF8)));
    case kMarkedUTF16:
      return "\xFE\xFF" + BigEndianFromUTF16(units());
    case kPDText:
      break;
  }
  int32_t length = 0;
  const HostBlock<char> bytes(HSExtra::copyPDText(text_, &length));
  return {bytes.get(), std::size_t(length)};
}

std::u16string_view CHSText::units() const {
  return text_ ? std::u16string_view(HSExtra::textUnits(text_)) : std::u16string_view();
}

char16_t CHSText::operator[](std::size_t index) const {
  const std::u16string_view all = units();
  return index < all.size() ? all[index] : u'\0';
}

int32_t CHSText::valueAsHSInt32() const {
  const std::string digits = utf8();
  // Numbers out of range stop at the limits: 3000000000 gives 2147483647. A text without leading
  // digits gives 0.
  return static_cast<int32_t>(std::clamp<long>(std::strtol(digits.c_str(), nullptr, 10), INT32_MIN, INT32_MAX));
}

HSAtom CHSText::getHSAtom() const {
  return isEmpty() ? kNoAtom : atomOfForeignWord(getString(kViewerLanguage).c_str());
}

// PDText begins with FE FF only when PDFDocEncoding does not suffice. An empty text counts as
// encodable.
bool CHSText::canPDEncode() const { return !getString(kPDText).starts_with("\xFE\xFF"); }

HSEncoding CHSText::getBestEncoding() const {
  return isEmpty() ? nullptr : HSExtra::bestEncoding(text_, PDModel::hostEncoding());
}

// --- Comparison and search ---------------------------------------------------------------------

namespace {

template <class Compare>
int32_t compareHolders(HSText a, HSText b, const Compare& compare) {
  // The host compares only when both texts exist. Otherwise the difference decides: 0 - 1 puts no
  // text before any text, and 0 - 0 makes two missing ones equal.
  if (!a || !b) return int32_t(a != nullptr) - int32_t(b != nullptr);
  return compare(a, b);
}

}  // namespace

int32_t CHSText::compare(const CHSText& other) const {
  return compareHolders(text_, other.text_, HSExtra::compareTexts);
}

std::ptrdiff_t CHSText::find(const CHSText& other) const {
  if (!text_ || !other.text_) return -1;
  const std::size_t at = units().find(other.units());
  return at == std::u16string_view::npos ? -1 : std::ptrdiff_t(at);
}

// --- Changing ----------------------------------------------------------------------------------

CHSText& CHSText::operator+=(const CHSText& other) {
  if (other.isEmpty()) return *this;
  if (!text_) return *this = other;
  // Appending a text to itself goes through a copy, so that the host never reads from the object
  // it is extending.
  if (this == &other) return *this += CHSText(other);
  HSExtra::appendText(text_, other.text_);
  return *this;
}

void CHSText::replace(const CHSText& pattern, const CHSText& replacement) {
  if (!text_ || pattern.isEmpty()) return;
  // Without a replacement text an empty one is passed, which removes the occurrences. The
  // temporary lives until the call is over.
  HSExtra::replaceText(text_, pattern.text_, replacement.text_ ? replacement.text_ : CHSText().get());
}

void CHSText::replaceDigits(char32_t fromZero, char32_t toZero) {
  if (isEmpty() || fromZero == toZero || !isScriptZero(fromZero) || !isScriptZero(toZero)) return;
  // For a script without a zero the range starts at its digit one, so the code point that only
  // names the script stays as it is. From U+0030 to U+0660, the digit 3 (U+0033) becomes U+0663.
  const char32_t lowest = hasZeroDigit(fromZero) ? fromZero : fromZero + 1;
  std::u16string result(units());
  for (char16_t& unit : result)
    if (unit >= lowest && unit <= fromZero + 9) unit = static_cast<char16_t>(convertDigit(unit, fromZero, toZero));
  *this = CHSText(result);
}

void CHSText::stripSpaces(bool everywhere) {
  std::u16string result(units());
  if (everywhere) {
    std::erase_if(result, miUCSIsSpace);
  } else {
    stripEnd(result);
    result.erase(result.begin(), std::find_if_not(result.begin(), result.end(), miUCSIsSpace));
  }
  *this = result.empty() ? CHSText(nullptr) : CHSText(result);
}

void CHSText::normalizeEndOfLineFast() {
  const auto isLineEnd = [](char16_t unit) { return unit == u'\r' || unit == u'\n'; };
  const std::u16string_view all = units();
  // Without a CR there is nothing to change. This also returns for a missing text, so text_ is not
  // null further down.
  if (std::none_of(all.begin(), all.end(), [](char16_t unit) { return unit == u'\r'; })) return;
  std::u16string result;
  result.reserve(all.size());
  for (std::size_t at = 0; at < all.size(); ++at) {
    result += isLineEnd(all[at]) ? u'\n' : all[at];
    // Two different line ends in a row are one pair, two equal ones are two lines: CR LF CR LF
    // becomes two LF, and so does CR CR.
    const bool isPair = at + 1 < all.size() && isLineEnd(all[at]) && isLineEnd(all[at + 1]) && all[at] != all[at + 1];
    if (isPair) ++at;
  }
  HSExtra::setUnicodeBytes(text_, result.data(), kUTF16Host, static_cast<int32_t>(result.size() * sizeof(char16_t)));
}

// --- Taking it apart ---------------------------------------------------------------------------

std::size_t CHSText::snarf(std::size_t start, const CHSText& open, const CHSText& close, CHSText& field) const {
  constexpr std::size_t kNone = std::u16string_view::npos;
  const std::u16string_view all = units();
  // A start at or beyond the end finds nothing, even with an empty opening delimiter. A loop that
  // passes each answer back in as the next start thus ends with 0.
  std::size_t begin = start < all.size() ? all.find(open.units(), start) : kNone;
  if (begin == kNone) {
    field.erase();
    return 0;
  }
  begin += open.charLen();
  const std::size_t closing = close.isEmpty() ? kNone : all.find(close.units(), begin);
  const std::size_t next = closing == kNone ? all.size() : closing + close.charLen();
  field = CHSText(all.substr(begin, closing == kNone ? kNone : closing - begin));
  // In "a[b]c" with "[" and "]" from 0, begin is 2 and closing 3, so the field is "b" and the
  // answer 4.
  return next;
}

bool CHSText::snarfEntry(std::size_t& position, CHSText& entry) const {
  const std::u16string_view all = units();
  std::u16string taken;
  bool inQuotes = false;
  while (position < all.size() && miUCSIsSpace(all[position])) ++position;
  // Only a comma outside quotes ends the entry. The quotes themselves are dropped, and a backslash
  // works inside them too. From "a, b", c with its quotes, the first call takes a, b and leaves
  // the position at 7; the second takes c.
  for (; position < all.size() && (inQuotes || all[position] != u','); ++position) {
    if (all[position] == u'"') {
      inQuotes = !inQuotes;
    } else if (all[position] != u'\\') {
      taken += all[position];
    } else if (position + 1 < all.size()) {
      taken += all[++position];
    }
  }
  if (position < all.size()) ++position;  // the comma
  stripEnd(taken);
  entry = taken.empty() ? CHSText(nullptr) : CHSText(taken);
  // An empty entry between two commas gives false as well, so a caller that wants the entries
  // behind it has to compare the position with the length.
  return !taken.empty();
}

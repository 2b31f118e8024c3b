/*
 * Wraps an _EStrRec as a value that can also be null, and leaves the work on characters to the
 * EStr functions. Incoming UTF-8 and UTF-16 are passed through the choose encoding, so two texts
 * may be stored in different encodings; hashing, appending and replacing bring them together where
 * needed. The orders for maps do not: apart from numbers they compare encoding and bytes. Null is
 * dealt with here, mostly before a record is handed on.
 */
#include "plugin/core/text/CEStr.h"

#include <algorithm>
#include <memory>
#include <tuple>

#include "plugin/core/text/TextEncoding.h"

namespace {

bool isDigit(char c) { return c >= '0' && c <= '9'; }

// An empty text is no number, and neither are digits stored in an encoding other than pdfDoc.
bool isNumberKey(ConstEStr key) {
  const std::string_view text = key->bytes();
  return !text.empty() && isDigit(text[0]) && key->encoding() == EStrEncoding::pdfDoc &&
         std::all_of(text.begin(), text.end(), isDigit);
}

// Any number of digits: the longer number is the larger one. "07" and "7" are two names all the same.
bool isLessNumber(std::string_view a, std::string_view b) {
  const auto numberIn = [](std::string_view text) {
    return text.substr(std::min(text.find_first_not_of('0'), text.size()));
  };
  // "10" comes after "9" because it is longer, without any conversion that could overflow. "07"
  // and "7" tie on length and digits, and the full text decides: "07" first. A text of zeros only
  // leaves nothing and is the smallest.
  const std::string_view left = numberIn(a), right = numberIn(b);
  return std::tuple(left.size(), left, a) < std::tuple(right.size(), right, b);
}

// Compares by bytes, as CEStrLessNumbersFirst compares words: one map must not have two orders.
bool isLessByEncoding(ConstEStr a, ConstEStr b) {
  return a->encoding() != b->encoding() ? a->encoding() < b->encoding() : a->bytes() < b->bytes();
}

// No text comes first in every order.
template <class Less>
bool isLessWithNullFirst(const CEStr& a, const CEStr& b, Less less) {
  // When both are null neither is less, as a strict order requires.
  return a.isNull() || b.isNull() ? a.isNull() && !b.isNull() : less(a.get(), b.get());
}

}  // namespace

// --- Making one ----------------------------------------------------------------------------------

CEStr::CEStr(const char* utf8) : CEStr() {
  // A null pointer gives the same as the default constructor.
  if (utf8) *this = CEStr(std::string_view(utf8));
}

CEStr::CEStr(std::string_view utf8) {
  // ASCII goes in as pdfDoc without conversion. Other valid UTF-8 is stored as such and then
  // converted; bytes that are neither go to the constructor below with choose.
  if (IsASCII(utf8)) {
    record_.set(utf8, EStrEncoding::pdfDoc);
  } else if (IsUTF8(utf8)) {
    record_.set(utf8, EStrEncoding::host);
    EStrSetEncoding(&record_, EStrEncoding::choose);
  } else {
    *this = CEStr(utf8, EStrEncoding::choose);
  }
}

CEStr::CEStr(std::u16string_view units) {
  // The bytes get the mark FE FF and big-endian order before they are labelled utf16; the choice
  // of the final encoding starts from there.
  record_.set("\xFE\xFF" + BigEndianFromUTF16(units), EStrEncoding::utf16);
  EStrSetEncoding(&record_, EStrEncoding::choose);
}

CEStr::CEStr(std::string_view bytes, EStrEncoding encoding) {
  EStrSetBytesWithSize(&record_, bytes.data(), encoding, int32_t(bytes.size()));
  // Bytes of UTF-8 are not kept as they came, for the reason given at the assignment below.
  if (encoding == EStrEncoding::host) EStrSetEncoding(&record_, EStrEncoding::choose);
}

CEStr::CEStr(HSText text) : CEStr(text ? adopt(EStrNewFromHSText(text)) : CEStr()) {}

CEStr CEStr::adopt(EStr text) {
  // Takes over the record: it is copied into the result and deleted on return, even when copying
  // raises. The caller must not use the pointer afterwards.
  const std::unique_ptr<_EStrRec> record(text);
  return CEStr(text);
}

CEStr& CEStr::operator=(ConstEStr text) {
  if (!text) return *this = CEStr();
  record_ = *text;
  // Bytes of UTF-8 are no characters; what counts characters needs them in another form.
  if (record_.encoding() == EStrEncoding::host) EStrSetEncoding(&record_, EStrEncoding::choose);
  return *this;
}

// Gives the EStr functions a record to write into; a null text turns into an empty one first.
EStr CEStr::ensure() {
  if (isNull()) record_ = _EStrRec();
  return &record_;
}

// --- Reading -------------------------------------------------------------------------------------

std::string CEStr::utf8() const { return isNull() ? std::string() : *EStrGetBytesIn(get(), EStrEncoding::host); }

std::u16string CEStr::utf16() const { return EStrGetUnits(get()); }

// Converts a copy, so this text keeps its encoding.
std::string CEStr::pdfText() const { return std::string(CEStr(*this).setEncoding(EStrEncoding::choose).bytes()); }

// --- Comparison ----------------------------------------------------------------------------------

int32_t CEStr::compare(const CEStr& other) const {
  // Two nulls give 0, null against a text -1, a text against null 1.
  if (isNull() || other.isNull()) return int32_t(other.isNull()) - int32_t(isNull());
  return EStrCmp(get(), other.get());
}

int32_t CEStr::compareIgnoringCase(const CEStr& other) const {
  if (isNull() || other.isNull()) return int32_t(other.isNull()) - int32_t(isNull());
  return EStrICmp(get(), other.get());
}

bool operator==(const CEStr& a, const CEStr& b) { return a.compare(b) == 0; }

std::size_t std::hash<CEStr>::operator()(const CEStr& text) const {
  if (text.isNull()) return 0;
  if (text.encoding() == EStrEncoding::pdfDoc) return EStrHash(text.get());
  // One text can be held in several encodings; hashing it in the chosen one lets these forms share
  // a hash. A pdfDoc text is hashed without a copy.
  return EStrHash(CEStr(text).setEncoding(EStrEncoding::choose).get());
}

bool CEStrLessNumbersFirst::isLess(const CEStr& a, const CEStr& b) {
  return isLessWithNullFirst(a, b, EStrLessNumbersFirst());
}

// Numbers come first, by value; the rest follow by encoding and then bytes. Both pointers must be
// set, since null is sorted out only in CEStrLessNumbersFirst.
bool EStrLessNumbersFirst::operator()(ConstEStr a, ConstEStr b) const {
  const bool aIsNumber = isNumberKey(a), bIsNumber = isNumberKey(b);
  if (aIsNumber && bIsNumber) return isLessNumber(a->bytes(), b->bytes());
  return aIsNumber || bIsNumber ? aIsNumber : isLessByEncoding(a, b);
}

// Not an alphabetical order: the encoding counts before the bytes, so one text in two encodings
// makes two keys.
bool CEStrLess::operator()(const CEStr& a, const CEStr& b) const { return isLessWithNullFirst(a, b, isLessByEncoding); }

bool CEStrLessWithHash::operator()(const CEStr& a, const CEStr& b) const {
  return isLessWithNullFirst(a, b, [](ConstEStr a, ConstEStr b) {
    // Texts whose hashes collide are still told apart by encoding and bytes, and so remain
    // separate keys.
    return EStrHash(a) != EStrHash(b) ? EStrHash(a) < EStrHash(b) : isLessByEncoding(a, b);
  });
}

// --- Search --------------------------------------------------------------------------------------

int32_t CEStr::indexOf(char16_t character) const { return isNull() ? -1 : EStrIndexOf(get(), character, true); }

int32_t CEStr::lastIndexOf(char16_t character) const { return isNull() ? -1 : EStrIndexOf(get(), character, false); }

int32_t CEStr::find(const CEStr& needle) const { return isNull() ? -1 : EStrFindStr(get(), needle.get(), 0); }

// An empty start fits every text, null included.
bool CEStr::startsWith(const CEStr& start) const { return start.isEmpty() || substr(0, start.charLen()) == start; }

// --- Changing ------------------------------------------------------------------------------------

CEStr& CEStr::operator+=(const CEStr& other) {
  if (other.isNull()) return *this;
  // An empty text takes over the other one together with its encoding.
  if (isEmpty()) return *this = other;
  if (other.record_.encoding() == record_.encoding()) {
    record_.append(other.record_.characters());
  } else {
    // Bytes of two encodings cannot stand in one record, so both sides go to UTF-16; the other one
    // is converted as a copy.
    EStrSetEncoding(&record_, EStrEncoding::utf16);
    record_.append(CEStr(other).setEncoding(EStrEncoding::utf16).record_.characters());
  }
  return *this;
}

CEStr CEStr::substr(int32_t start, int32_t count) const {
  CEStr part;
  if (!isNull()) EStrSubstr(part.ensure(), get(), start, count);
  return part;
}

CEStr& CEStr::truncate(int32_t count) {
  if (!isNull()) EStrTrunc(&record_, count);
  return *this;
}

CEStr& CEStr::replace(const CEStr& search, const CEStr& replacement) {
  // Without a match the text also keeps its encoding.
  if (find(search) < 0) return *this;
  // A text in one byte a character becomes UTF-16 when the replacement needs it.
  if (!replacement.isNull() && !EStrGetBytesIn(replacement.get(), encoding())) setEncoding(EStrEncoding::utf16);
  // A null replacement becomes an empty text, which removes what was found. ensure works on a
  // copy, so the caller's replacement stays null.
  EStrReplace(&record_, search.get(), CEStr(replacement).ensure());
  return *this;
}

CEStr& CEStr::strip() {
  if (!isNull()) EStrStrip(&record_);
  return *this;
}

CEStr& CEStr::setEncoding(EStrEncoding encoding) {
  if (!isNull()) EStrSetEncoding(&record_, encoding);
  return *this;
}

// --- Taking it apart -----------------------------------------------------------------------------

std::vector<CEStr> split(const CEStr& text, const CEStr& separators) {
  if (text.isNull()) return {};
  std::vector<CEStr> pieces = EStrSplit(text.get(), separators.get());
  // With a comma as separator, "a, b" gives "a" and "b" without the blank.
  for (CEStr& piece : pieces) piece.strip();
  return pieces;
}

std::pair<CEStr, CEStr> ParseQName(const CEStr& name) {
  const int32_t colon = name.lastIndexOf(u':');
  // The local name comes first, the prefix second: "a:b" gives {"b", "a"}, and "a:b:c" splits at
  // the last colon. Without a colon the index is -1, so the name starts at 0 and max makes the
  // prefix zero characters long.
  return {name.substr(colon + 1), name.substr(0, std::max(colon, 0))};
}

// A text together with the encoding that its bytes are in.
//
// Names, keys, comment texts and messages travel as EStr. The bytes stay as they came; they are
// converted only where somebody asks. New code holds a text in a CEStr (CEStr.h), which does all
// of this as a value; the functions here serve where a record is handed on by pointer.
//
// A character is a UTF-16 unit of a UTF-16 text and a byte of any other. Indexes and counts are in
// characters, from 0, and leave out the mark that begins a UTF-16 text.
#pragma once

#include <algorithm>
#include <cstdint>
#include <initializer_list>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "host/api/HostTypes.h"
#include "resources/StrIDS.h"

class CEStr;
enum StrIDS : int32_t;  // numbers of the program's localized strings

enum class EStrEncoding : int16_t {
  host = 0,    // UTF-8: what the host takes and gives
  pdfDoc = 1,  // PDFDocEncoding, one byte a character
  utf16 = 2,   // UTF-16 big-endian behind the mark FE FF
  choose = 3,  // for bytes that come in: utf16 when they begin with FE FF, else pdfDoc;
               // as a target: pdfDoc when it has every character, else utf16
  shiftJIS = 4,
  firstScript = 5,          // 5 to 16 name scripts, for the choice of a font
  lastScript = 16,          // the last of them
  bestScript = 17,          // as a target: the script that suits the text
  utf16WithLanguages = 18,  // utf16 whose language escapes stay in the text
};

constexpr bool IsUTF16(EStrEncoding encoding) {
  return encoding == EStrEncoding::utf16 || encoding == EStrEncoding::utf16WithLanguages;
}

class _EStrRec;
using EStr = _EStrRec*;
using ConstEStr = const _EStrRec*;

// --- Making and ending records ---------------------------------------------------------------
// The caller ends each new record with EStrDelete. Bytes given without a size end at their first
// zero byte, or at the first zero unit when they begin with FE FF.
EStr EStrNewImpl(const char* bytes, EStrEncoding encoding);
EStr EStrCopyImpl(ConstEStr text);  // null gives null
EStr EStrNewFromIDImpl(StrIDS id);
EStr EStrNewFromMoxObjImpl(MoxObj object);
EStr EStrNewFromHSText(HSText text);
EStr EStrNewFromHSUns16WithLen(const char16_t* units, int32_t sizeInBytes);

void EStrDeleteSecure(EStr text);  // leaves no trace of it in memory: for passwords

// --- Replacing the text ------------------------------------------------------------------------
// All functions that change a text return it. Bytes that lack the mark FE FF are never taken for UTF-16.
EStr EStrSetBytes(EStr text, const char* bytes, EStrEncoding encoding);
EStr EStrSetBytesWithSize(EStr text, const char* bytes, EStrEncoding encoding, int32_t size);
EStr EStrSetUCSBytesWithSize(EStr text, const char* bigEndianUnits, int32_t sizeInBytes);
EStr EStrSetHostEndianUCSBytesWithSize(EStr text, const char16_t* units, int32_t sizeInBytes);
EStr EStrAssign(EStr text, ConstEStr source);
EStr EStrSetBytesFromID(EStr text, StrIDS id);
// Numbers, names and strings as they read; the data of a stream; "<<dict>>" and "[array]".
EStr EStrSetBytesFromMoxObj(EStr text, MoxObj object);
[[gnu::format(printf, 2, 3)]] EStr EStrPrintf(EStr text, const char* format, ...);  // at most 4096 bytes

// --- Appending ---------------------------------------------------------------------------------
EStr EStrCat(EStr text, const char* bytes);  // must be in the text's encoding; a mark is left out
EStr EStrCatEStr(EStr text, std::initializer_list<ConstEStr> sources);  // up to a null; none when the first is empty
EStr EStrCatChar(EStr text, char16_t character);
EStr EStrInsertChar(EStr text, char16_t character, int32_t index);

// --- Looking at it -----------------------------------------------------------------------------
bool EStrIsNull(ConstEStr text);                     // null or without characters
const char* EStrGetBytes(ConstEStr text);            // with the mark; ends with two zero bytes; null for null
int32_t EStrGetLen(ConstEStr text);                  // in bytes, with the mark
int32_t EStrGetCharLen(ConstEStr text);              // in characters
char16_t EStrCharAt(ConstEStr text, int32_t index);  // in Unicode; 0 outside the text
EStrEncoding EStrGetEncoding(ConstEStr text);
uint16_t EStrGetLanguage(ConstEStr text);  // 'en' is 0x656E; 0 when unknown
uint16_t EStrGetCountry(ConstEStr text);
std::u16string EStrGetUnits(ConstEStr text);  // in Unicode, without the mark
uint32_t EStrHash(ConstEStr text);            // of the bytes, never 0, kept until the text changes

// --- Encodings ---------------------------------------------------------------------------------
// Characters that the target lacks become bullets, U+2022.
void EStrSetEncoding(EStr text, EStrEncoding target);
EStr EStrCopySetEncodingImpl(ConstEStr text, EStrEncoding target);  // a new record; null gives null
// The text's bytes in the target encoding; no result when that lacks one of its characters.
std::optional<std::string> EStrGetBytesIn(ConstEStr text, EStrEncoding target);
EStrEncoding EStrGetBestQSEEncoding(ConstEStr text);
EStrEncoding EStrGetBestEncodingWithPref(ConstEStr text, EStrEncoding preferred);
HSEncoding ConvertEncodingToPtfm(EStrEncoding encoding);
EStrEncoding ConvertPtfmToEncoding(HSEncoding encoding);
// The encoding for a font of that kind (FontKind), and back. Several kinds share one.
int32_t QSEToFontType(EStrEncoding encoding);
EStrEncoding FontTypeToQSE(int32_t fontType);
// To the host's encoding, or to UTF-16 for the script numbers 32 and -1, which stand for none.
void EStrSetEncodingWithPDScript(EStr text, int32_t script);
EStr EStrIffyCharsToCharEntities(EStr text);            // to ASCII, with "&lt;" and "&#233;" for the rest
EStr EStrCollapseCountryAndLanguageEscapes(EStr text);  // takes "\33enUS\33" out of the text and notes it
bool IsUIMirrored();                                    // the viewer's windows are laid out right to left

// --- Comparison: negative, 0 or positive ---------------------------------------------------------
int32_t EStrCmp(ConstEStr a, ConstEStr b);        // the characters, whatever the encodings
int32_t EStrICmp(ConstEStr a, ConstEStr b);       // the same without regard to case
int32_t EStrCmpStrict(ConstEStr a, ConstEStr b);  // texts in different encodings differ; UTF-16 comes last
// Groups texts by the encoding that suits them: the preferred one if it does, else that of their script.
int32_t EStrLexicalCmp(ConstEStr a, ConstEStr b, EStrEncoding preferred);

// --- Search: an index, or -1 ---------------------------------------------------------------------
int32_t EStrIndexOf(ConstEStr text, char16_t character, bool forward);
int32_t EStrIndexOfStartAt(ConstEStr text, char16_t character, int32_t start, bool forward);
int32_t EStrFindStr(ConstEStr text, ConstEStr needle, int32_t start);

// --- Editing -------------------------------------------------------------------------------------
EStr EStrSubstr(EStr result, ConstEStr source, int32_t start, int32_t count);  // count -1: all the rest
EStr EStrTrunc(EStr text, int32_t count);                                      // keeps that many characters
EStr EStrReplace(EStr text, ConstEStr search, ConstEStr replacement);
EStr EStrRemoveCharAt(EStr text, int32_t index);
EStr EStrReplaceDigits(EStr text, char32_t zeroDigit);  // "0" to "9" become the digits of another script
EStr EStrStrip(EStr text);                              // white space at both ends

// --- Splitting -----------------------------------------------------------------------------------
// Each character of the delimiter text ends a piece. As many characters as the delimiter text has are
// skipped there: "a, b" split by ", " gives "a" and "b". No empty piece follows a last delimiter.
std::vector<CEStr> EStrSplit(ConstEStr text, ConstEStr delimiters);
// Exactly that many pieces: the last holds all the rest, missing ones are empty. 0 means no limit.
std::vector<CEStr> EStrSplitNum(ConstEStr text, ConstEStr delimiters, int32_t count);
std::vector<CEStr> EStrSplitKeep(ConstEStr text, ConstEStr delimiters);  // pieces end with their delimiter

// --- Host texts and PDF objects ------------------------------------------------------------------
HSText HSTextFromEStr(ConstEStr text);  // a new one, empty for null; the caller destroys it
void EStrMoxDictPut(MoxObj dictionary, HSAtom key, ConstEStr text);
EStr EStrMoxDictGet(MoxObj dictionary, HSAtom key);  // null when there is no string; never raises

// The record itself. A short text lies inside it, so that copying one allocates nothing.
class _EStrRec {
 public:
  _EStrRec() = default;  // empty, in PDFDocEncoding
  // The bytes as they are, mark included.
  _EStrRec(std::string_view bytes, EStrEncoding encoding) { set(bytes, encoding); }
  _EStrRec(const _EStrRec&) = default;
  _EStrRec(_EStrRec&& other) noexcept { swap(other); }
  _EStrRec& operator=(_EStrRec other) noexcept {
    swap(other);
    return *this;
  }
  void swap(_EStrRec& other) noexcept {
    buffer_.swap(other.buffer_);
    std::swap(hash_, other.hash_);
    std::swap(encoding_, other.encoding_);
    std::swap(language, other.language);
    std::swap(country, other.country);
  }

  std::string_view bytes() const { return {buffer_.data(), buffer_.size() - 1}; }
  std::string_view characters() const { return bytes().substr(markSize()); }  // the bytes without the mark
  std::size_t markSize() const { return isUTF16() && buffer_.size() > 2 ? 2 : 0; }
  std::size_t characterSize() const { return isUTF16() ? 2 : 1; }
  int32_t length() const { return int32_t(characters().size() / characterSize()); }
  const char* c_str() const { return buffer_.c_str(); }
  EStrEncoding encoding() const { return encoding_; }
  bool isUTF16() const { return IsUTF16(encoding_); }
  uint32_t hash() const { return hash_ != 0 ? hash_ : hash_ = hashOf(bytes()); }

  void set(std::string_view bytes, EStrEncoding encoding) {
    buffer_.reserve(bytes.size() + 1);
    buffer_.assign(bytes).push_back('\0');
    hash_ = 0;
    encoding_ = encoding;
  }
  void relabel(EStrEncoding encoding) { encoding_ = encoding; }
  void append(std::string_view bytes) { replace(buffer_.size() - 1, 0, bytes); }
  void replace(std::size_t position, std::size_t size, std::string_view bytes) {  // byte positions
    buffer_.replace(position, std::min(size, buffer_.size() - 1 - position), bytes);
    hash_ = 0;
  }
  void wipe();  // overwrites the memory, then the text is empty

  uint16_t language = 0;
  uint16_t country = 0;

 private:
  static uint32_t hashOf(std::string_view bytes);

  // The text and one zero byte. With the string's own there are two, which end a UTF-16 text.
  std::string buffer_ = std::string(1, '\0');
  mutable uint32_t hash_ = 0;  // 0: not known yet
  EStrEncoding encoding_ = EStrEncoding::pdfDoc;
};

/*
 * Makes, fills, copies, extends and wipes text records. Bytes that replace a text pass through
 * setView, which settles the encoding by the mark and then has a language escape at the start
 * taken out; null input leaves an empty text instead. The functions that append whole texts first
 * convert the addition to the encoding of the receiving text, so that a record holds one encoding
 * throughout. A new record stays in a unique_ptr until it is filled, and then belongs to the
 * caller.
 */
#include <strings.h>

#include <algorithm>
#include <cstdarg>
#include <cstdio>
#include <memory>

#include "plugin/core/HostExceptions.h"
#include "plugin/core/text/CEStr.h"
#include "plugin/core/text/EStr.h"
#include "plugin/core/text/TextEncoding.h"
#include "plugin/core/text/miText.h"

using namespace std::literals;

namespace {

constexpr std::string_view kMark = "\xFE\xFF"sv;

// The encoding that these bytes really can be in.
EStrEncoding encodingOf(std::string_view bytes, EStrEncoding told) {
  // A claim of utf16 counts only with the mark. Otherwise markSize() would take the first two
  // characters' bytes for a mark: 41 42 told as utf16 becomes the pdfDoc text "AB".
  if (told != EStrEncoding::choose && told != EStrEncoding::utf16) return told;
  return bytes.starts_with(kMark) ? EStrEncoding::utf16 : EStrEncoding::pdfDoc;
}

std::string_view viewOf(const char* bytes) { return {bytes, std::size_t(miStrlen(bytes))}; }

EStr setEmpty(EStr text, EStrEncoding encoding) {
  // An empty UTF-16 text still holds its mark. Without it, the first unit appended later would be
  // counted as the mark.
  text->set(IsUTF16(encoding) ? kMark : ""sv, encoding);
  return text;
}

EStr setView(EStr text, std::string_view bytes, EStrEncoding encoding) {
  // set() leaves language and country alone, so the old ones stay unless the new bytes begin with
  // an escape.
  text->set(bytes, encodingOf(bytes, encoding));
  return EStrCollapseCountryAndLanguageEscapes(text);
}

void requireSize(int32_t size) {
  // A negative size would become a huge std::size_t in the casts of the callers. They check before
  // they touch the text.
  if (size < 0) raiseHostError(kErrorBadParameter);
}

void appendConverted(EStr text, ConstEStr source) {
  if (source->encoding() == text->encoding()) {
    // characters() leaves out the source's mark, which must not end up in the middle of the text.
    text->append(source->characters());
  } else {
    const std::unique_ptr<_EStrRec> converted(EStrCopySetEncodingImpl(source, text->encoding()));
    text->append(converted->characters());
  }
}

// Bare bytes for a text: UTF-16 when marked, else in the text's own 8-bit encoding, if it has one.
_EStrRec recordOf(const char* bytes, ConstEStr text) {
  const std::string_view view = viewOf(bytes);
  // Unmarked bytes for a UTF-16 text are read as PDFDocEncoding: "AB" is appended there as 00 41
  // 00 42.
  return {view, encodingOf(view, text->isUTF16() || view.starts_with(kMark) ? EStrEncoding::choose : text->encoding())};
}

}  // namespace

// --- Making and ending records -------------------------------------------------------------------

EStr EStrNewImpl(const char* bytes, EStrEncoding encoding) {
  auto text = std::make_unique<_EStrRec>();
  if (bytes) {
    setView(text.get(), viewOf(bytes), encoding);
  } else {
    setEmpty(text.get(), encoding == EStrEncoding::choose ? EStrEncoding::pdfDoc : encoding);
  }
  return text.release();
}

EStr EStrCopyImpl(ConstEStr text) { return text ? new _EStrRec(*text) : nullptr; }

EStr EStrNewFromHSUns16WithLen(const char16_t* units, int32_t sizeInBytes) {
  auto text = std::make_unique<_EStrRec>();
  // Size 0 means no units here, but "up to the first zero unit" in the function called. Passing
  // null keeps it from reading the units.
  EStrSetHostEndianUCSBytesWithSize(text.get(), sizeInBytes != 0 ? units : nullptr, sizeInBytes);
  return text.release();
}

void EStrDeleteSecure(EStr text) {
  if (text) text->wipe();
  delete text;
}

void _EStrRec::wipe() {
  // Growing to the full capacity allocates nothing and brings in the bytes behind the present end,
  // where a longer earlier text may have left its tail. explicit_bzero is not optimized away as a
  // plain memset may be. The assignment after it also drops the hash and the language.
  buffer_.resize(buffer_.capacity());
  explicit_bzero(buffer_.data(), buffer_.size());
  *this = _EStrRec();
}

// --- Replacing the text --------------------------------------------------------------------------

EStr EStrSetBytes(EStr text, const char* bytes, EStrEncoding encoding) {
  // Null with choose gives an empty utf16 text here, but an empty pdfDoc one in EStrNewImpl and
  // EStrSetBytesWithSize. Later appends convert to that encoding.
  if (!bytes) return setEmpty(text, encoding == EStrEncoding::choose ? EStrEncoding::utf16 : encoding);
  return setView(text, viewOf(bytes), encoding);
}

EStr EStrSetBytesWithSize(EStr text, const char* bytes, EStrEncoding encoding, int32_t size) {
  requireSize(size);
  if (!bytes || size == 0) return setEmpty(text, encoding == EStrEncoding::choose ? EStrEncoding::pdfDoc : encoding);
  return setView(text, {bytes, std::size_t(size)}, encoding);
}

EStr EStrSetUCSBytesWithSize(EStr text, const char* bigEndianUnits, int32_t sizeInBytes) {
  requireSize(sizeInBytes);
  std::string bytes(kMark);
  if (bigEndianUnits) {
    // Size 0 means that the units end at the first zero unit.
    bytes.append(bigEndianUnits, std::size_t(sizeInBytes != 0 ? sizeInBytes : miUCSStrlen(bigEndianUnits)));
  }
  return setView(text, bytes, EStrEncoding::utf16);
}

EStr EStrSetHostEndianUCSBytesWithSize(EStr text, const char16_t* units, int32_t sizeInBytes) {
  requireSize(sizeInBytes);
  std::string bytes(kMark);
  if (units) {
    // The size is in bytes, the count in units; an odd last byte is dropped, so 5 bytes give 2
    // units.
    const std::size_t count =
        sizeInBytes != 0 ? std::size_t(sizeInBytes) / 2 : std::char_traits<char16_t>::length(units);
    bytes += BigEndianFromUTF16({units, count});
  }
  return setView(text, bytes, EStrEncoding::utf16);
}

EStr EStrAssign(EStr text, ConstEStr source) {
  *text = *source;
  return text;
}

EStr EStrPrintf(EStr text, const char* format, ...) {
  // Room for 4096 bytes and the zero; vsnprintf cuts off the rest. As the output is built here
  // first, the arguments may point into the text itself. A utf16 text becomes pdfDoc unless the
  // output begins with the mark.
  char bytes[4097];
  va_list arguments;
  va_start(arguments, format);
  std::vsnprintf(bytes, sizeof bytes, format, arguments);
  va_end(arguments);
  return EStrSetBytes(text, bytes, text->encoding());
}

// --- Appending -----------------------------------------------------------------------------------

EStr EStrCat(EStr text, const char* bytes) {
  if (!miStrEmpty(bytes)) {
    const _EStrRec addition = recordOf(bytes, text);
    appendConverted(text, &addition);
  }
  return text;
}

EStr EStrCatEStr(EStr text, std::initializer_list<ConstEStr> sources) {
  if (sources.size() == 0 || !*sources.begin() || (*sources.begin())->bytes().empty()) return text;
  for (ConstEStr source : sources) {
    if (!source) break;
    appendConverted(text, source);
  }
  return text;
}

EStr EStrCatChar(EStr text, char16_t character) { return EStrInsertChar(text, character, text->length()); }

EStr EStrInsertChar(EStr text, char16_t character, int32_t index) {
  if (index < 0) return text;
  const char bytes[] = {char(character >> 8), char(character)};
  const std::size_t size = text->characterSize();
  const auto at = std::size_t(std::min(index, text->length()));
  // An index past the end appends. The character is taken as a code of the text's own encoding:
  // the slice yields both bytes for UTF-16 (00 41) and only the low one (41) for the others.
  text->replace(text->markSize() + at * size, 0, {bytes + sizeof bytes - size, size});
  return text;
}

// --- Looking at it -------------------------------------------------------------------------------

bool EStrIsNull(ConstEStr text) { return !text || text->length() == 0; }
const char* EStrGetBytes(ConstEStr text) { return text ? text->c_str() : nullptr; }
int32_t EStrGetLen(ConstEStr text) { return text ? int32_t(text->bytes().size()) : 0; }
int32_t EStrGetCharLen(ConstEStr text) { return text ? text->length() : 0; }

char16_t EStrCharAt(ConstEStr text, int32_t index) {
  if (!text || index < 0 || index >= text->length()) return 0;
  const char* characters = text->characters().data();
  return text->isUTF16() ? UnitOfBigEndian(characters + 2 * index) : UnitOfPDFDocByte(characters[index]);
}

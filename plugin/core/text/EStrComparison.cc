// Comparison and search.
#include <algorithm>

#include "plugin/core/text/CEStr.h"
#include "plugin/core/text/EStr.h"
#include "plugin/core/text/miText.h"

namespace {

// Decoding to Unicode first lets texts in different encodings compare. Case is folded unit by
// unit, so the length stays the same.
std::u16string foldedUnits(ConstEStr text) {
  std::u16string units = EStrGetUnits(text);
  std::transform(units.begin(), units.end(), units.begin(), &miLowerCase<char16_t>);
  return units;
}

// The position of the characters at or after the start, where bytes alone could match across two units.
std::size_t findCharacters(ConstEStr text, std::string_view needle, int32_t start) {
  const std::string_view characters = text->characters();
  const std::size_t size = text->characterSize();
  // A hit at an odd byte of UTF-16 straddles two units. "A" is 00 41, and in 30 00 41 00 (U+3000
  // U+4100) it matches at byte 1, which is no character, so the search goes on from byte 2.
  std::size_t at = characters.find(needle, std::size_t(start) * size);
  while (at != characters.npos && at % size != 0) at = characters.find(needle, at + 1);
  return at == characters.npos ? at : at / size;
}

// The characters of a text as they would stand in another one; none when that one cannot have them.
std::optional<std::string> charactersFor(ConstEStr text, ConstEStr other) {
  auto bytes = EStrGetBytesIn(text, other->encoding());
  // The mark has to go, since findCharacters looks only behind the mark of the text and would not
  // find it there.
  if (bytes) bytes->erase(0, std::min(bytes->size(), std::size_t(other->isUTF16() ? 2 : 0)));
  return bytes;
}

}  // namespace

int32_t EStrCmp(ConstEStr a, ConstEStr b) {
  // Byte order is unit order in UTF-16, whose high bytes come first, and in the ASCII part of PDFDocEncoding.
  if (a->encoding() == b->encoding()) {
    const std::string_view first = a->bytes(), second = b->bytes();
    // The first differing byte decides. PDFDocEncoding byte 80 is U+2022 and E9 is U+00E9, so byte
    // order would be the reverse of Unicode order; such a pair is compared as units below.
    const auto [x, y] = std::ranges::mismatch(first, second);
    const auto isASCII = [](char byte) { return byte >= ' ' && byte <= '~'; };
    if (a->encoding() != EStrEncoding::pdfDoc || x == first.end() || y == second.end() || (isASCII(*x) && isASCII(*y)))
      return first.compare(second);
  }
  return EStrGetUnits(a).compare(EStrGetUnits(b));
}

int32_t EStrICmp(ConstEStr a, ConstEStr b) { return foldedUnits(a).compare(foldedUnits(b)); }

int32_t EStrCmpStrict(ConstEStr a, ConstEStr b) {
  if (a->encoding() == b->encoding()) return EStrCmp(a, b);
  // By number alone utf16 (2) would come before shiftJIS (4), so it is tested first. The others
  // follow their numbers, and 0 cannot come out for different encodings.
  if (a->encoding() == EStrEncoding::utf16) return 1;
  if (b->encoding() == EStrEncoding::utf16) return -1;
  return a->encoding() > b->encoding() ? 1 : -1;
}

int32_t EStrLexicalCmp(ConstEStr a, ConstEStr b, EStrEncoding preferred) {
  const auto encodingOf = [preferred](ConstEStr text) {
    // Compared as UTF-16, because EStrGetBestQSEEncoding returns the encoding of an 8-bit text
    // other than pdfDoc without looking at its characters.
    const CEStr units = CEStr::adopt(EStrCopySetEncodingImpl(text, EStrEncoding::utf16));
    const bool suits = EStrGetBestEncodingWithPref(units.get(), preferred) == preferred;
    return int32_t(suits ? preferred : EStrGetBestQSEEncoding(units.get()));
  };
  // The groups stand in the order of the encoding numbers: pdfDoc (1) against shiftJIS (4) gives
  // -3. Only texts of one group are compared by their characters.
  const int32_t difference = encodingOf(a) - encodingOf(b);
  return difference != 0 ? difference : EStrCmp(a, b);
}

int32_t EStrIndexOf(ConstEStr text, char16_t character, bool forward) {
  return EStrIndexOfStartAt(text, character, forward ? 0 : text->length() - 1, forward);
}

int32_t EStrIndexOfStartAt(ConstEStr text, char16_t character, int32_t start, bool forward) {
  const int32_t step = forward ? 1 : -1;
  // A start before the text counts as 0 going forward, and one behind it as the last character
  // going backward. A start that already lies past the far end finds nothing.
  for (int32_t index = forward ? std::max(start, 0) : std::min(start, text->length() - 1);
       index >= 0 && index < text->length(); index += step) {
    if (EStrCharAt(text, index) == character) return index;
  }
  return -1;
}

int32_t EStrFindStr(ConstEStr text, ConstEStr needle, int32_t start) {
  // An empty needle is never found, which also keeps EStrReplace from looping without end.
  if (EStrIsNull(needle) || start < 0 || start >= text->length()) return -1;
  // The needle is put into the text's encoding, not the reverse. If that encoding lacks one of its
  // characters, the text cannot contain it.
  const auto characters = charactersFor(needle, text);
  const std::size_t found = characters ? findCharacters(text, *characters, start) : std::string::npos;
  return found == std::string::npos ? -1 : int32_t(found);
}

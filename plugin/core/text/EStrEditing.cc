// Editing and splitting.
#include <algorithm>

#include "plugin/core/text/CEStr.h"
#include "plugin/core/text/EStr.h"
#include "plugin/core/text/TextEncoding.h"
#include "plugin/core/text/miText.h"

namespace {

std::size_t positionOf(ConstEStr text, int32_t index) {
  // The result counts from the start of the buffer, as replace() expects: index 3 is byte 2 + 3 *
  // 2 = 8 in UTF-16 and byte 3 in an 8-bit text.
  return text->markSize() + std::size_t(index) * text->characterSize();
}

std::string_view charactersOf(ConstEStr text, int32_t start, int32_t end) {
  // Indexes must satisfy 0 <= start <= end <= length; substr throws for a start past the end.
  const std::size_t size = text->characterSize();
  return text->characters().substr(std::size_t(start) * size, std::size_t(end - start) * size);
}

// An empty text in the encoding of another.
_EStrRec emptyLike(ConstEStr text) { return {text->bytes().substr(0, text->markSize()), text->encoding()}; }

CEStr pieceOf(ConstEStr text, int32_t start, int32_t end) {
  _EStrRec piece = emptyLike(text);
  piece.append(charactersOf(text, start, end));
  return CEStr(&piece);
}

EStr setUnits(EStr text, std::u16string_view units) {
  // Only for a text that is already UTF-16, since the units are written big-endian behind the mark
  // that stays. replace() cuts npos down to what is there.
  text->replace(text->markSize(), std::string::npos, {});
  text->append(BigEndianFromUTF16(units));
  return text;
}

}  // namespace

// --- Editing -------------------------------------------------------------------------------------

EStr EStrSubstr(EStr result, ConstEStr source, int32_t start, int32_t count) {
  // A start outside the text moves to its nearer end, and the count is then limited to the rest: 5
  // characters with start 3 and count 9 give 2.
  start = std::clamp(start, 0, source->length());
  const int32_t rest = source->length() - start;
  // Built apart from the result, which may be the source itself.
  _EStrRec part = emptyLike(source);
  part.append(charactersOf(source, start, start + (count < 0 ? rest : std::min(count, rest))));
  // The assignment below replaces the whole record, so the result's own language and country are
  // carried over first.
  part.language = result->language;
  part.country = result->country;
  *result = std::move(part);
  return result;
}

EStr EStrTrunc(EStr text, int32_t count) {
  if (count >= 0 && count < text->length()) text->replace(positionOf(text, count), std::string::npos, {});
  return text;
}

EStr EStrReplace(EStr text, ConstEStr search, ConstEStr replacement) {
  const auto soughtBytes = EStrGetBytesIn(search, text->encoding());
  // A search text with a character that this encoding lacks cannot occur, so nothing changes.
  if (!soughtBytes) return text;
  const _EStrRec sought(*soughtBytes, text->encoding());
  _EStrRec inserted = *replacement;
  // The text keeps its encoding; characters of the replacement that it lacks go in as bullets.
  EStrSetEncoding(&inserted, text->encoding());

  _EStrRec result = emptyLike(text);
  int32_t copied = 0;
  // Each search starts behind the last hit, so hits do not overlap and inserted text is not
  // searched again. Replacing "aa" by "b" in "aaa" hits at 0, goes on from 2 and gives "ba".
  for (int32_t at; (at = EStrFindStr(text, &sought, copied)) >= 0; copied = at + sought.length()) {
    result.append(charactersOf(text, copied, at));
    result.append(inserted.characters());
  }
  result.append(charactersOf(text, copied, text->length()));
  *text = std::move(result);
  return text;
}

EStr EStrRemoveCharAt(EStr text, int32_t index) {
  if (index >= 0 && index < text->length()) text->replace(positionOf(text, index), text->characterSize(), {});
  return text;
}

EStr EStrReplaceDigits(EStr text, char32_t zeroDigit) {
  // Digits above U+FFFF would not fit into the single unit that each digit is replaced by.
  if (zeroDigit == 0 || zeroDigit == '0' || zeroDigit > 0xFFFF) return text;
  std::u16string units = EStrGetUnits(text);
  bool isChanged = false;
  for (char16_t& unit : units) {
    if (unit < u'0' || unit > u'9') continue;
    // With zero digit U+0660, "7" becomes U+0667.
    unit = char16_t(zeroDigit + (unit - u'0'));
    isChanged = true;
  }
  if (isChanged) {
    // The conversion must come before setUnits, which needs the mark in place. A text without
    // digits keeps its encoding.
    EStrSetEncoding(text, EStrEncoding::utf16);
    setUnits(text, units);
  }
  return text;
}

EStr EStrStrip(EStr text) {
  const auto isSpace = [text](int32_t index) {
    const char* const character = text->characters().data() + std::size_t(index) * text->characterSize();
    return text->isUTF16() ? miUCSIsSpace(UnitOfBigEndian(character)) : miIsspace(*character);
  };
  int32_t start = 0, end = text->length();
  while (end > 0 && isSpace(end - 1)) --end;
  while (start < end && isSpace(start)) ++start;
  // The end is cut first, while the indexes still hold. For " a " end is 2 and start is 1, which
  // leaves "a"; for nothing but white space both are 0.
  EStrTrunc(text, end);
  text->replace(text->markSize(), std::size_t(start) * text->characterSize(), {});
  return text;
}

// --- Splitting -----------------------------------------------------------------------------------

std::vector<CEStr> EStrSplit(ConstEStr text, ConstEStr delimiters) { return EStrSplitNum(text, delimiters, 0); }

std::vector<CEStr> EStrSplitNum(ConstEStr text, ConstEStr delimiters, int32_t count) {
  const std::u16string delimiting = EStrGetUnits(delimiters);
  const auto wanted = std::size_t(std::max(count, 0));
  std::vector<CEStr> pieces;
  int32_t start = 0;
  // Splitting stops when only the last piece is missing, so that it gets the rest: "a,b,c" with
  // count 2 gives "a" and "b,c". With 0 wanted the condition is never met, as the left side is at
  // least 1.
  for (int32_t at = 0; at < text->length() && pieces.size() + 1 != wanted; ++at) {
    if (delimiting.find(EStrCharAt(text, at)) == delimiting.npos) continue;
    pieces.push_back(pieceOf(text, start, at));
    // The loop adds the last step itself. In "a, b" split by ", " the hit at 1 moves at to 2 and
    // start to 3, where the loop goes on. Start may pass the end of the text; the test below then
    // adds no piece.
    at += int32_t(delimiting.size()) - 1;
    start = at + 1;
  }
  if (start < text->length()) pieces.push_back(pieceOf(text, start, text->length()));
  while (pieces.size() < wanted) pieces.push_back(pieceOf(text, 0, 0));
  return pieces;
}

std::vector<CEStr> EStrSplitKeep(ConstEStr text, ConstEStr delimiters) {
  const std::u16string delimiting = EStrGetUnits(delimiters);
  std::vector<CEStr> pieces;
  int32_t start = 0;
  for (int32_t at = 0; at < text->length(); ++at) {
    if (delimiting.find(EStrCharAt(text, at)) == delimiting.npos) continue;
    // Each delimiter ends a piece of its own: "a,,b" gives "a,", "," and "b".
    pieces.push_back(pieceOf(text, start, at + 1));
    start = at + 1;
  }
  if (start < text->length()) pieces.push_back(pieceOf(text, start, text->length()));
  return pieces;
}

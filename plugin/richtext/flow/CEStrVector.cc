/*
 * Translates between an index into the whole text and a line with a column, by walking the lines
 * from the top and adding or subtracting their lengths. Nothing is kept between calls, so the cost
 * grows with the number of lines. The two functions for offsets settle the line this way, leave
 * the measuring inside it to functions for a single line, and convert the index of the result.
 */
#include "plugin/richtext/flow/CEStrVector.h"

#include <algorithm>

#include "plugin/richtext/flow/EStrWrap.h"

namespace {

bool endsWith(const CEStr& line, char16_t character) {
  return line.charLen() > 0 && line[line.charLen() - 1] == character;
}

// The bool counts as 1: "abc\n" has 4 units with countLF and 3 without.
int32_t lengthOf(const CEStr& line, bool countLF) { return line.charLen() - (!countLF && endsWith(line, u'\n')); }

}  // namespace

LineIndex CEStrVectorGetLineIndexFromIndex(const std::vector<CEStr>& lines, int32_t index, CaretDensity density,
                                           bool crToNextLine) {
  if (index <= 0) return {};
  const int32_t count = int32_t(lines.size());
  for (int32_t line = 0; line < count; ++line) {
    const CEStr& text = lines[std::size_t(line)];
    const int32_t length = text.charLen();
    if (index < length) return {line, index};
    if (index == length) {
      // With the lines "ab\r" and "cd", index 3 is {0, 3} or {1, 0}. Only the density needs a
      // following line; crToNextLine may answer a line equal to the size, so test it before using
      // it as a subscript.
      const bool isNext =
          (density == CaretDensity::kStartOfNextLine && line + 1 < count) || (crToNextLine && endsWith(text, u'\r'));
      return isNext ? LineIndex{line + 1, 0} : LineIndex{line, length};
    }
    index -= length;
  }
  return {count, 0};
}

int32_t CEStrVectorGetIndexFromLineIndex(const std::vector<CEStr>& lines, LineIndex place, bool countLF) {
  if (place.line < 0) return 0;
  int32_t index = 0;
  for (int32_t line = 0; line < int32_t(lines.size()); ++line) {
    const int32_t length = lengthOf(lines[std::size_t(line)], countLF);
    if (line == place.line) return index + std::clamp(place.column, 0, length);
    index += length;
  }
  return index;
}

int32_t CEStrVectorCountLF(const std::vector<CEStr>& lines, int32_t start, int32_t end, bool countLF) {
  int32_t count = 0, index = 0;
  for (const CEStr& line : lines) {
    index += lengthOf(line, countLF);
    // index is now the end of this line, so start is exclusive and end inclusive: for "a\n" and
    // "b\n" with countLF, 2 to 4 gives 1.
    if (endsWith(line, u'\n') && index > start && (end < 0 || index <= end)) ++count;
  }
  return count;
}

TextPosition CEStrVectorGetOffsetFromIndex(const std::vector<CEStr>& lines, PDFont font, int32_t index,
                                           CaretDensity density, bool crToNextLine) {
  const auto [line, column] = CEStrVectorGetLineIndexFromIndex(lines, index, density, crToNextLine);
  if (line >= int32_t(lines.size())) return {.index = index, .width = -kFixedOne};
  TextPosition position = EStrGetOffsetFromIndex(lines[std::size_t(line)], font, column, true);
  position.index = index;
  return position;
}

TextPosition CEStrVectorGetIndexFromOffset(const std::vector<CEStr>& lines, PDFont font, int32_t line, HSFixed offset,
                                           bool dropCR, bool dropLF) {
  // Comes before the range check, so that a line outside gets an index too: 0 for a negative one,
  // the total length for one past the end.
  const int32_t start = CEStrVectorGetIndexFromLineIndex(lines, {line, 0}, !dropLF);
  if (line < 0 || line >= int32_t(lines.size())) return {start, offset, 0};
  const CEStr& text = lines[std::size_t(line)];
  TextPosition position = EStrGetIndexFromOffset(text, font, offset);
  if (position.index == text.charLen()) {
    // At most one unit goes: in "ab\r\n" dropLF leaves index 3, behind the carriage return.
    if (dropCR && endsWith(text, u'\r')) --position.index;
    if (dropLF && endsWith(text, u'\n')) --position.index;
  }
  position.index += start;
  return position;
}

void CEStrVectorSetUCSBytesWithSize(std::vector<CEStr>& lines, std::u16string_view units, int32_t line) {
  if (line < 0) return;
  if (lines.size() <= std::size_t(line)) lines.resize(std::size_t(line) + 1, CEStr(""));
  lines[std::size_t(line)] = CEStr(units);
}

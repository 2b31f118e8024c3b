/*
 * Cuts text into lines of a given width, measures it and finds the places where it may break.
 * wrapFromIndex asks endOfLine for one line after another; that adds up widths until a line end or
 * the first unit that does not fit, and endOfFullLine then goes back to a break that canBreak
 * allows. Widths and line ends come from virtual methods, so a derived class can supply its own.
 * Sums are kept in 64 bits and saturated only when they are returned.
 */
#include "plugin/richtext/wrap/CStringTraverser.h"

#include <algorithm>

#include "plugin/core/geometry/HFFixedNumber.h"
#include "plugin/richtext/wrap/WrapMonitor.h"

// Asks font_, not the parameter, which has been moved from by then. This relies on font_ being
// declared before isJapanese_.
CStringTraverser::CStringTraverser(std::u16string_view text, std::shared_ptr<const MeasuredFont> font)
    : text_(text), font_(std::move(font)), isJapanese_(font_->isJapanese()) {}

// --- Lines --------------------------------------------------------------------------------------------------------

int32_t CStringTraverser::wrapFromIndex(std::vector<std::u16string_view>* lines, HSFixed width, int32_t start,
                                        int32_t maxLines, WrapMonitor* monitor) {
  // The loop ends because endOfLine returns an index behind start whenever text is left.
  start = std::clamp(start, 0, length());
  int32_t count = 0;
  if (monitor) monitor->notifyWrapBegin(start, width);
  const auto isLineLeft = [&] { return start < length() || (text_.empty() && count == 0); };
  while (isLineLeft() && (maxLines == 0 || count < maxLines)) {
    const int32_t end = endOfLine(start, width);
    // The line that reaches the end of the text is not reported.
    if (end < length()) setLineBreak(end - 1);
    if (monitor) {
      const bool goOn = monitor->notifyLineWrap(start, end, count);
      monitor->setLineEnd(start, end, count);
      if (!goOn) {
        monitor->synchronizeLineEnds(end, count);
        return count;
      }
    }
    if (lines) lines->push_back(text_.substr(std::size_t(start), std::size_t(end - start)));
    ++count;
    start = end;
  }
  if (monitor) monitor->notifyWrapEnd(count);
  return count;
}

int32_t CStringTraverser::endOfLine(int32_t start, HSFixed width) {
  int64_t used = 0;
  for (int32_t i = start; i < length(); ++i) {
    if (isLineBreak(i)) return i + 1;
    if (IsWithoutWidth(getCClass(i))) continue;
    used += getWidth(i);
    // A line that fits exactly is not yet full.
    if (used > width) return endOfFullLine(start, i);
  }
  return length();
}

// A word that is too wide is cut, but never within a character. Blanks stay with the word before them, up to the
// line end if there is one: an empty line behind it is one of its own.
int32_t CStringTraverser::endOfFullLine(int32_t start, int32_t overflow) {
  // In "ab cd" with units of one em and a width of four, overflow is 4, the break found is 2, and
  // the loop below takes in the space: the line is "ab " and the next starts at 3.
  int32_t end = overflow > start ? findFirstBreak(start, overflow - 1) : start;
  if (end == start) end = std::max(overflow, start + 1);
  const auto isHalf = [this](int32_t index) {
    return index < length() && getCClass(index) == CClass::kLowSurrogate &&
           getCClass(index - 1) == CClass::kHighSurrogate;
  };
  // Gives the whole pair to the next line, or keeps it here when the line would otherwise be
  // empty.
  if (isHalf(end)) end += end - 1 > start ? -1 : 1;
  while (end < length() && isBlank(end))
    if (isLineBreak(end++)) break;
  return end;
}

// --- Measures -----------------------------------------------------------------------------------------------------

HSFixed CStringTraverser::measureToEnd(int32_t start, bool includeTrailing) {
  int64_t width = 0, inked = 0;
  for (int32_t i = std::max(start, 0); i < length(); ++i) {
    width += getWidth(i);
    if (!isBlank(i)) inked = width;
  }
  return HFFixedSaturate(includeTrailing ? width : inked);
}

// A negative index is never met, so it too gives the end of the text.
TextPosition CStringTraverser::offsetFromIndex(int32_t index, bool includeTrailing) {
  int64_t width = 0, inked = 0;
  int32_t i = 0;
  for (; i < length() && i != index; ++i) {
    width += getWidth(i);
    if (!isBlank(i)) inked = width;
  }
  if (i == length()) return {i, HFFixedSaturate(includeTrailing ? width : inked), 0};
  // At a blank, the blanks directly before it are left out unless asked for. With units of one em,
  // index 2 of "a  b" stands at one em, but index 3 at three.
  return {i, HFFixedSaturate(includeTrailing || !isBlank(i) ? width : inked), getWidth(i)};
}

TextPosition CStringTraverser::indexFromOffset(HSFixed offset) {
  int64_t start = 0;
  for (int32_t i = 0; i < length(); ++i) {
    const HSFixed width = getWidth(i);
    // The second half of a character belongs to the next one: with units of one em, 1.4 gives
    // index 1 and 1.6 gives index 2.
    if (offset < start + width / 2) return {i, HFFixedSaturate(start), width};
    start += width;
  }
  return {length(), offset, 0};
}

int32_t CStringTraverser::countContiguousSpaces(int32_t index) const {
  int32_t end = std::max(index, 0);
  while (end < length() && isSpace(end)) ++end;
  return end - std::max(index, 0);
}

int32_t CStringTraverser::countContiguousSpacesReverse(int32_t index) const {
  const int32_t last = std::min(index, length() - 1);
  int32_t i = last;
  while (i >= 0 && isSpace(i)) --i;
  return last - i;
}

// --- Breaks -------------------------------------------------------------------------------------------------------

bool CStringTraverser::canBreak(int32_t lower, int32_t index) const {
  int32_t before = index, after = index + 1;
  while (before > lower && isSpace(before)) --before;
  while (after < length() && isSpace(after)) ++after;
  // With no word on one side there is no pair to look up, and only a space allows the break. The
  // last letter of a text therefore gives false.
  if (before <= lower || after >= length()) return isSpace(index);
  return IsBreakOpportunity(getCClass(before), getCClass(after), after - before > 1);
}

int32_t CStringTraverser::findFirstBreak(int32_t lower, int32_t index) const {
  const auto backOverSpaces = [&] {
    while (index > lower && isSpace(index)) --index;
  };
  while (index >= lower && !canBreak(lower, index)) {
    backOverSpaces();  // the answer is the same at each of them
    --index;
  }
  // Leaves the spaces out of the result, which is then the index behind the word itself.
  backOverSpaces();
  return index + 1;
}

int32_t CStringTraverser::findFirstBreakReverse(int32_t index) const {
  // From index 2 of "ab cd" this moves to 3; no break follows, so the answer is the length, 5.
  // From index 0 it is 2.
  index += countContiguousSpaces(index);
  while (index < length() && !canBreak(-1, index)) {
    ++index;
    index += countContiguousSpaces(index);
  }
  return std::min(index + 1, length());
}

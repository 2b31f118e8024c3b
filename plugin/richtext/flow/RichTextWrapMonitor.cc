/*
 * Brings a list of lines in step with a wrap, with the help of marks that an earlier wrap left on
 * the runs. The begin call finds how many lines lie in front, and each further line is then
 * inserted, replaced or kept. setLineEnd has to follow notifyLineWrap for the same line, because
 * it overwrites the mark that the latter reads.
 */
#include "plugin/richtext/flow/RichTextWrapMonitor.h"

#include <algorithm>

void RichTextWrapMonitor::notifyWrapBegin(int32_t start, HSFixed width) {
  isNewWidth_ = lines_.wrapWidth != width;
  lines_.wrapWidth = width;
  if (start == 0) return;
  const auto before = traverser_.setState(start - 1);
  const auto lineBefore = isNewWidth_ ? std::nullopt : before->getEndsLine(start);
  if (lineBefore && *lineBefore < lines_.size()) {
    skipped_ = *lineBefore + 1;
    return;
  }
  // Without a usable mark, lengths decide: for lines of 10, 12 and 9 characters and a start of 22,
  // two lines are skipped.
  for (int32_t rest = start; rest > 0 && skipped_ < lines_.size(); ++skipped_) rest -= lines_[skipped_].getCharLen();
}

bool RichTextWrapMonitor::notifyLineWrap(int32_t start, int32_t end, int32_t line) {
  line += skipped_;
  CRichTextRunVector runs = traverser_.getTextRuns(start, end);
  const bool isChanged = runs.hasChanged(true);
  hasChanged_ = hasChanged_ || isChanged;

  const auto lastRun = traverser_.setState(end - 1);
  const int32_t oldLine = lastRun == traverser_.runs().end() ? -1 : lastRun->getEndsLine(end).value_or(-1);
  if (isChanged || (start != end && oldLine < 0)) {
    noteWritten(line);
    lines_.insertData(std::move(runs), {}, line);
    ++inserted_;
    return true;
  }
  // An old line stands inserted_ places below its mark. With one new line put in at 4, the line
  // marked 5 stands at 6, so the outdated one at 5 is erased.
  if (oldLine >= 0) movedBy_ = line - oldLine;
  // The old lines up to this one are gone. A mark from another list of lines may name any number.
  for (; inserted_ + oldLine > line && lines_.size() > line + 1; --inserted_) lines_.erase(line);
  if (!isSame(line, runs)) {
    noteWritten(line);
    lines_.setData(std::move(runs), {}, line);
  }
  // True asks for more lines: until a change was met, while the width is new, or before the last
  // change is reached.
  return !hasChanged_ || isNewWidth_ || end < traverser_.lastChange();
}

bool RichTextWrapMonitor::isSame(int32_t line, CRichTextRunVector& runs) {
  return line < lines_.size() && std::equal(runs.begin(), runs.end(), lines_[line].begin(), lines_[line].end(),
                                            [](CRichTextRun& a, CRichTextRun& b) { return a == b; });
}

void RichTextWrapMonitor::noteWritten(int32_t line) {
  if (written_.first < 0) written_.first = line;
  written_.last = line;
}

void RichTextWrapMonitor::setLineEnd(int32_t start, int32_t end, int32_t line) {
  auto run = traverser_.setState(start);
  const auto last = start < end ? traverser_.setState(end - 1) : run;
  if (last == traverser_.runs().end()) return;
  for (; run != last; ++run) {
    run->clearEndsLine();
    run->clearChangeMarker();
  }
  last->setEndsLine(skipped_ + line, end);
  last->clearChangeMarker();
}

void RichTextWrapMonitor::notifyWrapEnd(int32_t lines) {
  if (written_.first >= 0) written_.last = lines_.size() - 1;  // those that go now, too
  lines_.resize(skipped_ + lines);
}

void RichTextWrapMonitor::synchronizeLineEnds(int32_t index, int32_t) {
  if (movedBy_ == 0) return;
  // The run in front of the index is left out; the marks behind it move.
  auto run = traverser_.setState(index - 1);
  while (++run != traverser_.runs().end()) run->updateLine(movedBy_);
}

/*
 * Keeps the wrapped lines, each with its runs and its appearance, and measures them together.
 * Lines that are asked for but missing are filled in empty by check, on which resize and setData
 * rely. The lines are held by pointer, so copies go through assign, which duplicates the lines
 * themselves.
 */
#include "plugin/richtext/flow/CRichTextLines.h"

#include <algorithm>

#include "plugin/core/geometry/HFFixedNumber.h"

void CRichTextLines::check(int32_t count) {
  while (size() < count) append({}, {});
}

void CRichTextLines::resize(int32_t count) {
  if (size() > count) lines_.resize(std::size_t(std::max(count, 0)));
  check(count);
}

void CRichTextLines::setData(CRichTextRunVector line, MoxObj appearance, int32_t index) {
  check(index + 1);
  at(index) = {std::move(line), appearance};
}

// Unlike setData this does not fill gaps: the index must be from 0 to size().
void CRichTextLines::insertData(CRichTextRunVector line, MoxObj appearance, int32_t index) {
  lines_.insert(lines_.begin() + index, std::make_unique<Line>(std::move(line), appearance));
}

void CRichTextLines::assign(const CRichTextLines& source, int32_t start, int32_t count) {
  // Collected apart from lines_, so that the source may be this very object. The range must lie
  // within the source.
  std::vector<std::unique_ptr<Line>> copies;
  for (int32_t index = start; index < start + count; ++index)
    copies.push_back(std::make_unique<Line>(*source.lines_[std::size_t(index)]));
  lines_ = std::move(copies);
}

RichTextAlignment GetExtentsForRichTextLines(const CRichTextLines& lines, HSFixed& width, HSFixed& height) {
  RichTextAlignment alignment = RichTextAlignment::kLeft;
  width = height = 0;
  for (int32_t i = 0; i < lines.size(); ++i) {
    const HSFixed lineWidth = lines[i].getLineWidth(false);
    // Of equally wide lines the first one decides the alignment.
    if (lineWidth > width) {
      width = lineWidth;
      alignment = lines[i].getAlignment();
    }
    height = HFFixedSum(height, lines[i].getLineHeight());
  }
  if (lines.size() > 0 && !lines[lines.size() - 1].empty()) {
    const CRichTextRunVector& last = lines[lines.size() - 1];
    if (last.back().isCharTerminated(u'\r'))
      height = HFFixedSum(height, last.getLineHeight());  // an empty line follows
    // The descent is not positive, so this adds its depth twice: two lines of 14 with a last
    // descent of -3 make 28 + 6 = 34.
    height = HFFixedDifference(height, HFFixedSum(last.getLineDescent(), last.getLineDescent()));
  }
  width = HFFixedSum(width, 1);  // so that the widest line fits in spite of rounding
  return alignment;
}

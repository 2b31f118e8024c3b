// What the layout asks of a line of styled text to put it in its place.
#include <algorithm>
#include <cstdint>

#include "plugin/core/geometry/HFFixedNumber.h"
#include "plugin/richtext/runs/CRichTextRunVector.h"

HSFixed CRichTextRunVector::getLineHeight() const {
  HSFixed height = 0;
  for (const CRichTextRun& run : runs_) height = std::max(height, run.getHeight());
  return height;
}

// Descents are negative, so the minimum is the deepest one. It starts at 0 and therefore never
// comes out positive.
HSFixed CRichTextRunVector::getLineDescent() const {
  HSFixed descent = 0;
  for (const CRichTextRun& run : runs_) descent = std::min(descent, run.getDescent());
  return descent;
}

HSFixed CRichTextRunVector::getLineDisplayDescent() const {
  HSFixed descent = 0;
  for (const CRichTextRun& run : runs_) descent = std::min(descent, run.getDisplayDescent());
  return descent;
}

HSFixedRect CRichTextRunVector::getLineBBox() const {
  // Starts inside out, so that the first run sets all four edges. Without runs the box is returned
  // like this; callers must rule that out.
  HSFixedRect box{.left = INT32_MAX, .top = INT32_MIN, .right = INT32_MIN, .bottom = INT32_MAX};
  for (const CRichTextRun& run : runs_) {
    const HSFixedRect part = run.getBBox(false);
    box.left = std::min(box.left, part.left);
    box.top = std::max(box.top, part.top);
    box.right = std::max(box.right, part.right);
    box.bottom = std::min(box.bottom, part.bottom);
  }
  return box;
}

// trimLast reaches only the last run; spaces at the ends of earlier runs are inside the line and
// keep their width.
HSFixed CRichTextRunVector::getLineWidth(bool trimLast) const {
  HSFixed width = 0;
  for (const CRichTextRun& run : runs_) width = HFFixedSum(width, run.getRunWidth(trimLast && &run == &runs_.back()));
  return width;
}

RichTextAlignment CRichTextRunVector::getAlignment() const {
  return empty() ? RichTextAlignment::kLeft : runs_.front().getAlignment();
}

// How far the line moves right to be aligned: in a box of 200 a line of 120 moves by 80 or 40. The
// width is taken in 64 bits because the difference of two edges can overflow, and its absolute
// value allows swapped edges.
HSFixed CRichTextRunVector::getTweak(const HSFixedRect& box) const {
  const HSFixed boxWidth = HFFixedSaturate(std::abs(int64_t{box.right} - box.left));
  const HSFixed room = HFFixedDifference(boxWidth, getLineWidth(true));
  switch (getAlignment()) {
    case RichTextAlignment::kRight:
      return room;
    case RichTextAlignment::kCenter:
      return room / 2;
    default:
      return 0;
  }
}

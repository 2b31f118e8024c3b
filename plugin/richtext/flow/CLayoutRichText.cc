// Styled text of CLayout in fonts of the document: lines that were wrapped before.
#include "host/api/HavrSupport.h"
#include "host/api/PDModel.h"
#include "plugin/appearance/layout/CLayout.h"
#include "plugin/core/geometry/HFFixedNumber.h"
#include "plugin/richtext/flow/RichTextLine.h"

namespace {

// Leans letters as an italic of 15 degrees does.
constexpr HSFixed kItalicSkew = HSFixed(0.2847 * kFixedOne + 0.5);

}  // namespace

// In a rect 200 wide a line of 120 starts at 40 when centred (1) and at 80 when on the right (2).
// A line wider than the rect gives a negative offset for both.
HSFixed RichTextLine::offsetIn(const HSFixedRect& rect) const {
  const HSFixed room = HFFixedDifference(HFFixedDifference(rect.right, rect.left), width);
  return alignment == 1 ? room / 2 : alignment == 2 ? room : 0;
}

// Draws lines downwards until one does not fit and leaves first at that line, so that a caller can
// go on from there in another rect. The result is the height of the lines drawn; it is 0 when not
// even one fits, so a loop over rects must be ready for a call without progress.
HSFixed CLayout::renderRichText(const HSFixedRect& rect, std::span<RichTextLine> lines, std::size_t& first) {
  std::vector<_MarkupLine> markup;
  HSFixed baseline = rect.top, descent = 0, height = 0;
  for (; first < lines.size(); ++first) {
    RichTextLine& line = lines[first];
    if (line.runs.empty()) continue;
    baseline = HFFixedDifference(baseline, line.height);
    // Keeps the bottoms of the lines, not the baselines, one line height apart. With descents of
    // -3 before and -5 now and a height of 14, the baseline goes down 14 and up 2, and the bottom
    // lies 14 below the last.
    if (first > 0) baseline = HFFixedSum(baseline, HFFixedDifference(descent, line.descent));
    descent = line.descent;
    // The baseline alone decides, so descenders may reach below the rect.
    if (baseline < rect.bottom) break;

    renderRichTextLine(HFFixedSum(rect.left, line.offsetIn(rect)), baseline, line.runs, markup, true);
    height = HFFixedSum(height, line.height);
    for (const RichTextRun& run : line.runs) {
      // The inked box is relative to the place of its run, which renderRichTextLine has just set.
      updateBBox(HFFixedSum(run.place.h, run.inkedBox.left), HFFixedSum(run.place.v, run.inkedBox.top), true);
      updateBBox(HFFixedSum(run.place.h, run.inkedBox.right), HFFixedSum(run.place.v, run.inkedBox.bottom), true);
    }
  }
  renderRichTextMarkup(markup);
  return height;
}

// Returns the x behind the last run. Without setStart the glyphs continue from the current text
// matrix, but x and y are still what the runs record as their places, and the markup is drawn from
// those.
HSFixed CLayout::renderRichTextLine(HSFixed x, HSFixed y, std::span<RichTextRun> runs, std::vector<_MarkupLine>& markup,
                                    bool setStart) {
  HSFixedMatrix place = setStart ? HSFixedMatrix{.h = x, .v = y} : getTextMatrix();
  for (RichTextRun& run : runs) {
    run.place = {x, y};
    run.isPlaced = true;
    if (run.text.utf16() != u"\r") {  // a line end shows nothing
      HSFixedMatrix matrix = place;
      const HSFixedMatrix skew{.c = kItalicSkew};
      // Slants a copy; place stays upright for the runs that follow.
      if (run.isSynthItalic) HavrSupport::concatMatrices(&matrix, &matrix, &skew);
      showRun(run, matrix);
      addMarkup(run, markup);
    }
    x = HFFixedSum(x, run.width);
    place.h = HFFixedSum(place.h, run.width);
  }
  return x;
}

void CLayout::showRun(const RichTextRun& run, const HSFixedMatrix& matrix) {
  const PDFont font = PDModel::fontFromObject(run.fontObject);
  if (!font) return;  // leaves room for the text
  setFillColor(run.color);
  setTextRise(run.rise);
  setTextFont(run.font, run.size);
  addFontResource(run.font, kNoAtom, run.fontObject);
  setTextMatrix(matrix);
  if (run.isSynthBold) {
    setStrokeColor(run.color);
    return showUnicodeSynthBold(run.text, font, run.size);
  }
  // The render mode outlasts a single piece of text in PDF, so plain runs set filling again.
  setTextRender(0);
  showUnicode(run.text, font);
}

// Only collects the lines, as paths cannot be drawn inside a text object. For an inked box from -3
// to 9 and a descent of -3, the underline lies at -1.5 and the strike-through at (12 - 3) / 3 = 3
// above the baseline, plus the rise.
void CLayout::addMarkup(const RichTextRun& run, std::vector<_MarkupLine>& markup) {
  const auto add = [&](HSFixed y) {
    markup.push_back(
        {{HFFixedSum(run.place.h, run.inkedBox.left), y}, {HFFixedSum(run.place.h, run.inkedBox.right), y}, run.color});
  };
  const auto& [left, top, right, bottom] = run.inkedBox;
  if (run.isUnderlined) add(HFFixedSum(run.place.v, HFFixedDifference(bottom, run.descent / 2)));
  if (run.isStruckThrough) {
    const HSFixed height = HFFixedSum(HFFixedDifference(top, bottom), run.descent);
    add(HFFixedSum(run.place.v, HFFixedSum(height / 3, run.rise)));
  }
}

void CLayout::renderRichTextMarkup(std::span<const _MarkupLine> markup) {
  if (markup.empty()) return;
  const bool wasInText = inText_;
  // PDF allows no path operators between the beginning and the end of text. Beginning again resets
  // the text matrix, so text that follows must be positioned anew.
  if (wasInText) endText();
  setDash({});
  setLineWidth(kFixedOne);
  for (const _MarkupLine& line : markup) {
    setStrokeColor(line.color);
    moveto(line.start);
    lineto(line.end);
    stroke();
  }
  if (wasInText) beginText();
}

// Puts the baseline at 0 and the left edge of the rect at 0; of the rect only the width matters.
// The runs of the line are changed, as they record their places in these coordinates.
MoxObj CLayout::createXObjForRichText(RichTextLine& line, const HSFixedRect& rect, MoxDoc document) {
  CLayout layout;
  std::vector<_MarkupLine> markup;
  layout.beginText();
  layout.renderRichTextLine(line.offsetIn(rect), 0, line.runs, markup, true);
  layout.endText();
  layout.renderRichTextMarkup(markup);
  layout.setBBox(
      {.left = 0, .top = line.height, .right = HFFixedDifference(rect.right, rect.left), .bottom = line.descent});
  return layout.createStream(document);
}

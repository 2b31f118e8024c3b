// Lines of text in a box, for CLayout: wrapped, quadded, made to fit, or one character a cell.
#include <algorithm>
#include <cmath>
#include <cstdlib>

#include "host/api/Core.h"
#include "host/api/HavrSupport.h"
#include "host/api/Mox.h"
#include "host/api/PDModel.h"
#include "plugin/appearance/layout/CLayout.h"
#include "plugin/core/HostExceptions.h"
#include "plugin/core/geometry/HFFixedNumber.h"
#include "plugin/richtext/fonts/BuiltInFonts.h"
#include "plugin/richtext/wrap/CStringTraverser.h"

namespace {

HSFixed scaled(double ems, HSFixed size) { return HavrSupport::doubleToFixed(ems * size / kFixedOne); }

// The absolute 64-bit difference makes the order of the sides irrelevant and cannot overflow.
HSFixed widthOf(const HSFixedRect& rect) { return HFFixedSaturate(std::abs(int64_t{rect.right} - rect.left)); }
HSFixed heightOf(const HSFixedRect& rect) { return HFFixedSaturate(std::abs(int64_t{rect.top} - rect.bottom)); }
HSFixed widthOf(std::u16string_view text, PDFont font, HSFixed size) {
  return scaled(double(CStringTraverser(text, font).measure(false)) / kFixedOne, size);
}

// How much room lines need, in ems.
struct LineMetrics {
  double height, descent, boxBottom;

  // The box values are fixed-point thousandths of an em, the descent plain thousandths. A top of
  // 900 and a bottom of -200 give a height of 1.1 ems. A descent of 0 counts as unknown and
  // boxBottom stands in, so that must be set first.
  explicit LineMetrics(PDFont font) {
    PDFontMetrics metrics;
    PDModel::fontMetrics(font, &metrics, sizeof metrics);
    boxBottom = metrics.boxBottom / (1000.0 * kFixedOne);
    height = std::abs(metrics.boxTop / (1000.0 * kFixedOne) - boxBottom);
    descent = metrics.descent ? metrics.descent / 1000.0 : boxBottom;
  }
};

// In a box 100 wide a line of 60 is indented by 0, 20 or 40 for left, centred or right. A line of
// 120 gets a negative indent, -10 or -20, and so sticks out on the left.
HSFixed indentOf(HSFixed lineWidth, HSFixed boxWidth, Quadding quadding) {
  const HSFixed room = HFFixedDifference(boxWidth, lineWidth);
  return quadding == Quadding::left ? 0 : quadding == Quadding::right ? room : room / 2;
}

PDFont fontOf(MoxObj object) {
  const PDFont font = PDModel::fontFromObject(object);
  if (!font) raiseHostError(kErrorGeneric);
  return font;
}

// The same name must go to the font resource and to Tf, so both callers take it once from here and
// use it for the two.
HSAtom resourceNameOf(PDFont font) {
  char name[128];
  PDModel::fontBaseName(font, name, sizeof name);
  if (!*name) raiseHostError(kErrorGeneric);
  return FontGetAbbrevName(Core::atomFromText(name));
}

}  // namespace

// Searches by halving for the largest size that fits. The result is -1 if minSize is too big; for
// a single line only its width decides that, so a line that is merely too high still gets minSize.
HSFixed CLayout::stringMaxFontSize(const CEStr& string, PDFont font, HSFixed width, HSFixed height, bool multiline,
                                   HSFixed minSize, HSFixed maxSize, HSFixed step) {
  if (step <= 0) step = multiline ? kFixedOne : kFixedOne / 16;
  const std::u16string units = string.utf16();
  CStringTraverser text(units, font);
  // Taken once, in ems, since the width of a single line grows in proportion to the size.
  const double textWidth = double(text.measure(true)) / kFixedOne;
  const LineMetrics line(font);
  const auto heightAt = [&](HSFixed size) {
    if (!multiline) return scaled(line.height, size);
    // Wrapping depends on the size, so lines are counted anew for each one: a width of 200 at size
    // 10 is 20 ems. A closing return opens one more line.
    const int32_t count = text.countLines(HavrSupport::divideFixed(width, size)) + units.ends_with(u'\r');
    // boxBottom is normally negative, so this adds room: 3 lines of 1.1 ems with a bottom of -0.2
    // need 3.3 + 0.4 = 3.7 ems, or 37 points at size 10.
    return scaled(count * line.height - 2 * line.boxBottom, size);
  };
  const auto isWideEnough = [&](HSFixed size, HSFixed margin = 0) {
    // Wrapped text adapts to the width, so there only the height can fail.
    return multiline || HFFixedSum(scaled(textWidth, size), margin) <= width;
  };
  const auto fits = [&](HSFixed size, HSFixed margin = 0) {
    return isWideEnough(size, margin) && HFFixedSum(heightAt(size), margin) <= height;
  };

  if (fits(maxSize)) return maxSize;
  if (multiline ? !fits(minSize) : !isWideEnough(minSize)) return -1;
  // Half a point more than usual makes whole sizes out of the 10.5 points of Japanese text.
  const HSFixed aboveLargest = maxSize == kFixedOne * 21 / 2 ? HFFixedSum(step, kFixedOne / 2) : step;
  // From 4 to 10.5 with step 1, high is 12 and the first middle 8; without the extra half it would
  // be 7.75.
  HSFixed low = minSize, high = HFFixedSum(maxSize, aboveLargest);
  while (high - int64_t{low} >= step) {
    const HSFixed middle = HFFixedMean(low, high);
    (fits(middle) ? low : high) = middle;
    // The size fits, but less than one step of room is left in width or height, so further halving
    // would gain little.
    if (low == middle && !fits(middle, step)) break;  // nearly full
  }
  // high began above maxSize, so the result has to be brought back into the range.
  return std::clamp(low, minSize, maxSize);
}

HSFixed CLayout::flow(const CEStr& text, MoxObj fontObject, const HSFixedRect& rect, Quadding quadding, bool multiline,
                      HSFixed* height) {
  // Set before the early return, so the caller gets a defined height even when there is no font
  // size.
  if (height) *height = 0;
  if (state_.fontSize <= 0) return 0;
  const PDFont font = fontOf(fontObject);
  const HSFixed lineHeight = scaled(LineMetrics(font).height, state_.fontSize);
  std::vector<CEStr> lines{text};
  if (multiline) {
    const std::u16string units = text.utf16();
    const bool isLimited = !height && lineHeight > 0;
    // A box 30 high with lines of 12 gets 3 lines, the last one cut. A caller who asks for the
    // height needs all lines counted, so there the limit is left at 0.
    const int32_t mostLines = isLimited ? int32_t(std::ceil(double(heightOf(rect)) / lineHeight)) : 0;
    std::vector<std::u16string_view> wrapped;
    CStringTraverser(units, font).wrap(&wrapped, HavrSupport::divideFixed(widthOf(rect), state_.fontSize), mostLines);
    // wrapped holds only views, so the lines are made from it while units is still alive.
    lines.assign(wrapped.begin(), wrapped.end());
  }
  if (height) *height = HFFixedSaturate(int64_t(lines.size()) * lineHeight);
  return flowVector(lines, fontObject, rect, quadding);
}

HSFixed CLayout::flowVector(std::span<const CEStr> lines, MoxObj fontObject, const HSFixedRect& rect,
                            Quadding quadding) {
  if (state_.fontSize <= 0) return 0;
  const PDFont font = fontOf(fontObject);
  const LineMetrics metrics(font);
  const HSFixed lineHeight = scaled(metrics.height, state_.fontSize);
  HSFixed y = HFFixedDifference(rect.top, lineHeight);
  // In a box too low for a line, what matters is that the baseline stands right.
  if (heightOf(rect) < lineHeight) y = HFFixedDifference(rect.bottom, scaled(metrics.descent, state_.fontSize));

  HSFixed previous = 0;
  for (const CEStr& line : lines) {
    const HSFixed lineWidth = widthOf(line.utf16(), font, state_.fontSize);
    const HSFixed x = HFFixedSum(rect.left, indentOf(lineWidth, widthOf(rect), quadding));
    // The address is compared because a later line may have the same text. The first move is
    // relative to the current line start, so callers begin with a fresh text object.
    if (&line == &lines.front()) {
      textMoveTo(x, y);
      showUnicode(line, font);
    } else {
      // Td counts from the previous line start: from x 20 to 35 it is "15 0 Td". The step down
      // comes from the leading, which setTextLeading writes only when it changes.
      if (x != previous) textMoveTo(HFFixedDifference(x, previous), 0);
      setTextLeading(lineHeight);
      nextLineShowUnicode(line, font);
    }
    previous = x;
  }
  return HFFixedSaturate(int64_t(lines.size()) * lineHeight);
}

void CLayout::flowLine(const CEStr& line, PDFont font, HSFixed width, Quadding quadding) {
  const HSFixed lineWidth = widthOf(line.utf16(), font, std::max(state_.fontSize, 0));
  const HSFixed x = indentOf(lineWidth, width, quadding);
  if (x != 0) textMoveTo(x, 0);
  showUnicode(line, font);
}

HSFixed CLayout::flowEx(const CEStr& text, MoxObj fontObject, const HSFixedRect& rect, Quadding quadding,
                        bool multiline, HSFixed minSize, HSFixed maxSize) {
  const PDFont font = fontOf(fontObject);
  const HSFixed size = stringMaxFontSize(text, font, widthOf(rect), heightOf(rect), multiline, minSize, maxSize);
  const HSAtom name = resourceNameOf(font);
  addFontResource(name, kNoAtom, fontObject);
  // flow reads the size from state_, so the font must be set first. If nothing fits, size is -1
  // and minSize is used.
  setTextFont(name, std::max(size, minSize));
  return flow(text, fontObject, rect, quadding, multiline);
}

HSFixed CLayout::flowXObjVector(std::span<const CEStr> lines, MoxObj fontObject, HSFixed size, const HSFixedRect& rect,
                                Quadding quadding) {
  const PDFont font = fontOf(fontObject);
  const HSAtom fontName = resourceNameOf(font);
  const LineMetrics metrics(font);
  const HSFixed lineHeight = scaled(metrics.height, size), width = widthOf(rect);
  gsave();
  // In a box lower than one line the origin is raised so that the first baseline lands on
  // rect.bottom.
  concatMatrix({.h = rect.left, .v = std::max(rect.top, HFFixedSum(rect.bottom, lineHeight))});
  for (const CEStr& line : lines) {
    // Each line becomes a form with its own state and font resource, drawn with its baseline at 0.
    CLayout form;
    form.addFontResource(fontName, kNoAtom, fontObject);
    form.beginText();
    form.setTextFont(fontName, size);
    form.flowLine(line, font, width, quadding);
    form.endText();
    form.setBBox({.left = 0, .top = lineHeight, .right = width, .bottom = scaled(metrics.descent, size)});
    const HSAtom name = generateResourceName(XObject_K, "Line");
    addXObjectResource(name, kNoAtom, form.createStream(Mox::documentOfObject(fontObject)));
    // The shifts add up: from a top of 100 with lines of 12 the baselines are at 88, 76 and so on,
    // until grestore undoes them together.
    concatMatrix({.v = HFFixedDifference(0, lineHeight)});
    doForm(name, false);
  }
  grestore();
  return HFFixedSaturate(int64_t(lines.size()) * lineHeight);
}

void CLayout::comb(const CEStr& string, PDFont font, HSFixed size, const HSFixedRect& rect, int32_t cells,
                   Quadding quadding) {
  const std::u16string units = string.utf16();
  const int32_t count = std::min(int32_t(units.size()), cells);
  // This also catches cells of 0 or less, before the division by cells.
  if (count <= 0) return;
  const HSFixed lineHeight = scaled(LineMetrics(font).height, size), cellWidth = widthOf(rect) / cells;
  // With 4 characters in 9 cells, 0 cells stay empty on the left, 5 for right and 2 for centred,
  // where the odd cell falls to the right.
  const int32_t skipped = quadding == Quadding::left ? 0 : (cells - count) / (quadding == Quadding::right ? 1 : 2);
  const HSFixed y = std::max(HFFixedDifference(rect.top, lineHeight), rect.bottom);
  HSFixed previous = 0;
  for (int32_t i = 0; i < count; ++i) {
    const std::u16string_view character = std::u16string_view(units).substr(std::size_t(i), 1);
    const HSFixed indent = indentOf(widthOf(character, font, size), cellWidth, Quadding::centered);
    const HSFixed x = HFFixedSum(rect.left, (skipped + i) * cellWidth + indent);
    // Moves are relative, so y is given once. In cells 20 wide, characters of 8 and 10 start at 6
    // and 25, and the second move is 19.
    textMoveTo(HFFixedDifference(x, previous), i == 0 ? y : 0);
    showUnicode(CEStr(character), font);
    previous = x;
  }
}

// Lines of text in a box, for CLayout: wrapped, quadded, made to fit, or one character a cell.
#include <algorithm>
#include <cmath>
#include <cstdlib>

#include "host/api/Core.h"
#include "host/api/HavrSupport.h"
#include "host/api/Mox.h"
#include "host/api/PDModel.h"
#include "plugin/appearance/CLayout.h"
#include "plugin/appearance/FontStore.h"
#include "plugin/appearance/TextInFont.h"
#include "plugin/core/HFFixedNumber.h"
#include "plugin/core/HostExceptions.h"

namespace {

HSFixed times(HSFixed a, HSFixed b) { return HavrSupport::multiplyFixed(a, b); }

HSFixed widthOf(const HSFixedRect& rect) { return HFFixedSaturate(std::abs(int64_t{rect.right} - rect.left)); }
HSFixed heightOf(const HSFixedRect& rect) { return HFFixedSaturate(std::abs(int64_t{rect.top} - rect.bottom)); }

// How much room lines need, for the font size 1.
struct LineMetrics {
  HSFixed height, descent, boxBottom;

  explicit LineMetrics(PDFont font) {
    PDFontMetrics metrics;
    PDModel::fontMetrics(font, &metrics, sizeof metrics);
    boxBottom = metrics.boxBottom / 1000;
    height = HFFixedSaturate(std::abs(int64_t{metrics.boxTop} - metrics.boxBottom) / 1000);
    descent = metrics.descent ? metrics.descent * kFixedOne / 1000 : boxBottom;
  }
};

HSFixed indentOf(HSFixed lineWidth, HSFixed boxWidth, Quadding quadding) {
  const HSFixed room = HFFixedDifference(boxWidth, lineWidth);
  return quadding == Quadding::left ? 0 : quadding == Quadding::right ? room : room / 2;
}

PDFont fontOf(MoxObj object) {
  const PDFont font = PDModel::fontFromObject(object);
  if (!font) raiseHostError(kErrorGeneric);
  return font;
}

HSAtom resourceNameOf(PDFont font) {
  char name[128];
  PDModel::fontBaseName(font, name, sizeof name);
  if (!*name) raiseHostError(kErrorGeneric);
  return FontGetAbbrevName(Core::atomFromText(name));
}

}  // namespace

HSFixed CLayout::stringMaxFontSize(const CEStr& string, PDFont font, HSFixed width, HSFixed height, bool multiline,
                                   HSFixed minSize, HSFixed maxSize, HSFixed step) {
  if (step <= 0) step = multiline ? kFixedOne : kFixedOne / 16;
  const std::u16string units = string.utf16();
  const TextInFont text(units, font);
  const LineMetrics line(font);
  const HSFixed textWidth = text.width();
  const auto heightAt = [&](HSFixed size) {
    if (!multiline) return times(line.height, size);
    const std::size_t count = text.lines(HavrSupport::divideFixed(width, size)).size() + units.ends_with(u'\r');
    return HFFixedSaturate(int64_t(count) * times(line.height, size) - 2 * int64_t{times(line.boxBottom, size)});
  };
  const auto isWideEnough = [&](HSFixed size) { return multiline || times(textWidth, size) <= width; };
  const auto fits = [&](HSFixed size) { return isWideEnough(size) && heightAt(size) <= height; };

  if (fits(maxSize)) return maxSize;
  if (multiline ? !fits(minSize) : !isWideEnough(minSize)) return -1;
  HSFixed low = minSize, high = HFFixedSum(maxSize, step);
  while (high - int64_t{low} >= step) {
    const HSFixed middle = HFFixedMean(low, high);
    (fits(middle) ? low : high) = middle;
  }
  return std::clamp(low, minSize, maxSize);
}

HSFixed CLayout::flow(const CEStr& text, MoxObj fontObject, const HSFixedRect& rect, Quadding quadding, bool multiline,
                      HSFixed* height) {
  if (height) *height = 0;
  if (state_.fontSize <= 0) return 0;
  const PDFont font = fontOf(fontObject);
  const HSFixed lineHeight = times(LineMetrics(font).height, state_.fontSize);
  std::vector<CEStr> lines{text};
  if (multiline) {
    const std::u16string units = text.utf16();
    const bool isLimited = !height && lineHeight > 0;
    const std::size_t mostLines = isLimited ? std::size_t(std::ceil(double(heightOf(rect)) / lineHeight)) : 0;
    lines.clear();
    for (const std::u16string_view line :
         TextInFont(units, font).lines(HavrSupport::divideFixed(widthOf(rect), state_.fontSize), mostLines))
      lines.emplace_back(line);
  }
  if (height) *height = HFFixedSaturate(int64_t(lines.size()) * lineHeight);
  return flowVector(lines, fontObject, rect, quadding);
}

HSFixed CLayout::flowVector(std::span<const CEStr> lines, MoxObj fontObject, const HSFixedRect& rect,
                            Quadding quadding) {
  if (state_.fontSize <= 0) return 0;
  const PDFont font = fontOf(fontObject);
  const LineMetrics metrics(font);
  const HSFixed lineHeight = times(metrics.height, state_.fontSize);
  HSFixed y = HFFixedDifference(rect.top, lineHeight);
  // In a box too low for a line, what matters is that the baseline stands right.
  if (heightOf(rect) < lineHeight) y = HFFixedDifference(rect.bottom, times(metrics.descent, state_.fontSize));

  HSFixed previous = 0;
  for (const CEStr& line : lines) {
    const HSFixed lineWidth = times(TextInFont(line.utf16(), font).width(), state_.fontSize);
    const HSFixed x = HFFixedSum(rect.left, indentOf(lineWidth, widthOf(rect), quadding));
    if (&line == &lines.front()) {
      textMoveTo(x, y);
      showUnicode(line, font);
    } else {
      if (x != previous) textMoveTo(HFFixedDifference(x, previous), 0);
      setTextLeading(lineHeight);
      nextLineShowUnicode(line, font);
    }
    previous = x;
  }
  return HFFixedSaturate(int64_t(lines.size()) * lineHeight);
}

void CLayout::flowLine(const CEStr& line, PDFont font, HSFixed width, Quadding quadding) {
  const HSFixed lineWidth = times(TextInFont(line.utf16(), font).width(), std::max(state_.fontSize, 0));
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
  setTextFont(name, std::max(size, minSize));
  return flow(text, fontObject, rect, quadding, multiline);
}

HSFixed CLayout::flowXObjVector(std::span<const CEStr> lines, MoxObj fontObject, HSFixed size, const HSFixedRect& rect,
                                Quadding quadding) {
  const PDFont font = fontOf(fontObject);
  const HSAtom fontName = resourceNameOf(font);
  const LineMetrics metrics(font);
  const HSFixed lineHeight = times(metrics.height, size), width = widthOf(rect);
  gsave();
  concatMatrix({.h = rect.left, .v = std::max(rect.top, HFFixedSum(rect.bottom, lineHeight))});
  for (const CEStr& line : lines) {
    CLayout form;
    form.addFontResource(fontName, kNoAtom, fontObject);
    form.beginText();
    form.setTextFont(fontName, size);
    form.flowLine(line, font, width, quadding);
    form.endText();
    form.setBBox({.left = 0, .top = lineHeight, .right = width, .bottom = times(metrics.descent, size)});
    const HSAtom name = generateResourceName(XObject_K, "Line");
    addXObjectResource(name, kNoAtom, form.createStream(Mox::documentOfObject(fontObject)));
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
  if (count <= 0) return;
  const HSFixed lineHeight = times(LineMetrics(font).height, size), cellWidth = widthOf(rect) / cells;
  const int32_t skipped = quadding == Quadding::left ? 0 : (cells - count) / (quadding == Quadding::right ? 1 : 2);
  HSFixed x = 0;  // where the last character stands
  for (int32_t i = 0; i < count; ++i) {
    const std::u16string_view character = std::u16string_view(units).substr(std::size_t(i), 1);
    const HSFixed width = times(TextInFont(character, font).width(), size);
    const HSFixed target = rect.left + (skipped + i) * cellWidth + (cellWidth - width) / 2;
    textMoveTo(target - x, i == 0 ? std::max(rect.top - lineHeight, rect.bottom) : 0);
    x = target;
    showUnicode(CEStr(character), font);
  }
}

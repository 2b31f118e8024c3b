// Colours, geometry and text ranges: each is written as a vector of its numbers and read back from one.
#include <algorithm>
#include <array>

#include "host/api/HavrSupport.h"
#include "host/api/Mox.h"
#include "plugin/core/values/CAggConverter.h"

namespace {

CAgg::Vector numbersOf(std::initializer_list<HSFixed> numbers) {
  CAgg::Vector elements;
  elements.reserve(numbers.size());
  for (HSFixed number : numbers) elements.emplace_back(double(HavrSupport::fixedToFloat(number)));
  return elements;
}

// Reads as many numbers as the record has. Missing ones are 0, and further ones are ignored.
template <std::size_t Count>
std::array<HSFixed, Count> fixedNumbers(CAgg::Vector& elements, std::size_t first = 0) {
  std::array<HSFixed, Count> numbers{};
  for (std::size_t i = 0; i < Count && first + i < elements.size(); i++) {
    numbers[i] = HavrSupport::doubleToFixed(elements[first + i].todouble());
  }
  return numbers;
}

int8_t colorSpaceOf(CAgg element) {
  element.convert({CAgg::kHSInt32, CAgg::kEStr});
  if (const int32_t* number = element.getIf<CAgg::kHSInt32>()) {
    const int8_t space = int8_t(*number);
    return space >= kColorGray && space <= kColorCMYK ? space : int8_t(kColorNone);
  }
  const CEStr& name = element.toEStr();
  if (name.compareIgnoringCase("RGB") == 0) return kColorRGB;
  if (name.compareIgnoringCase("CMYK") == 0) return kColorCMYK;
  return name.compareIgnoringCase("T") == 0 ? kColorNone : kColorGray;
}

PDColorValue colorOf(CAgg::Vector& elements) {
  PDColorValue color{kColorGray, {}};
  if (elements.empty()) return color;
  color.space = colorSpaceOf(elements[0]);
  std::ranges::copy(fixedNumbers<4>(elements, 1), color.value);
  return color;
}

CAgg::Vector elementsOf(const PDColorValue& color) {
  const auto elements = [&color](const char* name, int count) {
    CAgg::Vector result{name};
    for (int i = 0; i < count; i++) result.emplace_back(double(HavrSupport::fixedToFloat(color.value[i])));
    return result;
  };
  switch (color.space) {
    case kColorGray:
      return elements("G", 1);
    case kColorRGB:
      return elements("RGB", 3);
    case kColorCMYK:
      return elements("CMYK", 4);
    case kColorNone:
      return elements("T", 0);
    default:
      return {};
  }
}

// The numbers lie in the order in which they are in the text: where it begins, then where it ends.
CAgg::Vector elementsOf(const PDTextSelectRange& range) {
  return {range.firstWord, range.startOffset, range.lastWord, range.endOffset};
}

PDTextSelectRange rangeOf(CAgg::Vector& elements) {
  if (elements.size() < 4) return {};
  return {.firstWord = elements[0].toHSInt32(),
          .lastWord = elements[2].toHSInt32(),
          .startOffset = elements[1].toHSInt32(),
          .endOffset = elements[3].toHSInt32()};
}

HSFixedRect boxOf(const HSFixedQuad& quad) {
  const auto [left, right] = std::minmax({quad.topLeft.h, quad.topRight.h, quad.bottomLeft.h, quad.bottomRight.h});
  const auto [bottom, top] = std::minmax({quad.topLeft.v, quad.topRight.v, quad.bottomLeft.v, quad.bottomRight.v});
  return {.left = left, .top = top, .right = right, .bottom = bottom};
}

HSFixed middle(HSFixed a, HSFixed b) { return HSFixed((int64_t(a) + b) / 2); }

}  // namespace

// --- From records ----------------------------------------------------------------------------------------

CAgg CAggConverter::convertPDColorValueRec(const PDColorValue& color) const {
  return allows(CAgg::kVector) ? CAgg(elementsOf(color)) : convertvoid();
}

CAgg CAggConverter::convertPDTextSelectRangeRec(const PDTextSelectRange& range) const {
  CAgg::Vector elements = elementsOf(range);
  if (allows(CAgg::kVector)) return elements;
  return allowsObject() ? newArray(elements) : convertvoid();
}

CAgg CAggConverter::convertFixedPoint(const HSFixedPoint& point) const {
  const auto& [h, v] = point;
  if (allows(CAgg::kVector)) return numbersOf({h, v});
  if (allowsObject()) return newFixedArray({h, v});
  if (allows(CAgg::kFixedRect)) return HSFixedRect{.left = h, .top = v, .right = h, .bottom = v};
  if (allows(CAgg::kFixedQuad)) return HSFixedQuad{point, point, point, point};
  return convertvoid();
}

CAgg CAggConverter::convertFixedRect(const HSFixedRect& rect) const {
  const auto& [left, top, right, bottom] = rect;
  if (allows(CAgg::kVector)) return numbersOf({left, bottom, right, top});
  if (allowsObject()) return newFixedArray({left, bottom, right, top});
  if (allows(CAgg::kFixedQuad)) return HSFixedQuad{{left, top}, {right, top}, {left, bottom}, {right, bottom}};
  if (allows(CAgg::kFixedPoint)) return HSFixedPoint{middle(left, right), middle(top, bottom)};
  if (allows(CAgg::kCFPRect)) return CFPRect::fromFixed(rect);
  return convertvoid();
}

CAgg CAggConverter::convertCFPRect(const CFPRect& rect) const {
  const auto& [bottom, left, right, top] = rect;
  if (allows(CAgg::kVector)) return CAgg::Vector{left, bottom, right, top};
  if (allowsObject()) {
    CAgg::Vector sides{left, bottom, right, top};
    return newArray(sides);
  }
  if (allows(CAgg::kFixedPoint)) return rect.center().toFixedPoint();
  if (allows(CAgg::kFixedRect)) return rect.toFixedRect();
  return convertvoid();
}

CAgg CAggConverter::convertFixedQuad(const HSFixedQuad& quad) const {
  const auto& [tl, tr, bl, br] = quad;
  if (allows(CAgg::kVector)) return numbersOf({tl.h, tl.v, tr.h, tr.v, bl.h, bl.v, br.h, br.v});
  if (allowsObject()) return newFixedArray({tl.h, tl.v, tr.h, tr.v, bl.h, bl.v, br.h, br.v});
  if (allows(CAgg::kFixedRect)) return boxOf(quad);
  return allows(CAgg::kFixedPoint) ? convertFixedRect(boxOf(quad)) : convertvoid();
}

CAgg CAggConverter::convertFixedMatrix(const HSFixedMatrix& matrix) const {
  const auto& [a, b, c, d, h, v] = matrix;
  if (allows(CAgg::kVector)) return numbersOf({a, b, c, d, h, v});
  if (allowsObject()) return newFixedArray({a, b, c, d, h, v});
  return convertvoid();
}

// --- From a vector ---------------------------------------------------------------------------------------

CAgg CAggConverter::convertNumbers(CAgg::Vector& elements) const {
  if (allows(CAgg::kPDColorValueRec)) return colorOf(elements);
  if (allows(CAgg::kPDTextSelectRangeRec)) return rangeOf(elements);
  if (allows(CAgg::kFixedPoint)) {
    const auto [h, v] = fixedNumbers<2>(elements);
    return HSFixedPoint{h, v};
  }
  if (allows(CAgg::kFixedQuad)) {
    const auto n = fixedNumbers<8>(elements);
    return HSFixedQuad{{n[0], n[1]}, {n[2], n[3]}, {n[4], n[5]}, {n[6], n[7]}};
  }
  if (allows(CAgg::kFixedRect)) {
    const auto [left, bottom, right, top] = fixedNumbers<4>(elements);
    return HSFixedRect{.left = left, .top = top, .right = right, .bottom = bottom};
  }
  if (allows(CAgg::kCFPRect)) {
    if (elements.size() != 4) return CFPRect();
    return CFPRect{.bottom = elements[1].todouble(),
                   .left = elements[0].todouble(),
                   .right = elements[2].todouble(),
                   .top = elements[3].todouble()};
  }
  if (allows(CAgg::kFixedMatrix)) {
    const auto n = fixedNumbers<6>(elements);
    HSFixedMatrix matrix;
    HSFixed* fields[] = {&matrix.a, &matrix.b, &matrix.c, &matrix.d, &matrix.h, &matrix.v};
    for (std::size_t i = 0; i < std::min(elements.size(), n.size()); i++) *fields[i] = n[i];
    return matrix;
  }
  return convertvoid();
}

#include "plugin/core/values/HFPDColorValue.h"

#include <algorithm>

#include "host/api/HavrSupport.h"
#include "host/api/MoxNumbers.h"
#include "plugin/core/geometry/HFFixedNumber.h"

namespace {

constexpr HSFixed kHalf = kFixedOne / 2;

std::size_t componentsOf(int8_t space) {
  switch (space) {
    case kColorGray:
      return 1;
    case kColorRGB:
      return 3;
    case kColorCMYK:
      return 4;
    default:
      return 0;
  }
}

HSFixed inverse(HSFixed value) { return HFFixedDifference(kFixedOne, value); }

// How bright the eye takes three colours of the same strength to be.
HSFixed luminance(const HSFixed* rgb) {
  const double sum = 0.3 * rgb[0] + 0.59 * rgb[1] + 0.11 * rgb[2];
  return HavrSupport::doubleToFixed(sum / kFixedOne);
}

PDColorValue toRGB(const PDColorValue& color) {
  const HSFixed* v = color.value;
  switch (color.space) {
    case kColorGray:
      return HFPDColorValueSet(kColorRGB, v[0], v[0], v[0]);
    case kColorCMYK: {
      const auto light = [black = v[3]](HSFixed ink) { return inverse(std::min(kFixedOne, HFFixedSum(ink, black))); };
      return HFPDColorValueSet(kColorRGB, light(v[0]), light(v[1]), light(v[2]));
    }
    default:
      return HFPDColorValueSet(kColorRGB, kHalf, kHalf, kHalf);
  }
}

PDColorValue toGray(const PDColorValue& color) {
  switch (color.space) {
    case kColorRGB:
      return HFPDColorValueSet(kColorGray, luminance(color.value));
    case kColorCMYK: {
      const HSFixed ink = HFFixedSum(luminance(color.value), color.value[3]);
      return HFPDColorValueSet(kColorGray, inverse(std::min(kFixedOne, ink)));
    }
    default:
      return HFPDColorValueSet(kColorGray, kHalf);
  }
}

PDColorValue toCMYK(const PDColorValue& color) {
  const HSFixed* v = color.value;
  switch (color.space) {
    case kColorGray:
      return HFPDColorValueSet(kColorCMYK, 0, 0, 0, inverse(v[0]));
    case kColorRGB:
      return HFPDColorValueSet(kColorCMYK, inverse(v[0]), inverse(v[1]), inverse(v[2]));
    default:
      return HFPDColorValueSet(kColorCMYK, 0, 0, 0, kHalf);
  }
}

HSFixed fixedOfByte(uint32_t byte) { return HavrSupport::doubleToFixed((byte & 0xFF) / 255.0); }

uint8_t byteOfFixed(HSFixed value) {
  return uint8_t((255 * int64_t{std::clamp(value, 0, kFixedOne)} + kHalf) / kFixedOne);
}

std::string numberText(HSFixed value) {
  char text[34];
  HavrSupport::fixedToText(value, text, sizeof text, 4);
  return text;
}

}  // namespace

PDColorValue HFPDColorValueFromRGB(uint8_t red, uint8_t green, uint8_t blue) {
  return HFPDColorValueSet(kColorRGB, fixedOfByte(red), fixedOfByte(green), fixedOfByte(blue));
}

PDColorValue HSInt32ToPDColorValue(uint32_t packed, PDColorSpace space) {
  const HSFixed bytes[] = {fixedOfByte(packed >> 24), fixedOfByte(packed >> 16), fixedOfByte(packed >> 8),
                           fixedOfByte(packed)};
  switch (space) {
    case kColorRGB:
      return HFPDColorValueSet(space, bytes[1], bytes[2], bytes[3]);
    case kColorCMYK:
      return HFPDColorValueSet(space, bytes[0], bytes[1], bytes[2], bytes[3]);
    case kColorGray:
      return HFPDColorValueSet(space, HavrSupport::doubleToFixed(int32_t(packed)));
    default:
      return HFPDColorValueSet(kColorNone);
  }
}

bool HFPDColorValueEqual(const PDColorValue& a, const PDColorValue& b) {
  return a.space == b.space && std::equal(a.value, a.value + componentsOf(a.space), b.value);
}

bool HFPDColorValueConvert(PDColorValue& color, PDColorSpace space) {
  if (color.space == space) return true;
  switch (space) {
    case kColorNone:
      color = HFPDColorValueSet(kColorNone);
      return true;
    case kColorRGB:
      color = toRGB(color);
      return true;
    case kColorGray:
      color = toGray(color);
      return true;
    case kColorCMYK:
      color = toCMYK(color);
      return true;
    default:
      return false;
  }
}

HFColorBytes HFPDColorValueGetRGB(PDColorValue color) {
  HFPDColorValueConvert(color, kColorRGB);
  return {byteOfFixed(color.value[0]), byteOfFixed(color.value[1]), byteOfFixed(color.value[2])};
}

std::string HFPDColorValueGetScript(const PDColorValue& color, HFPaint paint) {
  const bool isGray = color.space == kColorRGB && color.value[0] == color.value[1] && color.value[1] == color.value[2];
  const std::size_t count = isGray ? 1 : componentsOf(color.space);
  std::string script;
  for (std::size_t i = 0; i < count; ++i) script.append(numberText(color.value[i])).append(" ");
  const bool fill = paint == HFPaint::fill;
  if (count == 1) script += fill ? "g" : "G";
  if (count == 3) script += fill ? "rg" : "RG";
  if (count == 4) script += fill ? "k" : "K";
  return script;
}

MoxObj HFPDColorValueGetMoxObj(MoxDoc document, const PDColorValue& color) {
  return Mox::newNumbers(document, color.value, int32_t(componentsOf(color.space)));
}

std::optional<PDColorValue> HFPDColorValueFromMoxObj(MoxObj object) {
  if (Mox::objectType(object) != kMoxArray) return std::nullopt;
  const int32_t count = Mox::arrayLength(object);
  PDColorValue color = HFPDColorValueSet(count == 1   ? kColorGray
                                         : count == 3 ? kColorRGB
                                         : count == 4 ? kColorCMYK
                                                      : kColorNone);
  const auto components = int32_t(componentsOf(color.space));
  return Mox::readNumbers(object, color.value, components) == components ? color : HFPDColorValueSet(kColorNone);
}

// Colours of annotations as PDF has them: gray, RGB, CMYK, or none, which draws nothing.
#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "host/api/HostTypes.h"

// Values are fixed-point numbers from 0 to 1; a space uses as many as it has letters.
constexpr PDColorValue HFPDColorValueSet(PDColorSpace space, HSFixed c1 = 0, HSFixed c2 = 0, HSFixed c3 = 0,
                                         HSFixed c4 = 0) {
  return {.space = space, .value = {c1, c2, c3, c4}};
}
PDColorValue HFPDColorValueFromRGB(uint8_t red, uint8_t green, uint8_t blue);
// Bytes of a packed number: 0xRRGGBB, or 0xCCMMYYKK. For gray the number itself is the value.
PDColorValue HSInt32ToPDColorValue(uint32_t packed, PDColorSpace space);

bool HFPDColorValueEqual(const PDColorValue& a, const PDColorValue& b);  // two without colour are equal

// False, and the colour stays, for a space that does not exist. No colour turns into a middle gray.
bool HFPDColorValueConvert(PDColorValue& color, PDColorSpace space);

struct HFColorBytes {
  uint8_t red, green, blue;
  friend bool operator==(const HFColorBytes&, const HFColorBytes&) = default;
};
HFColorBytes HFPDColorValueGetRGB(PDColorValue color);

// The operator that sets the colour in a content stream: "0.5 g", "1 0 0 RG"; empty for no colour.
enum class HFPaint { fill, stroke };
std::string HFPDColorValueGetScript(const PDColorValue& color, HFPaint paint);

// An array of as many numbers as the space has; empty for no colour.
MoxObj HFPDColorValueGetMoxObj(MoxDoc document, const PDColorValue& color);
// No result when the object is no array. One with another count of numbers, or with something else in it, means no
// colour.
std::optional<PDColorValue> HFPDColorValueFromMoxObj(MoxObj object);

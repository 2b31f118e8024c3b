// How a comment draws its text: font, size, colours and spacing. It stands in the comment's default appearance
// (/DA) as a few operators: "0 0 1 rg /Helv 12 Tf".
//
//   TextAppearance_t appearance;
//   DAFromString(text, appearance);
//   appearance.fontSize = size;
//   text = DAGetString(appearance, false);
#pragma once

#include <cstdint>
#include <string>

#include "host/api/HostTypes.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/core/text/CEStr.h"
#include "plugin/core/values/HFPDColorValue.h"

struct TextAppearance_t {
  PDColorValue strokeColor = HFPDColorValueSet(kColorGray);
  PDColorValue fillColor = HFPDColorValueSet(kColorGray);
  HSFixed charSpacing = 0;
  HSFixed wordSpacing = 0;
  HSFixed horizontalScaling = 100 * kFixedOne;  // percent
  HSFixed leading = 0;
  HSFixed textRise = 0;
  int32_t renderMode = 0;
  HSFixed fontSize = 12 * kFixedOne;
  HSAtom fontName = Helv_K;       // as the resources call it
  HSFixedMatrix textMatrix = {};  // read, but not written
};

// Everything that the text does not set gets its default. Operators that have nothing to do with text are passed
// over. False for one that lacks its operands: what stands before it is read, what follows is not.
bool DAFromString(const CEStr& text, TextAppearance_t& appearance);

// The font is always written, the rest can be left out where it is as usual.
std::string DAGetString(const TextAppearance_t& appearance, bool omitDefaults);

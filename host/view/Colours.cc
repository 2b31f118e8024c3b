/*
 * Makes a PDF colour the source that cairo paints with, its fixed-point parts turned into doubles
 * and CMYK into RGB by plain arithmetic.
 */
#include "host/view/Colours.h"

#include "host/core/FixedNumbers.h"

namespace viewer {

void setSourceColour(cairo_t* cairo, const PDColorValue& colour) {
  const auto part = [&](int i) { return toDouble(colour.value[i]); };
  switch (colour.space) {
    case kColorGray:
      return cairo_set_source_rgb(cairo, part(0), part(0), part(0));
    case kColorRGB:
      return cairo_set_source_rgb(cairo, part(0), part(1), part(2));
    case kColorCMYK: {
      // Black dims all three: cyan 0.5 with black 0.5 leaves red 0.25.
      const double light = 1 - part(3);
      return cairo_set_source_rgb(cairo, (1 - part(0)) * light, (1 - part(1)) * light, (1 - part(2)) * light);
    }
    default:
      return cairo_set_source_rgb(cairo, 0, 0, 0);
  }
}

}  // namespace viewer

/*
 * Turns the colours of PDF files into those of GDK and back, and tells how bright a GDK colour
 * looks.
 */
#include "host/widgets/Colours.h"

#include <algorithm>
#include <cmath>

#include "host/core/FixedNumbers.h"

namespace viewer {
namespace {

constexpr double kFullLight = 65535;

GdkColor rgb(double red, double green, double blue) {
  // Without the clamp, values outside 0 to 1 would not fit into 16 bits; -0.1 becomes 0.
  const auto part = [](double light) { return guint16(std::lround(std::clamp(light, 0.0, 1.0) * kFullLight)); };
  return {0, part(red), part(green), part(blue)};
}

}  // namespace

GdkColor gdkColourOf(const PDColorValue& colour) {
  const auto part = [&](int i) { return toDouble(colour.value[i]); };
  switch (colour.space) {
    case kColorGray:
      return rgb(part(0), part(0), part(0));
    case kColorRGB:
      return rgb(part(0), part(1), part(2));
    case kColorCMYK: {
      // What black leaves over scales each part: magenta 0.5 with black 0.2 gives a green of 0.5 *
      // 0.8 = 0.4.
      const double light = 1 - part(3);
      return rgb((1 - part(0)) * light, (1 - part(1)) * light, (1 - part(2)) * light);
    }
    // All other colour spaces end as black.
    default:
      return {};
  }
}

void setSourceColour(cairo_t* cairo, const PDColorValue& colour) {
  const GdkColor shown = gdkColourOf(colour);
  gdk_cairo_set_source_color(cairo, &shown);
}

PDColorValue colourValueOf(const GdkColor& colour) {
  const auto part = [](guint16 light) { return toFixed(light / kFullLight); };
  return {kColorRGB, {part(colour.red), part(colour.green), part(colour.blue), 0}};
}

double brightnessOf(const GdkColor& colour) {
  // Green counts most: pure green gives 0.59, pure blue 0.11.
  return (0.3 * colour.red + 0.59 * colour.green + 0.11 * colour.blue) / kFullLight;
}

}  // namespace viewer

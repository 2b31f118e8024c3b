/*
 * Converts colours between the values of PDF files and those of GDK, and weighs how bright they
 * are.
 */
#include "host/widgets/Colors.h"

#include <algorithm>
#include <cmath>

#include "host/core/FixedNumbers.h"

namespace viewer {
namespace {

constexpr double kFullLight = 65535;

GdkColor rgb(double red, double green, double blue) {
  // Clamping comes first, as a light above 1 would not fit into 16 bits: 1.2 becomes 65535.
  const auto part = [](double light) { return guint16(std::lround(std::clamp(light, 0.0, 1.0) * kFullLight)); };
  return {0, part(red), part(green), part(blue)};
}

}  // namespace

GdkColor gdkColorOf(const PDColorValue& color) {
  const auto part = [&](int i) { return toDouble(color.value[i]); };
  switch (color.space) {
    case kColorGray:
      return rgb(part(0), part(0), part(0));
    case kColorRGB:
      return rgb(part(0), part(1), part(2));
    case kColorCMYK: {
      // Black dims all three parts alike: cyan 0.2 with black 0.5 leaves a red of 0.8 * 0.5 = 0.4.
      const double light = 1 - part(3);
      return rgb((1 - part(0)) * light, (1 - part(1)) * light, (1 - part(2)) * light);
    }
    default:
      return {};
  }
}

void setSourceColor(cairo_t* cairo, const PDColorValue& color) {
  const GdkColor shown = gdkColorOf(color);
  gdk_cairo_set_source_color(cairo, &shown);
}

PDColorValue colorValueOf(const GdkColor& color) {
  const auto part = [](guint16 light) { return toFixed(light / kFullLight); };
  // The fourth value has no meaning in RGB and is 0.
  return {kColorRGB, {part(color.red), part(color.green), part(color.blue), 0}};
}

double brightnessOf(const GdkColor& color) {
  // The weights add up to 1, so full light in all parts gives 1.
  return (0.3 * color.red + 0.59 * color.green + 0.11 * color.blue) / kFullLight;
}

}  // namespace viewer

/*
 * Draws the wave under each quad as a small form filled with a pattern. The inherited
 * createAppearance calls drawLine for each quad; drawLine derives scale, angle and place from the
 * quad, has createWave build a form as long as needed in the pattern's own units, and draws it
 * through the matrix. The two functions at the end register and remove the factory for such marks.
 */
#include "plugin/model/types/marks/CPDSquiggly.h"

#include <cmath>
#include <numbers>

#include "host/api/HavrSupport.h"
#include "host/api/PDModel.h"
#include "plugin/appearance/geometry/HFFixedMatrix.h"
#include "plugin/appearance/geometry/HFFixedRect.h"
#include "plugin/appearance/layout/Patterns.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/richtext/fonts/FontStore.h"

namespace {

constexpr HSFixed kWaveHeight = 12 * kFixedOne;  // of the pattern's tile

struct PatternSpace {
  HSAtom name, base;
};
// The pattern takes its colour from setFillColorN, so the base space has to match the colour's own
// kind. Anything but RGB and CMYK falls to gray.
PatternSpace patternSpaceFor(const PDColorValue& color) {
  switch (color.space) {
    case kColorRGB:
      return {PatternDeviceRGB_K, DeviceRGB_K};
    case kColorCMYK:
      return {PatternDeviceCMYK_K, DeviceCMYK_K};
    default:
      return {PatternDeviceGray_K, DeviceGray_K};
  }
}

}  // namespace

MoxObj CPDSquiggly::createWave(HSFixed length) {
  const MoxDoc document = PDModel::objectStore(getDoc());
  const PDColorValue color = getStrokeColor();
  const PatternSpace space = patternSpaceFor(color);
  const HSFixedRect band = HFFixedRectSet(0, 0, length, kWaveHeight);

  CLayout wave;
  wave.addColorSpaceResource(space.name, kNoAtom,
                             SimplePatternColorSpaceGetOrNew(FontGetDefaultStore(document), space.base));
  wave.addPatternResource(squiggly_K);
  wave.setFillColorSpace(space.name);
  wave.setFillColorN(squiggly_K, color);
  wave.rect(band);
  wave.fill();
  wave.setBBox(band);  // without room for a pen: the form would be shifted by it
  return wave.createStream(document);
}

void CPDSquiggly::drawLine(CLayout& layout, const HSFixedQuad& quad) {
  const auto [start, end] = quadToPoints(quad);
  const CFPPoint from = CFPPoint::fromFixed(start), to = CFPPoint::fromFixed(end);
  const double unit = HavrSupport::fixedToDouble(PDTextMarkPenWidth(quad));
  // For upright text 36 points high the unit is 36 / 16 = 2.25, so width is 0.9 and height 0.5;
  // the band of 12 units becomes 6 points high.
  const double width = unit / 2.5, height = unit / 4.5;  // of the pattern's unit on the page

  HSFixedMatrix place;
  HFFixedMatrixScale(place, HavrSupport::doubleToFixed(width), HavrSupport::doubleToFixed(height));
  // Scaling comes before turning, so that the wave is stretched along its own line and not along
  // the page's axes; the move comes last and puts its origin at the line's start.
  HFFixedMatrixRotate(place, std::atan2(to.v - from.v, to.h - from.h) * 180 / std::numbers::pi);
  HFFixedMatrixTranslate(place, start.h, start.v);

  const HSAtom name = layout.generateResourceName(XObject_K, "F");
  // The matrix scales the form, so its length is divided by that scale first: 90 points at a width
  // of 0.9 need 100 units. The width must not be 0; createAppearance skips quads whose pen would
  // be.
  layout.addXObjectResource(name, kNoAtom, createWave(HavrSupport::doubleToFixed(from.distanceTo(to) / width)));
  layout.gsave();
  layout.concatMatrix(place);
  layout.doForm(name, false);
  layout.grestore();
}

void PDSquigglyInit() {
  gCPDAnnotFactory->addImplFactory(Squiggly_K, std::make_unique<CPDTextMarkFactoryOf<CPDSquiggly>>());
}

void PDSquigglyTerm() { gCPDAnnotFactory->removeImplFactory(Squiggly_K); }

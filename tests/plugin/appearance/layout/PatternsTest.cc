#include <gtest/gtest.h>

#include "host/api/Core.h"
#include "plugin/appearance/layout/CLayout.h"
#include "plugin/appearance/layout/Patterns.h"
#include "plugin/core/values/HFPDColorValue.h"
#include "plugin/richtext/fonts/FontStore.h"
#include "tests/support/DrawnPage.h"

TEST(Patterns, AreMadeOnceAndFoundAgain) {
  const DrawnPage page;
  const MoxObj store = FontGetDefaultStore(page.objects());
  EXPECT_FALSE(PatternGet(store, squiggly_K));
  EXPECT_FALSE(PatternGetOrNew(store, Core::atomFromText("polka dots")));
  const MoxObj pattern = PatternGetOrNew(store, squiggly_K);
  EXPECT_TRUE(pattern);
  EXPECT_EQ(PatternGetOrNew(store, squiggly_K), pattern);
  const MoxObj space = SimplePatternColorSpaceGetOrNew(store, DeviceRGB_K);
  EXPECT_EQ(ColorSpaceGet(store, PatternDeviceRGB_K), space);
  EXPECT_EQ(SimplePatternColorSpaceGetOrNew(store, DeviceRGB_K), space);
  PatternDelete(store, squiggly_K);
  PatternDelete(store, squiggly_K);
  EXPECT_FALSE(PatternGet(store, squiggly_K));
}

TEST(Patterns, PaintInTheirColors) {
  const DrawnPage page;
  const PDColorValue colors[] = {HFPDColorValueFromRGB(255, 0, 0), HFPDColorValueFromRGB(0, 0, 255)};
  const HSAtom shade = Core::atomFromText("Shade");
  CLayout layout;
  layout.addPatternResource(shade, kNoAtom, SimpleAxialShadePatternNew(page.objects(), colors));
  layout.setFillColorSpace(Pattern_K);
  layout.setFillColorN(shade, {});
  layout.rect(0.0, 0.0, 50.0, 100.0);
  layout.fill();

  const MoxObj store = FontGetDefaultStore(page.objects());
  layout.addColorSpaceResource(PatternDeviceRGB_K, kNoAtom, SimplePatternColorSpaceGetOrNew(store, DeviceRGB_K));
  layout.addPatternResource(squiggly_K);
  layout.setFillColorSpace(PatternDeviceRGB_K);
  layout.setFillColorN(squiggly_K, colors[1]);
  layout.rect(50.0, 0.0, 50.0, 100.0);
  layout.fill();
  layout.addPageContents(page);

  const uint32_t shaded = page(25, 99);  // a tenth of the way
  EXPECT_NEAR(shaded >> 16, 230, 3);
  EXPECT_NEAR(shaded & 0xFF, 25, 3);
  EXPECT_LT(page(62.5, 6) >> 16, 0x80u) << "on the wave";
  EXPECT_EQ(page(65, 2), 0xFFFFFFu);
}

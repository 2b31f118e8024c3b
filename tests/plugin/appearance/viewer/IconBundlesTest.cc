#include "host/api/HavrView.h"
#include "plugin/appearance/viewer/IconBundles.h"
#include "plugin/core/HostStream.h"
#include "tests/support/WithPlugin.h"

namespace {

std::string pixels(HVIconBundle icon, int16_t state) {
  return HostStream(icon->procedures->openStream(icon, state)).readToEnd();
}

}  // namespace

TEST_F(WithPlugin, anIconHasThePicturesThatExist) {
  const HVIconBundle icon = miGetIconBundle6FromName("A_TypeWriter_Lg_H.png");
  ASSERT_NE(icon, nullptr);
  int32_t width = 0, height = 0;
  icon->procedures->measure(icon, &width, &height);
  EXPECT_EQ(width, 24);
  EXPECT_EQ(height, 24);
  EXPECT_EQ(pixels(icon, kIconNormal).size(), std::size_t(24 * 24 * 4));
  EXPECT_NE(pixels(icon, kIconHot), pixels(icon, kIconNormal));
  EXPECT_EQ(icon->procedures->openStream(icon, kIconDisabled), nullptr);

  EXPECT_EQ(miGetIconBundle6FromName("A_TypeWriter_Lg_H.png"), icon);
  EXPECT_EQ(miGetIconBundle6FromName("A_NoSuchThing_Lg_N.png"), nullptr);
  EXPECT_EQ(miGetIconBundle6FromName(""), nullptr);
}

TEST_F(WithPlugin, aLayeredIconGivesTheBaseAndThenTheOverlay) {
  const HVIconBundle base = miGetIconBundle6FromName("A_TypeWriter_Lg_N.png");
  const HVIconBundle overlay = mdCreateIconBundle6FromName("A_TypeWriter_Lg_H.png", "", "");
  ASSERT_TRUE(base && overlay);
  const HVIconBundle both = IconLayer(base, overlay);
  int32_t width = 0, height = 0;
  both->procedures->measure(both, &width, &height);
  EXPECT_EQ(width, 24);
  EXPECT_EQ(pixels(both, kIconNormal), pixels(base, kIconNormal) + pixels(overlay, kIconNormal));
  EXPECT_EQ(pixels(both, kIconHot), pixels(base, kIconHot)) << "the overlay has no picture for this state";
  EXPECT_EQ(both->procedures->openStream(both, kIconDisabled), nullptr);
  both->procedures->release(both);
  overlay->procedures->release(overlay);
}

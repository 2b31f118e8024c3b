/*
 * Checks regions by arithmetic on their bounding boxes and by inverting pixels on a shown page.
 */
#include "plugin/platform/unix/Regions.h"
#include "tests/support/ShownPage.h"

TEST(Regions, combine) {
  MDRegion region = mdRgnCreate(), other = mdRgnCreate();
  mdRgnAddHVRect(region, {30, 10, 10, 20});  // sides out of order
  mdRgnAddHVRect(other, {20, 10, 100000, 20});
  MDRegion both = mdRgnCopy(region);
  mdRgnAND(both, other);
  EXPECT_EQ(mdRgnGetHVRect(both), (HVRect{20, 10, 30, 20}));
  // 10 to 30 without the shared 20 to 30 leaves 10 to 20.
  mdRgnXOR(region, both);
  EXPECT_EQ(mdRgnGetHVRect(region), (HVRect{10, 10, 20, 20}));
  // The right side of 100000 ends at 32767, the largest signed 16-bit number.
  mdRgnOR(region, other);
  EXPECT_EQ(mdRgnGetHVRect(region), (HVRect{10, 10, 32767, 20}));
  // Cropping gives {10, 10, 50, 15}; the move by -3 and 2.5 gives {7, 12.5, 47, 17.5}, and the
  // halves are dropped.
  mdRgnCropToHVRect(region, {0, 0, 50, 15});
  mdRgnOffset(region, -3 * kFixedOne, kFixedOne * 5 / 2);
  EXPECT_EQ(mdRgnGetHVRect(region), (HVRect{7, 12, 47, 17}));
}

TEST_F(ShownPage, aRegionIsInvertedWithoutItsHole) {
  const HVRect area = onScreen(200, 250, 300, 350);
  const HVRect hole{area.left + 20, area.top + 20, area.right - 20, area.bottom - 20};
  MDRegion region = mdRgnCreate(), inner = mdRgnCreate();
  mdRgnAddHVRect(region, area);
  mdRgnAddHVRect(inner, hole);
  mdRgnXOR(region, inner);
  mdRgnDrawInvert(region, view);
  EXPECT_EQ(colorAt(area.left, area.top), ~kGreen & 0xFFFFFF);
  EXPECT_EQ(colorAt(hole.left, hole.top), kGreen);
  // Inverting twice restores the colour.
  mdRgnDrawInvert(region, view);
  EXPECT_EQ(colorAt(area.left, area.top), kGreen);
}

/*
 * Checks the conversion of points and rectangles between page and window, and the object that
 * switches a view to another page for the length of a scope.
 */
#include "plugin/core/HostExceptions.h"
#include "plugin/viewer/CHVPageViewPageSwitch.h"
#include "plugin/viewer/CHVPoint.h"
#include "plugin/viewer/CHVRect.h"
#include "plugin/viewer/HVRect.h"
#include "tests/support/ShownPage.h"

TEST_F(ShownPage, pointsAndRectanglesGoToThePageAndBack) {
  const CHVPoint point(view, {.h = 100, .v = 300});
  // Window coordinates are whole pixels, so the way back may be off by up to 1.
  EXPECT_TRUE(point.toUserSpace(view).isNear({.h = 100, .v = 300}, 1));
  EXPECT_TRUE(isPointOnPage(view, point.x, point.y));
  EXPECT_FALSE(isPointOnPage(view, -5, point.y));

  const CFPRect area{.bottom = 40, .left = 10, .right = 200, .top = 90};
  const CHVRect rect(view, area);
  // Page coordinates grow upwards and window coordinates downwards: the page's top of 90 lies
  // above its bottom of 40, but is the smaller number here.
  EXPECT_LT(rect.top, rect.bottom);
  const CFPRect back = rect.toUserSpace(view);
  EXPECT_NEAR(back.top, area.top, 1);
  EXPECT_NEAR(back.left, area.left, 1);
  EXPECT_EQ(HSFixedUserRectToHVDevRect(view, area.toFixedRect()), rect);
  const HSFixedQuad quad = HFHVPageViewDeviceQuadToPage(view, HFHVRectToQuad(rect));
  EXPECT_EQ(CFPPoint::fromFixed(quad.bottomRight), (CFPPoint{back.right, back.bottom}));

  EXPECT_FALSE(guarded([] { CHVPoint().toUserSpace({}); }));
  EXPECT_EQ(Core::errorCode(), kErrorBadParameter);
}

TEST_F(ShownPage, aPageSwitchLastsForItsScope) {
  const CHVPoint before(view, CFPPoint{});
  {
    const CHVPageViewPageSwitch onSecond(view, 1);
    EXPECT_EQ(HavrView::pageNumberOfPageView(view), 1);
    EXPECT_GT(CHVPoint(view, CFPPoint{}).y, before.y);
    // The inner switch finds page 1 and returns to it, then the outer one returns to page 0.
    const CHVPageViewPageSwitch again(view, 1);
  }
  EXPECT_EQ(HavrView::pageNumberOfPageView(view), 0);
  for (const int32_t page : {-1, 3}) EXPECT_FALSE(guarded([&] { CHVPageViewPageSwitch(view, page); })) << page;
  EXPECT_EQ(HavrView::pageNumberOfPageView(view), 0);
}

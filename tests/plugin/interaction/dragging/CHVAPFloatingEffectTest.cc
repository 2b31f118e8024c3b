/*
 * Checks how a form is drawn while it floats over a page: which way up it stands, whether it
 * follows the zoom, how much of a huge one is painted and what closing the document does to it. A
 * two-coloured flag is handed to the effect, placed by its middle and then registered with the
 * page view. The colours of pixels near that middle tell the result.
 */
#include "host/view/page/ShownDocuments.h"
#include "plugin/appearance/layout/CLayout.h"
#include "plugin/core/GetScratchPDDoc.h"
#include "plugin/interaction/dragging/CHVAPFloatingEffect.h"
#include "plugin/viewer/CHVRect.h"
#include "tests/support/WindowDriver.h"

namespace {

class CHVAPFloatingEffectTest : public WindowDriver {
 protected:
  // Red on the left and blue on the right, four times as wide as it is high.
  static MoxObj flag(double height) {
    CLayout layout;
    for (const int half : {0, 1}) {
      layout.setFillRGB(half ? 0 : kFixedOne, 0, half ? kFixedOne : 0);
      layout.rect(half * 2 * height, 0.0, 2 * height, height);
      layout.fill();
    }
    // The form lives in the scratch document, not in the one in the window, which a test closes.
    return layout.createStream(PDModel::objectStore(GetScratchPDDoc(true)));
  }

  Spot show(CHVAPFloatingEffect& effect, MoxObj form) {
    const Spot middle = at(300, 400);
    effect.UpdateAppearanceToDraw(form);
    effect.SetMidPoint({view, {300, 400}});
    effect.RegisterWithPageView(view);
    return middle;
  }
};

TEST_F(CHVAPFloatingEffectTest, isUprightOrTurnedWithThePageAndFollowsTheZoom) {
  open({{"page /Rotate 90"}});
  for (const bool turns : {false, true}) {
    setZoom(1);
    CHVAPFloatingEffect effect(turns);
    const Spot middle = show(effect, flag(15));
    const CHVRect before = effect.DoGetPosition();
    EXPECT_EQ(before.height() > before.width(), turns);
    // On a page turned by 90 the flag's left end points up, so red is looked for above the middle,
    // not left of it.
    EXPECT_EQ(colorAt(turns ? middle.movedBy(0, -25) : middle.movedBy(-25, 0)), kRed);
    EXPECT_EQ(colorAt(turns ? middle.movedBy(0, 25) : middle.movedBy(25, 0)), kBlue);
    setZoom(2);
    EXPECT_NEAR(CHVRect(effect.DoGetPosition()).width(), 2 * before.width(), 1);
  }
}

// At this size a buffer for all of it would take 160 gigabytes.
TEST_F(CHVAPFloatingEffectTest, onlyWhatIsSeenOfAHugePictureIsDrawn) {
  open({{}});
  CHVAPFloatingEffect effect(true);
  effect.ForceDimensions(400'000, 100'000);
  const Spot middle = show(effect, flag(10));
  EXPECT_EQ(colorAt(middle.movedBy(-5, 0)), kRed);
  EXPECT_EQ(colorAt(middle.movedBy(5, 0)), kBlue);
  // Each half is 200,000 wide, so a middle 5000 further right brings red to where blue was. With y
  // at 0 the picture still reaches 50,000 up and down.
  effect.SetMidPoint({effect.GetMidPoint().x + 5000, 0});
  effect.RedrawOnPageView(view);
  EXPECT_EQ(colorAt(middle.movedBy(5, 0)), kRed);
}

TEST_F(CHVAPFloatingEffectTest, outlivesItsDocument) {
  open({{}});
  CHVAPFloatingEffect effect(false);
  show(effect, flag(15));
  viewer::closeShown(document);
  EXPECT_FALSE(effect.GetHVPageView());
  open({{}});
  EXPECT_EQ(colorAt(show(effect, flag(15)).movedBy(10, 0)), kBlue);
}

}  // namespace

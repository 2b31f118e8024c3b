/*
 * Hovers over a page in a driven window and reads the pixels back to see whether the anchor under
 * the pointer is outlined. SetUp registers a finder that tells two anchors apart by the horizontal
 * position alone, hover calls the tracker directly, and isMarked looks for paint in a box of a
 * given page. Whether anything is drawn depends on the ShowMigrationAnchor preference, which want
 * switches.
 */
#include <algorithm>

#include "host/api/HavrViewUserInterface.h"
#include "host/api/Mox.h"
#include "host/api/PDModel.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/core/geometry/CFPRect.h"
#include "plugin/interaction/tools/MigrationUI.h"
#include "plugin/viewer/CHVPoint.h"
#include "tests/support/WindowDriver.h"

namespace {

using MigrationUI::Anchor;

// The left half of the first page is a word, its right half an element that goes on on the second page.
constexpr CFPRect kWord{.bottom = 600, .left = 100, .right = 200, .top = 650};
constexpr CFPRect kElement{.bottom = 600, .left = 400, .right = 500, .top = 650};

class MigrationUITest : public WindowDriver {
 protected:
  void SetUp() override {
    WindowDriver::SetUp();
    MigrationUI::registerAnchorFinder({
        .findSourceContext = [](PDDoc document, int32_t page, HSFixedPoint point, HSAtom) -> Anchor {
          // Points left of 300 give the word on the page asked about. All others give the element,
          // whose box comes from the next callback and lies on page 1 whichever page is under the
          // pointer.
          if (point.h < 300 * kFixedOne) return {Anchor::kWord, {}, page, {kWord.toFixedQuad()}};
          return {Anchor::kStructureElement, Mox::newDictionary(PDModel::objectStore(document), false, 1)};
        },
        .getBBoxesFromStructureElement = [](PDDoc, MoxObj, int32_t, int32_t) -> std::vector<Anchor::Box> {
          return {{1, kElement.toFixedRect()}};
        },
        .getStructureType = [](MoxObj) -> HSAtom { return Form_K; },
    });
    // Both pages are blank, so isMarked can take a pixel that is not white for the outline or its
    // label.
    open({{}, {}});
    setZoom(0.25);
  }
  void TearDown() override {
    want(false);
    MigrationUI::registerAnchorFinder({});
    WindowDriver::TearDown();
  }

  static void want(bool wanted) {
    HavrViewUserInterface::setBooleanPreference("HVGeneral", "ShowMigrationAnchor", wanted);
  }
  void hover(double h, double v) {
    const CHVPoint point(view, {h, v});
    MigrationUI::trackStructuralContext(view, point.x, point.y, Text_K);
  }
  bool isMarked(const CFPRect& box, int page) {
    const std::vector<uint32_t> all = pixels(at(box.left, box.top, page), at(box.right, box.bottom, page));
    return std::ranges::any_of(all, [](uint32_t color) { return color != kWhite; });
  }
};

TEST_F(MigrationUITest, theAnchorUnderThePointerIsOutlinedWhenThatIsWanted) {
  hover(150, 620);
  EXPECT_FALSE(isMarked(kWord, 0));
  want(true);
  hover(160, 620);
  EXPECT_TRUE(isMarked(kWord, 0));

  hover(450, 620);
  EXPECT_FALSE(isMarked(kWord, 0));
  EXPECT_FALSE(isMarked(kElement, 0));
  EXPECT_TRUE(isMarked(kElement, 1));
  // The label stands right above the box: 50 high and moved up by 50, it covers 650 to 700.
  const CFPRect label = CFPRect(kElement).offset(0, kElement.height());
  EXPECT_TRUE(isMarked(label, 1));

  // Changing the tool takes outline and label away although the pointer has not moved.
  HavrView::setActiveTool(HavrView::toolOfType(Select_K), true);
  EXPECT_FALSE(isMarked(kElement, 1));
  EXPECT_FALSE(isMarked(label, 1));
  HavrView::setActiveTool(HavrView::defaultTool(), true);
}

}  // namespace

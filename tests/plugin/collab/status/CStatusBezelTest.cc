/*
 * Checks that the news stay clear of a comment while somebody types into it, both when the news
 * come during the typing and when they are already there. Heights are measured in the window,
 * where y grows downwards, and compared with heights on the page.
 */
#include "plugin/collab/status/CStatusBezel.h"
#include "tests/support/WindowDriver.h"

namespace {

class CStatusBezelTest : public WindowDriver, CStatusBezel::Handler {
 protected:
  void showNews() {
    run([this] {
      bezel.showAlert(document, CStatusBezel::Mode::kOffer, CHSText("2 new comments\n\nClick here to see them"),
                      nullptr);
    });
  }
  int heightOfNews() {
    showNews();
    const int height = at("2 new comments\n\nClick here to see them").y;
    run([this] { bezel.hide(); });
    return height;
  }

  CStatusBezel bezel{*this};

 private:
  bool didClick() override { return false; }
  void didChangeConnectedState() override {}
  void didFade() override {}
};

TEST_F(CStatusBezelTest, newsCoverNoTextThatSomebodyWrites) {
  // The number is the x of the double click that starts the typing: 110 lies in the note's /Rect
  // from 100 to 120, 410 in the box from 400 to 600.
  const std::pair<std::vector<std::string>, double> cases[] = {
      {{"/Subtype /Text /Rect [100 760 120 780] /F 28 /Popup A2", "/Subtype /Popup /Rect [400 700 600 785] /Parent A1"},
       110},
      {{"/Subtype /FreeText /Rect [400 750 600 780] /F 4 /DA (0 g /Helv 12 Tf) /Contents (Box)"}, 410}};
  for (const auto& [comments, x] : cases) {
    open({comments});
    const int usual = heightOfNews();
    EXPECT_LT(usual, at(500, 700).y);
    doubleClick(at(x, 770));
    type("words");
    // The pop-up reaches from 600 to 785 on the page, so news below 600 leave it uncovered.
    EXPECT_GT(heightOfNews(), at(500, 600).y);
    press("Escape", 2);
    EXPECT_EQ(heightOfNews(), usual);

    open({comments});
    showNews();
    doubleClick(at(x, 770));
    type("words");
    EXPECT_GT(at("2 new comments\n\nClick here to see them").y, at(500, 600).y) << "it makes way";
    run([this] { bezel.hide(); });
    press("Escape", 2);
  }
}

}  // namespace

/*
 * Checks how pages are laid out on sheets and in which order the sheets come. Both tests give
 * paper of 600 x 800 and turn the result of sheetsFor into a short text, so that a row of
 * expectations is one string. The first looks at place, turn and scale of a single page, the
 * second only at page numbers.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <string>

#include "host/print/Sheets.h"

namespace {

using viewer::PaperAndOrder;
using viewer::PrintablePage;

// "1:0,0*100" is page 1 at the lower left corner in its full size; "turned" goes before the pages of such a sheet.
std::string described(const std::vector<PrintablePage>& pages, const PaperAndOrder& how) {
  std::string text;
  for (const viewer::Sheet& sheet : sheetsFor(pages, how)) {
    text += text.empty() ? "" : " | ";
    text += sheet.isTurned ? "turned" : "upright";
    for (const viewer::Sheet::Place& place : sheet.pages)
      text += " " + std::to_string(place.page) + ":" + std::to_string(std::lround(place.left)) + "," +
              std::to_string(std::lround(place.bottom)) + "*" + std::to_string(std::lround(place.scale * 100));
  }
  return text;
}

// On paper of 600 x 800.
TEST(Sheets, pagesLieInTheMiddleOfTheirPlaces) {
  // A page shrinks to fit but does not grow. The portrait page on turned paper of 800 x 600 gets
  // 600 / 800 = 0.75, is 450 wide and starts at (800 - 450) / 2 = 175. With a margin of 30 the
  // room is 540 x 740, the scale 0.9, and the height of 720 leaves 10 below: 30 + 10 = 40.
  const PrintablePage portrait{1, 600, 800}, landscape{1, 800, 600}, small{1, 200, 300}, large{1, 1200, 1600};
  const struct {
    PrintablePage page;
    PaperAndOrder how;
    const char* sheet;
  } cases[] = {
      {portrait, {}, "upright 1:0,0*100"},
      {landscape, {}, "turned 1:0,0*100"},
      {portrait, {.isLandscape = true}, "turned 1:175,0*75"},
      {small, {}, "upright 1:200,250*100"},
      {small, {.isLandscape = true}, "turned 1:300,150*100"},
      {large, {}, "upright 1:0,0*50"},
      {portrait, {.scale = 0.5}, "upright 1:150,200*50"},
      {portrait, {.margin = 30}, "upright 1:30,40*90"},
      {portrait, {.pagesPerSheet = 4}, "upright 1:0,400*50"},
      {landscape, {.pagesPerSheet = 2}, "upright 1:33,400*67"},
  };
  for (auto [page, how, sheet] : cases) {
    how.width = 600;
    how.height = 800;
    EXPECT_EQ(described({page}, how), sheet);
  }
}

TEST(Sheets, comeInTheOrderThatWasChosen) {
  std::vector<PrintablePage> pages;
  for (int number = 1; number <= 5; ++number) pages.push_back({number, 300, 400});
  const auto numbers = [&](PaperAndOrder how) {
    how.width = 600;
    how.height = 800;
    std::string text;
    for (const viewer::Sheet& sheet : sheetsFor(pages, how)) {
      // From the top left to the lower right.
      std::vector<viewer::Sheet::Place> places = sheet.pages;
      // The greater bottom comes first, then the smaller left. Rows hold together only because
      // pages of equal size have exactly equal bottoms.
      std::ranges::sort(places, {}, [](const auto& place) { return std::pair(-place.bottom, place.left); });
      for (const auto& place : places) text += std::to_string(place.page);
      text += ' ';
    }
    return text;
  };
  EXPECT_EQ(numbers({.pagesPerSheet = 4}), "1234 5 ");
  EXPECT_EQ(numbers({.pagesPerSheet = 4, .order = 3}), "4321 5 ") << "from the lower right, by rows";
  EXPECT_EQ(numbers({.pagesPerSheet = 4, .order = 4}), "1324 5 ") << "by columns";
  EXPECT_EQ(numbers({.sheets = PaperAndOrder::kOdd, .isReversed = true}), "5 3 1 ");
  // Collated copies repeat the whole run; without collating each sheet is repeated at once.
  EXPECT_EQ(numbers({.sheets = PaperAndOrder::kEven, .copies = 2}), "2 4 2 4 ");
  EXPECT_EQ(numbers({.sheets = PaperAndOrder::kEven, .copies = 2, .isCollated = false}), "2 2 4 4 ");
}

}  // namespace

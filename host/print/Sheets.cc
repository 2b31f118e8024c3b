/*
 * Plans sheets from page sizes alone, without drawing. The pages are cut into groups, each group
 * gets the grid that suits its first page, and the finished sheets are then picked, reversed and
 * repeated, in that order.
 */
#include "host/print/Sheets.h"

#include <algorithm>
#include <cmath>
#include <span>

namespace viewer {
namespace {

// Places of one size, side by side.
struct Grid {
  int columns, rows;
  bool isTurned;
  double width, height;  // of a place

  // The narrower direction decides, and 1.0 keeps small pages from growing.
  double scaleOf(const PrintablePage& page) const { return std::min({1.0, width / page.width, height / page.height}); }
};

Grid gridOf(const PaperAndOrder& how, int columns, int rows, bool isTurned) {
  const double width = (isTurned ? how.height : how.width) - 2 * how.margin;
  const double height = (isTurned ? how.width : how.height) - 2 * how.margin;
  return {columns, rows, isTurned, width / columns, height / rows};
}

// The one in which the page is largest. Who has chosen "Landscape" gets that; "Portrait" is only what is usual.
Grid bestGrid(const PaperAndOrder& how, const PrintablePage& page) {
  // 6 pages give 2 by 3, 2 give 1 by 2. Two A4 pages reach 0.5 above each other on upright paper
  // but about 0.71 side by side on a turned sheet, which therefore wins. The small surplus keeps
  // the earlier grid when two are equal.
  const int few = std::max(1, int(std::sqrt(how.pagesPerSheet))), many = std::max(1, how.pagesPerSheet / few);
  Grid best = gridOf(how, few, many, how.isLandscape);
  for (const bool isTurned : {how.isLandscape, true})
    for (const auto& [columns, rows] : {std::pair(few, many), std::pair(many, few)})
      if (const Grid grid = gridOf(how, columns, rows, isTurned); grid.scaleOf(page) > best.scaleOf(page) + 1e-6)
        best = grid;
  return best;
}

Sheet sheetOf(std::span<const PrintablePage> pages, const PaperAndOrder& how) {
  const Grid grid = bestGrid(how, pages.front());
  Sheet sheet{{}, grid.isTurned};
  // Bit 4 means columns first and swaps the meaning of the other two. With order 5 in a 2 by 2
  // grid, index 1 starts at column 0, row 1 and ends at column 1, row 0: lower right.
  const bool downFirst = how.order & 4;
  const bool fromRight = how.order & (downFirst ? 1 : 2), fromBottom = how.order & (downFirst ? 2 : 1);
  for (int index = 0; index < int(pages.size()); ++index) {
    const PrintablePage& page = pages[size_t(index)];
    int column = downFirst ? index / grid.rows : index % grid.columns;
    int row = downFirst ? index % grid.rows : index / grid.columns;
    if (fromRight) column = grid.columns - 1 - column;
    if (!fromBottom) row = grid.rows - 1 - row;  // counted from the bottom
    // The chosen scale comes after the fitting, so above 1 a page can reach beyond its place. Its
    // middle stays where it is.
    const double scale = grid.scaleOf(page) * how.scale;
    sheet.pages.push_back({page.number, how.margin + (column + 0.5) * grid.width - page.width * scale / 2,
                           how.margin + (row + 0.5) * grid.height - page.height * scale / 2, scale});
  }
  return sheet;
}

}  // namespace

std::vector<Sheet> sheetsFor(const std::vector<PrintablePage>& pages, const PaperAndOrder& how) {
  std::vector<Sheet> once;
  const size_t perSheet = size_t(std::max(1, how.pagesPerSheet));
  // Sheets are numbered from 1 before any is dropped or reversed: 5 pages by twos make 3 sheets,
  // of which odd keeps the first and third.
  for (size_t first = 0, number = 1; first < pages.size(); first += perSheet, ++number)
    if (how.sheets == PaperAndOrder::kAll || (how.sheets == PaperAndOrder::kOdd) == (number % 2 == 1))
      once.push_back(sheetOf(std::span(pages).subspan(first, std::min(perSheet, pages.size() - first)), how));
  if (how.isReversed) std::ranges::reverse(once);
  std::vector<Sheet> all;
  const size_t copies = size_t(std::max(1, how.copies));
  // Two sheets in two copies come as 0, 1, 0, 1 when collated, else as 0, 0, 1, 1.
  for (size_t index = 0; index < once.size() * copies; ++index)
    all.push_back(once[how.isCollated ? index % once.size() : index / copies]);
  return all;
}

}  // namespace viewer

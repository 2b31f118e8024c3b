// Decides which pages lie where on which sheets of paper.
#pragma once

#include <cstdint>
#include <vector>

namespace viewer {

struct PaperAndOrder {
  double width = 595, height = 842;  // of the paper, upright, in points
  double margin = 0;                 // on all sides: what the printer cannot reach
  bool isLandscape = false;          // all sheets are turned, else those whose pages are then larger
  double scale = 1;                  // of a page that fills its place
  int pagesPerSheet = 1;
  int order = 0;  // as in GtkNumberUpLayout
  enum Side { kAll, kOdd, kEven } sheets = kAll;
  bool isReversed = false;
  int copies = 1;
  bool isCollated = true;
};

struct PrintablePage {
  int32_t number;
  double width, height;  // as shown
};

// A turned sheet is read from its right side: its pages lie on a sheet as wide as the paper is high.
struct Sheet {
  struct Place {
    int32_t page;
    double left, bottom, scale;
  };
  std::vector<Place> pages;
  bool isTurned = false;
};

// Pages are made smaller where they would not fit, never larger, and lie in the middle of their place.
std::vector<Sheet> sheetsFor(const std::vector<PrintablePage>& pages, const PaperAndOrder& how);

}  // namespace viewer

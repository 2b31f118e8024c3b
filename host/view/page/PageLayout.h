// Decides where the pages of a document lie: one below the other on a long sheet, and how their own coordinates become
// pixels of it.
#pragma once

#include <cairo.h>

#include <cstdint>
#include <vector>

#include "host/api/HostTypes.h"

namespace viewer {

// The visible part of a page in user space, and how it is turned.
struct PageShape {
  double left = 0, bottom = 0, right = 612, top = 792;
  int rotation = 0;  // 0, 90, 180, 270, clockwise

  bool isSideways() const { return rotation == 90 || rotation == 270; }
  double width() const { return isSideways() ? top - bottom : right - left; }  // as shown
  double height() const { return isSideways() ? right - left : top - bottom; }
};

// The matrix leads from user space to the page as shown, its top left corner at the origin, y downwards.
cairo_matrix_t pageMatrix(const PageShape& shape, double scale);

class PageLayout {
 public:
  static constexpr int kMargin = 12;  // round the pages and between them, in pixels

  void setPages(std::vector<PageShape> shapes) { shapes_ = std::move(shapes); }
  // Takes the pixels for a point, and the width that there is to fill: pages stand in its middle.
  void place(double scale, int availableWidth);

  int count() const { return int(shapes_.size()); }
  bool has(int page) const { return page >= 0 && page < count(); }
  const PageShape& shape(int page) const;  // raises for a page that is not there
  double scale() const { return scale_; }
  int width() const { return width_; }
  int height() const { return height_; }

  // The rectangle is on the sheet. It is empty for a page that is not there: timers and pictures may come when it has
  // just been deleted.
  HVRect pageRect(int page) const;
  // Answers the page at that height; between two pages the nearer one. -1 without pages.
  int pageAt(int y) const;

  // These answer the scale at which the widest page fills the width, and the one at which a page fits as a whole.
  double scaleForWidth(int availableWidth) const;
  double scaleForPage(int page, int availableWidth, int availableHeight) const;

 private:
  std::vector<PageShape> shapes_;
  std::vector<int> tops_;
  double scale_ = 1;
  int width_ = 0;
  int height_ = 0;
};

}  // namespace viewer

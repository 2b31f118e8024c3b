/*
 * Stacks page rectangles from top to bottom on one sheet measured in pixels and turns page
 * coordinates into pixels. place() must run after the shapes or the scale change: it fills in
 * tops_, width_ and height_, which pageRect() and pageAt() then read. The two functions that
 * answer a scale read only the shapes, so a caller can ask for a scale first and hand it to
 * place().
 */
#include "host/view/page/PageLayout.h"

#include <algorithm>
#include <cmath>

#include "host/core/Errors.h"

namespace viewer {
namespace {

constexpr int kLongestSheet = 2'000'000'000;

int pixels(double points, double scale) { return std::max(1, int(std::lround(points * scale))); }

}  // namespace

cairo_matrix_t pageMatrix(const PageShape& shape, double scale) {
  cairo_matrix_t matrix;
  const double s = scale;
  switch (shape.rotation) {
    case 90:
      // A page turned by 90 shows its lower left corner at the top left: x becomes s * (y -
      // bottom), y becomes s * (x - left).
      cairo_matrix_init(&matrix, 0, s, s, 0, -s * shape.bottom, -s * shape.left);
      break;
    case 180:
      cairo_matrix_init(&matrix, -s, 0, 0, s, s * shape.right, -s * shape.bottom);
      break;
    case 270:
      cairo_matrix_init(&matrix, 0, -s, -s, 0, s * shape.top, s * shape.right);
      break;
    default:
      cairo_matrix_init(&matrix, s, 0, 0, -s, -s * shape.left, s * shape.top);
  }
  return matrix;
}

void PageLayout::place(double scale, int availableWidth) {
  scale_ = scale;
  int widest = 0;
  int top = kMargin;
  tops_.clear();
  tops_.reserve(shapes_.size());
  for (const PageShape& shape : shapes_) {
    tops_.push_back(top);
    // The sum stops at kLongestSheet, so a very long document cannot overflow int. Two pages 792
    // high at scale 1 start at 12 and 816, and the sheet ends at 1620.
    top += std::min(pixels(shape.height(), scale) + kMargin, kLongestSheet - top);
    widest = std::max(widest, pixels(shape.width(), scale));
  }
  height_ = shapes_.empty() ? 0 : top;
  width_ = std::max(availableWidth, widest + 2 * kMargin);
}

const PageShape& PageLayout::shape(int page) const {
  if (!has(page)) raise(kErrorBadParameter, "the page view shows no such page");
  return shapes_[size_t(page)];
}

HVRect PageLayout::pageRect(int page) const {
  if (!has(page)) return {};
  const int width = pixels(shape(page).width(), scale_);
  const int left = (width_ - width) / 2;
  const int top = tops_[size_t(page)];
  return {left, top, left + width, top + pixels(shape(page).height(), scale_)};
}

int PageLayout::pageAt(int y) const {
  if (tops_.empty()) return -1;
  // With tops 12 and 816, the gap from 804 to 816 splits at 810: 809 answers page 0, 810 page 1.
  const auto below = std::upper_bound(tops_.begin(), tops_.end(), y + kMargin / 2);
  return std::max(0, int(below - tops_.begin()) - 1);
}

double PageLayout::scaleForWidth(int availableWidth) const {
  double widest = 1;
  for (const PageShape& shape : shapes_) widest = std::max(widest, shape.width());
  return std::max(1, availableWidth - 2 * kMargin) / widest;
}

double PageLayout::scaleForPage(int page, int availableWidth, int availableHeight) const {
  const PageShape& one = shape(page);
  return std::min(std::max(1, availableWidth - 2 * kMargin) / one.width(),
                  std::max(1, availableHeight - 2 * kMargin) / one.height());
}

}  // namespace viewer

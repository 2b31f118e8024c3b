// Pictures of a page as two readers of different make draw it.
#pragma once

#include <gtest/gtest.h>

#include <algorithm>
#include <fstream>
#include <string>
#include <vector>

#include "host/core/files/Files.h"
#include "tests/host/text/TextPage.h"

class PagePicture {
 public:
  static PagePicture byPoppler(const std::string& file) {
    const std::string name = viewer::temporaryPlatformPath("");
    printedBy("pdftoppm -r 72 -cropbox -gray -singlefile " + file + " " + name);
    return PagePicture(name + ".pgm");
  }
  static PagePicture byMupdf(const std::string& file) {
    const std::string name = viewer::temporaryPlatformPath("pgm");
    printedBy("mutool draw -q -r 72 -c gray -o " + name + " " + file);
    return PagePicture(name);
  }

  // Also counts pale colours as ink, such as that of a highlight.
  PagePicture withPaleInk() && {
    lightestInk_ = 235;
    return std::move(*this);
  }

  // The part of the inked spots here that the other picture has too, give or take a pixel.
  double sharedWith(const PagePicture& other) const {
    int inked = 0, shared = 0;
    for (int y = 0; y < height_; ++y)
      for (int x = 0; x < width_; ++x)
        if (isInked(x, y)) {
          ++inked;
          shared += other.hasInkNear(x, y);
        }
    return inked ? double(shared) / inked : 0;
  }

  // The box round all ink, in points from the page's lower left corner.
  HSFixedRect inkedBox() const {
    int left = width_, top = height_, right = 0, bottom = 0;
    for (int y = 0; y < height_; ++y)
      for (int x = 0; x < width_; ++x)
        if (isInked(x, y)) {
          left = std::min(left, x);
          right = std::max(right, x + 1);
          top = std::min(top, y);
          bottom = std::max(bottom, y + 1);
        }
    return boxOf(left, height_ - top, right, height_ - bottom);
  }

 private:
  explicit PagePicture(const std::string& name) {
    std::ifstream file(name, std::ios::binary);
    std::string kind;
    int white = 0;
    file >> kind >> width_ >> height_ >> white;
    file.get();
    pixels_.resize(size_t(width_) * size_t(height_));
    file.read(pixels_.data(), std::streamsize(pixels_.size()));
    EXPECT_TRUE(kind == "P5" && file.good()) << name;
    std::remove(name.c_str());
  }

  bool isInked(int x, int y) const {
    return x >= 0 && y >= 0 && x < width_ && y < height_ && uint8_t(pixels_[size_t(y * width_ + x)]) <= lightestInk_;
  }
  bool hasInkNear(int x, int y) const {
    for (int dy = -1; dy <= 1; ++dy)
      for (int dx = -1; dx <= 1; ++dx)
        if (isInked(x + dx, y + dy)) return true;
    return false;
  }

  int width_ = 0, height_ = 0;
  std::vector<char> pixels_;
  int lightestInk_ = 127;
};

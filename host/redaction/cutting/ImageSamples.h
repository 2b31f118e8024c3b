// The pixels of an image, whatever it was stored with, and a new image made of them.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "host/core/Effort.h"
#include "host/pdf/objects/Entries.h"

namespace viewer::content {

struct ImageSize {
  size_t width, height;
  static ImageSize of(const Object& image);  // refuses nonsense
};

// Makes a new image of such data, with no entries but those that tell how it is painted. Masks are the original's.
Object storedImage(const Object& entries, const std::string& data, const std::string& filter, QPDF& pdf);

class ImageSamples {
 public:
  // Refuses an image that does not decode without a warning, or is too large.
  ImageSamples(const Object& image, Effort& effort);

  // From now on, blank pixels are those that show nothing, where they were white.
  void takeAsOpacity();
  // True when blank pixels are sure to leave white paper white.
  bool hasWhiteBlanks() const { return hasWhiteBlanks_; }
  void blank(size_t row, size_t begin, size_t end);

  // Stores the pixels without loss.
  Object stored(QPDF& pdf) const;

 private:
  void decode(const Object& image, Effort& effort);
  void decodeByDrawing(const Object& image, Effort& effort);
  bool chooseBlank(double wanted);  // false: it only comes near
  size_t rowLength() const { return (size_.width * components_ * bits_ + 7) / 8; }

  Object entries_;
  ImageSize size_;
  size_t components_ = 1, bits_ = 1;
  std::string data_;
  std::vector<bool> blank_;  // for each component: all bits set, or none
  bool hasWhiteBlanks_ = false;
};

}  // namespace viewer::content

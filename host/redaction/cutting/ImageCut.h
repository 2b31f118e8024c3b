// Cuts the pixels that regions touch out of an image and of its masks, for one place where it is drawn.
#pragma once

#include <string>
#include <vector>

#include "host/redaction/cutting/ImageSamples.h"
#include "host/redaction/cutting/JPEGCut.h"
#include "host/redaction/geometry/Regions.h"

namespace viewer::content {

class ImageCut {
 public:
  // The matrix leads from the page to the image's unit square.
  ImageCut(const Object& image, const Matrix& fromPage, const SomeRegions& regions, Effort& effort);

  // True when no pixel has to change: there is only one, which shows beside the regions as well.
  bool isEmpty() const;
  // The signature is the same for cuts that make the same copy.
  std::string signature() const;

  struct Copy {
    Object image;
    bool isBlank;  // false: it may paint something where the regions are
  };
  Copy make(QPDF& pdf, Effort& effort) const;

 private:
  struct Layer {
    std::string key;  // of a mask; empty for the image itself
    Object image;
    std::vector<PixelSpan> spans;
  };
  static std::vector<PixelSpan> spansOf(const ImageSize& size, const Matrix& fromPage, const SomeRegions& regions);

  std::vector<Layer> layers_;  // the image first
};

// Makes an image object of what stands in content between BI and EI. A colour space may be named in the resources.
Object imageOfInline(Object entries, const std::string& data, const Object& resources, QPDF& pdf);

}  // namespace viewer::content

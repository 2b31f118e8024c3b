// The words of a page, and which of them is nearest to a point.
#pragma once

#include <optional>
#include <vector>

#include "host/api/PDModel.h"
#include "plugin/appearance/geometry/FixedQuadVector.h"
#include "plugin/core/geometry/CFPPoint.h"
#include "plugin/core/geometry/CFPRect.h"

// Holds the list of the host for as long as it lives.
class PageWords {
 public:
  PageWords(PDDoc document, int32_t page);
  ~PageWords();
  PageWords(const PageWords&) = delete;
  PageWords& operator=(const PageWords&) = delete;

  int32_t page() const { return page_; }
  int32_t count() const { return int32_t(words_.size()); }
  PDWord operator[](int32_t index) const { return words_.at(std::size_t(index)); }
  FixedQuadVector quadsOf(int32_t index) const;

 private:
  const PDWordFinder finder_;
  const int32_t page_;
  std::vector<PDWord> words_;
};

CFPRect boundsOf(const HSFixedQuad& quad, const CFPMatrix& turn = {});
CFPPoint calculateCenter(const FixedQuadVector& quads);  // of all corners; the origin for none

struct CPDWordPoint {
  int32_t wordIndex;
  FixedQuadVector quads;
};
// The nearest word, however far away it is. No result on a page without words.
std::optional<CPDWordPoint> findNearestWordPoint(PDDoc document, int32_t page, HSFixedPoint point);

// Start and end of the cache behind that.
void WordPointsInit();
void WordPointsTerm();

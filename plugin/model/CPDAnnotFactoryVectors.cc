// Lists of comments as they are asked for: filtered and sorted.
#include <algorithm>

#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/model/CPDAnnotFilter.h"
#include "plugin/model/CPDAnnotLess.h"

namespace {

// The list comes in by value, so filtering and sorting leave the caller's own list alone. The
// filter runs first: comments that drop out need no sorting.
std::vector<CPDAnnot*> arranged(std::vector<CPDAnnot*> annots, CPDSortBy sortBy, bool descending,
                                CPDFilterCategory category) {
  gCPDAnnotFilter->keep(category, annots);
  if (sortBy != CPDSortBy::kSortByInternal) {
    CPDAnnotLess(sortBy, descending).sort(annots);
  } else if (descending) {
    std::ranges::reverse(annots);
  }
  return annots;
}

}  // namespace

std::vector<CPDAnnot*> CPDAnnotFactory::getAnnotVector(PDDoc document, CPDSortBy sortBy, bool descending,
                                                       CPDFilterCategory category) {
  return arranged(getAnnotVector(document), sortBy, descending, category);
}

std::vector<CPDAnnot*> CPDAnnotFactory::getAnnotVectorForPage(PDDoc document, int32_t page, CPDSortBy sortBy,
                                                              bool descending, CPDFilterCategory category) {
  return arranged(getAnnotVectorForPage(document, page), sortBy, descending, category);
}

// Keeps what others work out for single pages, until the page changes, its document closes or room is
// needed for another.
#pragma once

#include <cstddef>
#include <list>

#include "host/api/PDModel.h"

struct PDPageCacheRec {
  explicit PDPageCacheRec(size_t capacity) : capacity(capacity) {}
  ~PDPageCacheRec();
  PDPageCacheRec(const PDPageCacheRec&) = delete;
  PDPageCacheRec& operator=(const PDPageCacheRec&) = delete;

  struct Entry {
    PDDoc document;
    int32_t page;
    PDPageCacheEntry entry;
  };
  void add(PDDoc document, int32_t page, const PDPageCacheEntry& entry);
  void* find(PDDoc document, int32_t page);
  void drop(PDDoc document, int32_t page);  // -1: all pages of the document

  const size_t capacity;
  std::list<Entry> entries;  // the one used last in front
};

namespace viewer {

void providePageCaches();

}  // namespace viewer

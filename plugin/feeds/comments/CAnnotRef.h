// How stores and feeds name a comment: by its page, and its name there.
#pragma once

#include "plugin/core/CLazyAtom.h"
#include "plugin/core/values/CAgg.h"

struct CAnnotRef {
  CEStr name = "";
  int32_t page = 0;

  static CAnnotRef of(const CAgg& record) { return {record[name_K].toEStr(), record[page_K].toHSInt32()}; }
};

// Orders them by page, then by the characters of the name, in whatever encoding they are.
struct CAnnotRefLess {
  bool operator()(const CAnnotRef& a, const CAnnotRef& b) const {
    return a.page != b.page ? a.page < b.page : a.name.compare(b.name) < 0;
  }
};

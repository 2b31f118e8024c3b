// Comments of a review that came unasked, and that are not in the file yet. See HavrViewUserInterface::newsCame.
#pragma once

#include "host/pdf/documents/Documents.h"

namespace viewer {

class UnsavedNews {
 public:
  explicit UnsavedNews(Document& document) : document_(document) {}
  void noteArrival() { haveCome_ = true; }
  bool exist() { return haveCome_ = haveCome_ && document_.store().isModified(); }  // until the first save

 private:
  Document& document_;
  bool haveCome_ = false;
};

}  // namespace viewer

// One page as it goes onto a sheet, with the annotations that print.
#pragma once

#include <cairo.h>

#include <functional>
#include <string>

#include "host/pdf/documents/PrintJob.h"

namespace viewer {

class PrintedPage {
 public:
  PrintedPage(Document& document, PrintJob& job, int32_t number);

  // Tries it in another process, while `goesOn` says so. False for a page that is made to draw for ever, or to bring
  // the drawing library down.
  bool canBeDrawn(const std::function<bool()>& goesOn) const;
  // In the middle of the area, turned and shrunk to fit. As text and line art, or as a coarse picture.
  void draw(cairo_t* sheet, const cairo_rectangle_t& area, bool isCoarse) const;

 private:
  std::string file_;
};

}  // namespace viewer

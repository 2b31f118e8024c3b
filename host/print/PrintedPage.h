// Has the process that also draws for the screen draw a page as a picture, with the annotations that print: as a trial,
// since a page can be made to keep a printer busy for ever, and for what may only be printed coarsely.
#pragma once

#include <functional>

#include "host/pdf/documents/PrintJob.h"
#include "host/view/page/PageLayout.h"
#include "host/view/render/PageRenderer.h"

namespace viewer {

class PrintedPage {
 public:
  PrintedPage(Document& document, int32_t number, const std::vector<PrintedAnnotation>& annotations);

  const PageShape& shape() const { return shape_; }
  // The scale is in pixels for a point. The picture is not complete when `goesOn` has answered false.
  Picture picture(double scale, const std::function<bool()>& goesOn) const;

 private:
  PageShape shape_;
  PageFile file_;
};

}  // namespace viewer

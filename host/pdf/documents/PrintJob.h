// Pages on their way to paper: who is told, and what lies on them.
//
//   PrintJob job(document, shown, first, last);
//   for (const PrintedAnnotation& annotation : job.annotationsOf(page)) ...
#pragma once

#include <vector>

#include "host/api/PDModel.h"
#include "host/pdf/documents/Documents.h"

namespace viewer {

struct PrintedAnnotation {
  PDAnnot annotation;
  MoxObj appearance;  // a form; null when the file has none, and the drawing library is to find one
  HSFixedRect rect;
};

class PrintJob {
 public:
  // Without a document on screen nobody but the model is told, as in batch printing.
  PrintJob(Document& document, HVDoc shown, int32_t first, int32_t last);
  ~PrintJob();
  PrintJob(const PrintJob&) = delete;
  PrintJob& operator=(const PrintJob&) = delete;

  // In the order of the file, which is that of the screen; open notes on top.
  std::vector<PrintedAnnotation> annotationsOf(int32_t page);

 private:
  Document& document_;
  HVDoc shown_;
};

}  // namespace viewer

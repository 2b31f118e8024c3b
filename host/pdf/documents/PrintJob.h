// Finds out, for pages on their way to paper, what lies on them, and tells those who want to know of a print.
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
  // Without a document on screen only listeners of the PDF document are told, as in batch printing.
  PrintJob(Document& document, HVDoc shown, int32_t first, int32_t last);
  ~PrintJob();
  PrintJob(const PrintJob&) = delete;
  PrintJob& operator=(const PrintJob&) = delete;

  // The annotations are in the order of the file, which is that of the screen; open notes are on top.
  std::vector<PrintedAnnotation> annotationsOf(int32_t page);

 private:
  Document& document_;
  HVDoc shown_;
};

}  // namespace viewer

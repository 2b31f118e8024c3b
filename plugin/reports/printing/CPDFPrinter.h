// Prints a document, at the next idle time, on the first printer whose name has "PDF" in it.
//
// Nothing in Marqel calls it: the viewer prints.
#pragma once

#include "plugin/core/files/CHSPathName.h"

enum class PDFPrinterResult : int16_t { refused = 0, scheduled = 2 };

// With a path the job goes into that file. Refused without such a printer, without an active document that may be
// commented on, and while an earlier job waits. Nothing is printed when the document has lost its window by then.
PDFPrinterResult PDFPrinterPrint(PDDoc document, const CHSPathName& path = {});
void PDFPrinterTerm();  // drops a job that waits

// Documents on paper, as they are now, saved or not.
//
// All three raise when the document does not permit it, and when there is no such printer; nothing is printed then.
#pragma once

#include "host/api/HavrView.h"

// This is an operation on kPermDocument: printing at all, be it only as coarse pictures.
inline constexpr int32_t kPermLowQualityPrint = 11;

struct HVPrinter {
  uint32_t size = sizeof(HVPrinter);
  const char* name = nullptr;  // one of app.printerNames
};

struct HVPrintParameters {
  uint32_t size = sizeof(HVPrintParameters);
  bool showsDialog = false;
  const HVPrinter* printer = nullptr;  // null: the default one
  HSPath path = nullptr;               // without the dialog: a PDF file that takes the place of the printer
  HSFileSystem fileSystem = nullptr;
  bool wasCancelled = false;  // the host's answer
};

namespace HavrView {

HOST_OPERATION(gHavrViewHFT, 1400, printWithDialog, void(HVDoc document));
// Prints on the default printer, from the first page to the last, both included.
HOST_OPERATION(gHavrViewHFT, 1402, printPages, void(HVDoc document, int32_t first, int32_t last));
HOST_OPERATION(gHavrViewHFT, 1403, printWithParameters, void(HVDoc document, HVPrintParameters* parameters));

}  // namespace HavrView

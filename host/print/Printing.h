// Documents on paper, through GTK and its printers (see host/api/viewer/Printing.h). Only the dialog needs a display.
#pragma once

#include "host/api/viewer/Printing.h"

namespace viewer {

bool mayPrint(HVDoc document);
// Runs File > Print: the dialog, and an alert when it fails.
void printFromMenu(HVDoc document);

void providePrinting();

}  // namespace viewer

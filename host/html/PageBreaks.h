// Decides where a long page is cut into sheets: never through a line or a picture that a sheet could hold, and not
// through a
// framed block of up to half a sheet.
#pragma once

#include "host/html/LaidOutPage.h"

namespace viewer::html {

// Answers the top of each sheet, and the bottom of the last. Empty sheets at the end are left out.
std::vector<int32_t> pageBreaks(const LaidOutPage& page, int32_t sheetHeight);

}  // namespace viewer::html

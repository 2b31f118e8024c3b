// Table "PDFEditRead": reading page contents as elements.
#pragma once

#include "host/api/HostTable.h"
#include "host/api/HostTypes.h"

inline HFT gPDFEditReadHFT = nullptr;

namespace PDFEditRead {}  // namespace PDFEditRead

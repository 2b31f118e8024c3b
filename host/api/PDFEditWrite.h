// Table "PDFEditWrite": changing page contents as elements.
#pragma once

#include "host/api/HostTable.h"
#include "host/api/HostTypes.h"

inline HFT gPDFEditWriteHFT = nullptr;

namespace PDFEditWrite {}  // namespace PDFEditWrite

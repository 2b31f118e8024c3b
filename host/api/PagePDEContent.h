// Table "PagePDEContent": the editable contents of a page.
#pragma once

#include "host/api/HostTable.h"
#include "host/api/HostTypes.h"

inline HFT gPagePDEContentHFT = nullptr;

namespace PagePDEContent {}  // namespace PagePDEContent

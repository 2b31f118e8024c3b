// Table "PDModel": PDF documents, pages, annotations, fonts in documents.
#pragma once

#include "host/api/HostTable.h"
#include "host/api/HostTypes.h"

inline HFT gPDModelHFT = nullptr;

namespace PDModel {}  // namespace PDModel

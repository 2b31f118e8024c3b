// Writing open documents to files.
//
// A save that need not be a full one keeps the old contents of the file and adds the changed objects
// behind them. That takes the same time for one new comment whatever else the document holds, and
// signatures in it stay valid. Other saves write the document anew, without what is left over from
// former versions.
#pragma once

#include "host/pdf/documents/Documents.h"

namespace viewer {

void provideSaving();

}  // namespace viewer

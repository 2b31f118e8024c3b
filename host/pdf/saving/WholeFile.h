// Writes a document anew, without what is left over from former versions.
#pragma once

#include "host/pdf/saving/Destination.h"
#include "host/pdf/saving/NewFile.h"

namespace viewer {

NewFile writeWhole(Document& document, uint32_t saveFlags, Destination& destination, SaveProgress& progress);

}  // namespace viewer

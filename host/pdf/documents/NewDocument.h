// A document out of the bytes of a PDF that the viewer has just made. It has no file until it is saved.
#pragma once

#include <string>

#include "host/api/HostTypes.h"

namespace viewer {

PDDoc newDocumentOf(std::string bytes);  // for the caller to release; raises when they are no PDF

}  // namespace viewer

// The text of a comment, as HavrTextServices::annotationRichContents reads it.
#pragma once

#include "host/api/HostTypes.h"

namespace viewer {

// When this is false, only the beginning is read: the last run has "goesOn", and the text cannot be changed.
bool isTextWhole(PDAnnot annotation);

}  // namespace viewer

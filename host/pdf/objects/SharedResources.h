// Copies of resources that share what is equal, so that a stamp placed a hundred times brings its picture and its font
// into a document once.
#pragma once

#include "host/pdf/objects/ObjectStore.h"

namespace viewer {

// Answers a new direct dictionary for the target. Its pictures, forms, fonts and the like may be those of earlier such
// copies.
QPDFObjectHandle copyResources(QPDFObjectHandle resources, ObjectStore& target);

}  // namespace viewer

// Keeping pictures, fonts and forms from making documents large.
#pragma once

#include "host/api/Mox.h"
#include "host/api/PDModel.h"

namespace Mox {
// Makes a new indirect copy of a dictionary of resources. A resource that equals one which came into the target in this
// way before is not copied again: the two dictionaries share it, so neither may change it.
HOST_OPERATION(gMoxHFT, 1200, copyResources, MoxObj(MoxObj resources, MoxDoc target));
}  // namespace Mox

namespace PDModel {
// Reduces the pictures on all pages, and their masks, to at most 200 dots an inch at the size shown. A picture that
// would not become smaller by that stays as it is. Answers false when a page cannot be read.
HOST_OPERATION(gPDModelHFT, 1055, downsampleImages, bool(PDDoc document, void* reserved1, void* reserved2));
}  // namespace PDModel

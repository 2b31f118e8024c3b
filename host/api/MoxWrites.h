// More of the table "Mox": what comments write all the time, in one call.
#pragma once

#include "host/api/Mox.h"

namespace Mox {

// Puts an array of these numbers into the dictionary, as newNumbers and putEntry do together.
HOST_OPERATION(gMoxHFT, 1124, putNumbers, void(MoxObj dictionary, HSAtom key, const HSFixed* numbers, int32_t count));

// Makes the stream a form. Without a box it keeps its own, and so it does with its matrix; a given matrix comes on top
// of the one that it has. Raises when that is no matrix.
HOST_OPERATION(gMoxHFT, 1125, describeForm, void(MoxObj stream, const HSFixedMatrix* matrix, const HSFixedRect* box));

}  // namespace Mox

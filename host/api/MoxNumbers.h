// More of the table "Mox": arrays of numbers, such as rectangles, colours and points, in one call.
#pragma once

#include "host/api/Mox.h"

namespace Mox {

// Makes a direct array, as newArray and newFixed do element by element.
HOST_OPERATION(gMoxHFT, 1122, newNumbers, MoxObj(MoxDoc document, const HSFixed* numbers, int32_t count));

// Copies the elements until the first that is no number, at most so many, and answers how many there were. 0 for
// anything but an array.
HOST_OPERATION(gMoxHFT, 1123, readNumbers, int32_t(MoxObj array, HSFixed* numbers, int32_t most));

// Does the same for an entry that is an array; answers -1 when it is none, 0 when something else stands among the
// numbers. The array gets no handle, which would last as long as the array.
HOST_OPERATION(gMoxHFT, 1126, entryNumbers, int32_t(MoxObj dictionary, HSAtom key, HSFixed* numbers, int32_t most));

}  // namespace Mox

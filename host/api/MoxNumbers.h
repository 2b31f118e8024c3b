// More of the table "Mox": arrays of numbers, such as rectangles, colours and points, in one call.
#pragma once

#include "host/api/Mox.h"

namespace Mox {

// Makes a direct array, as newArray and newFixed do element by element.
inline constexpr HostOperation<&gMoxHFT, 1122, MoxObj(MoxDoc document, const HSFixed* numbers, int32_t count)>
    newNumbers{"newNumbers"};

// Copies the elements until the first that is no number, at most so many, and answers how many there were. 0 for
// anything but an array.
inline constexpr HostOperation<&gMoxHFT, 1123, int32_t(MoxObj array, HSFixed* numbers, int32_t most)> readNumbers{
    "readNumbers"};

// Does the same for an entry that is an array; answers -1 when it is none, 0 when something else stands among the
// numbers. The array gets no handle, which would last as long as the array.
inline constexpr HostOperation<&gMoxHFT, 1126, int32_t(MoxObj dictionary, HSAtom key, HSFixed* numbers, int32_t most)>
    entryNumbers{"entryNumbers"};

}  // namespace Mox

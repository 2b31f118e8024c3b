// More of the table "Mox": what comments write all the time, in one call.
#pragma once

#include "host/api/Mox.h"

namespace Mox {

// Puts an array of these numbers into the dictionary, as newNumbers and putEntry do together.
inline constexpr HostOperation<&gMoxHFT, 1124,
                               void(MoxObj dictionary, HSAtom key, const HSFixed* numbers, int32_t count)>
    putNumbers{"putNumbers"};

// Makes the stream a form. Without a box it keeps its own, and so it does with its matrix; a given matrix comes on top
// of the one that it has. Raises when that is no matrix.
inline constexpr HostOperation<&gMoxHFT, 1125, void(MoxObj stream, const HSFixedMatrix* matrix, const HSFixedRect* box)>
    describeForm{"describeForm"};

}  // namespace Mox

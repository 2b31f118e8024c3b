// Table "DigSigPrivHFT": annotations as part of a page. Optional; asked for at each use.
#pragma once

#include "host/api/HostTable.h"
#include "host/api/HostTypes.h"

inline HFT gDigSigPrivHFT = nullptr;

namespace DigSigPrivHFT {

// What draws the annotations as they look now, in page coordinates: a content stream, an array of them, or
// the null object. May add to the resources, a dictionary of the target.
inline constexpr HostOperation<&gDigSigPrivHFT, 10,
                               MoxObj(MoxDoc target, PDPage page, const PDAnnot* annotations, int32_t count,
                                      MoxObj resources)>
    flattenAnnotations{"flattenAnnotations"};

}  // namespace DigSigPrivHFT

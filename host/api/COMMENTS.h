// Table "COMMENTS", served by Marqel: what other plug-ins can do with comments.
#pragma once

#include "host/api/HostTable.h"
#include "host/api/HostTypes.h"

inline HFT gCommentsHFT = nullptr;

namespace COMMENTS {

// A new cabinet, destroyed by the caller, with all that is below the object. Streams, and what is
// reached a second time, are empty entries.
inline constexpr HostOperation<&gCommentsHFT, 17, HSCabinet(MoxObj object)> cabinetFromObject{"cabinetFromObject"};
// A new object in the document. The cabinet stays the caller's.
inline constexpr HostOperation<&gCommentsHFT, 18, MoxObj(PDDoc document, HSCabinet cabinet)> objectFromCabinet{
    "objectFromCabinet"};

}  // namespace COMMENTS

// Table "QRMPrivHFT": documents that are shown inside a web browser. Optional.
#pragma once

#include "host/api/HostTable.h"
#include "host/api/HostTypes.h"

inline HFT gQRMPrivHFT = nullptr;

namespace QRMPrivHFT {

// Names the program round the document: "Standalone" for the viewer's own windows. May be null; stays the host's.
inline constexpr HostOperation<&gQRMPrivHFT, 1000, const char*(HVDoc document)> browserName{"browserName"};
// Gives the cookies of a file on "QRMFileSys": texts under "collab" (type of store, "@", its settings), "page" (from 1)
// and "comment" (a name). Null when there are none; stays the host's.
inline constexpr HostOperation<&gQRMPrivHFT, 1005, HSCabinet(HSFile file)> fileCookies{"fileCookies"};
// Answers "URL;cookie;cookie...", a text of the caller's.
inline constexpr HostOperation<&gQRMPrivHFT, 4, HSText(HSCabinet cookies)> cookieText{"cookieText"};

}  // namespace QRMPrivHFT

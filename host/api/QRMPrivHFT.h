// Table "QRMPrivHFT": documents that are shown inside a web browser. Optional.
#pragma once

#include "host/api/HostTable.h"
#include "host/api/HostTypes.h"

inline HFT gQRMPrivHFT = nullptr;

namespace QRMPrivHFT {

// Names the program round the document: "Standalone" for the viewer's own windows. May be null; stays the host's.
HOST_OPERATION(gQRMPrivHFT, 1000, browserName, const char*(HVDoc document));
// Gives the cookies of a file on "QRMFileSys": texts under "collab" (type of store, "@", its settings), "page" (from 1)
// and "comment" (a name). Null when there are none; stays the host's.
HOST_OPERATION(gQRMPrivHFT, 1005, fileCookies, HSCabinet(HSFile file));
// Answers "URL;cookie;cookie...", a text of the caller's.
HOST_OPERATION(gQRMPrivHFT, 4, cookieText, HSText(HSCabinet cookies));

}  // namespace QRMPrivHFT

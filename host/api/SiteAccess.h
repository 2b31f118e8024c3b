// Which servers the scripts of a document may reach.
#pragma once

#include "host/api/HavrViewUserInterface.h"
#include "host/api/QSHFT.h"

namespace QSHFT {

// Answers whether the running script may ask for the URL in the name of that document, which may be null. A script that
// came with a document may do so only in the name of its own. This never asks the person.
HOST_OPERATION(gQSHFT, 1224, checkUrlAccess,
               bool(PDDoc document, const char* url, int32_t mode, bool flag1, bool flag2));

}  // namespace QSHFT

namespace HavrViewUserInterface {

// Answers whether the user lets the document reach the site of the text "URL". With "ShowUI" they are asked, once for a
// site while the document is open. If nobody can be asked, the answer is no.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 1280, allowsCrossDomain,
               bool(PDDoc document, int32_t flag, HSCabinet question));

}  // namespace HavrViewUserInterface

// Table "QSHFT", for those who work with the viewer's own scripts.
#pragma once

#include "host/api/QSHFT.h"

namespace QSHFT {

// Call this before asking for the menus and pages that scripts define. Only the first call does something.
HOST_OPERATION(gQSHFT, 1221, prepareEngine, void());
// Answers the document's object that scripts of that context may get, no matter whose script is running. Null for the
// scripts of another document.
HOST_OPERATION(gQSHFT, 1230, documentObjectFor, QSObject(QSContext context, PDDoc document));
// Answers the object that the document's own scripts see; null when none of them has run.
HOST_OPERATION(gQSHFT, 1231, objectOfOwnScripts, QSObject(PDDoc document));

}  // namespace QSHFT

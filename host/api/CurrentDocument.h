// Table "QSHFT": the document that a command means when it is not the one in front.
#pragma once

#include "host/api/QSHFT.h"

namespace QSHFT {

// Answers the document that was begun last, else that of the active window; null when there is neither.
HOST_OPERATION(gQSHFT, 1201, currentDocument, PDDoc());
// Calls of beginCurrentDocument and endCurrentDocument may be nested.
HOST_OPERATION(gQSHFT, 1202, beginCurrentDocument, void(PDDoc document));
HOST_OPERATION(gQSHFT, 1203, endCurrentDocument, void());

}  // namespace QSHFT

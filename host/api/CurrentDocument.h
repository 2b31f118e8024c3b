// Table "QSHFT": the document that a command means when it is not the one in front.
#pragma once

#include "host/api/QSHFT.h"

namespace QSHFT {

// Answers the document that was begun last, else that of the active window; null when there is neither.
inline constexpr HostOperation<&gQSHFT, 1201, PDDoc()> currentDocument{"currentDocument"};
// Calls of beginCurrentDocument and endCurrentDocument may be nested.
inline constexpr HostOperation<&gQSHFT, 1202, void(PDDoc document)> beginCurrentDocument{"beginCurrentDocument"};
inline constexpr HostOperation<&gQSHFT, 1203, void()> endCurrentDocument{"endCurrentDocument"};

}  // namespace QSHFT

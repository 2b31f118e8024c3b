// Table "QSHFT": the document that a command means when it is not the one in front.
#pragma once

#include "host/api/QSHFT.h"

namespace QSHFT {

// The one that was begun last, else that of the active window; null without either.
inline constexpr HostOperation<&gQSHFT, 1201, PDDoc()> currentDocument{"currentDocument"};
// They nest.
inline constexpr HostOperation<&gQSHFT, 1202, void(PDDoc document)> beginCurrentDocument{"beginCurrentDocument"};
inline constexpr HostOperation<&gQSHFT, 1203, void()> endCurrentDocument{"endCurrentDocument"};

}  // namespace QSHFT

// Table "QSHFT", for those who work with the viewer's own scripts.
#pragma once

#include "host/api/QSHFT.h"

namespace QSHFT {

// Call this before asking for the menus and pages that scripts define. Only the first call does something.
inline constexpr HostOperation<&gQSHFT, 1221, void()> prepareEngine{"prepareEngine"};
// Answers the document's object that scripts of that context may get, no matter whose script is running. Null for the
// scripts of another document.
inline constexpr HostOperation<&gQSHFT, 1230, QSObject(QSContext context, PDDoc document)> documentObjectFor{
    "documentObjectFor"};
// Answers the object that the document's own scripts see; null when none of them has run.
inline constexpr HostOperation<&gQSHFT, 1231, QSObject(PDDoc document)> objectOfOwnScripts{"objectOfOwnScripts"};

}  // namespace QSHFT

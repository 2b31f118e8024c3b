// How a document is protected and signed.
#pragma once

#include "host/pdf/documents/Documents.h"

namespace viewer {

// kNoAtom for a document without protection, else the handler's name: "Standard".
HSAtom securityHandlerOf(Document& document);
// True when a signature of its author tells which changes the document allows.
bool isCertified(Document& document);

void provideDocumentSecurity();

}  // namespace viewer

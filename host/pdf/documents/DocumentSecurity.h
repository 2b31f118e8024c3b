// How a document is protected and signed.
#pragma once

#include "host/pdf/documents/Documents.h"

namespace viewer {

// Answers kNoAtom for a document without protection, else the handler's name: "Standard".
HSAtom securityHandlerOf(Document& document);
// True when a signature of its author tells which changes the document allows.
bool isCertified(Document& document);
// False when that signature allows no more than filling in forms.
bool certificationAllowsComments(Document& document);
// True when its file has a signature that writing it anew would break.
bool isSigned(Document& document);
// Removes the signatures with their certificates. The fields stay, unsigned.
void removeSignatures(Document& document);

void provideDocumentSecurity();

}  // namespace viewer

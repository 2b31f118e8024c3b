// Reads and writes what a document says of itself: title and author, and the two identifiers of its file.
#pragma once

#include <string>

#include "host/pdf/documents/Documents.h"

namespace viewer {

struct DocumentIdentifiers {
  std::string permanent;  // the same in all copies
  std::string instance;   // another one after each save
};

DocumentIdentifiers identifiersOf(Document& document);                            // empty ones when there are none
void setIdentifiers(Document& document, const DocumentIdentifiers& identifiers);  // changes nothing else
std::string newIdentifier();

void provideDocumentInfo();

}  // namespace viewer

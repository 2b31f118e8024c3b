// Facts about the file that a save has written, and parts that both ways of writing one put into it.
#pragma once

#include <string>
#include <vector>

#include "host/pdf/documents/DocumentInfo.h"
#include "host/pdf/objects/FileSyntax.h"

namespace viewer {

struct NewFile {
  DocumentIdentifiers identifiers;
  BaseFile base;
  std::vector<QPDFObjectHandle> incomplete = {};  // objects that were written without their link to a deleted comment
};

DocumentIdentifiers newIdentifiers(Document& document);
// Answers the entries without << and >>. What describes the old table is left out.
std::string trailerEntries(Document& document, const DocumentIdentifiers& identifiers,
                           const ReferenceNumber& reference);

}  // namespace viewer

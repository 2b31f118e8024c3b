// A copy of an open document that differs from it in its scripts and its identifiers.
#pragma once

#include <map>
#include <optional>
#include <string>

#include "host/core/files/OwnedPath.h"
#include "host/pdf/documents/Documents.h"

namespace viewer {

struct CopyChanges {
  std::map<std::string, std::optional<std::string>> scripts;  // by name; one without a text is left out
  bool hasFreshIdentifiers = false;                           // else it keeps the permanent one
};

// The document stays as it is. Raises when it fails.
void saveCopy(Document& document, const OwnedPath& target, const CopyChanges& changes);

}  // namespace viewer

// A copy of an open document that differs from it in its scripts, its identifiers and impossible dates.
#pragma once

#include <ctime>
#include <map>
#include <optional>
#include <string>

#include "host/core/files/OwnedPath.h"
#include "host/pdf/documents/Documents.h"

namespace viewer {

struct CopyChanges {
  std::map<std::string, std::optional<std::string>> scripts;  // by name; one without a text is left out
  bool hasFreshIdentifiers = false;                           // else it keeps the permanent one
  std::optional<std::time_t> latestChange;                    // of a comment: a fast clock may have dated it later
};

// The document stays as it is. Raises when it fails.
void saveCopy(Document& document, const OwnedPath& target, const CopyChanges& changes);

}  // namespace viewer

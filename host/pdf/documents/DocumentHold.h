// Keeps a document as it is while long work on it lets others go on: they find it again unchanged, with its file, and
// open.
#pragma once

#include "host/pdf/documents/Documents.h"

namespace viewer {

class DocumentHold {
 public:
  explicit DocumentHold(Document& document);
  ~DocumentHold();
  DocumentHold(const DocumentHold&) = delete;
  DocumentHold& operator=(const DocumentHold&) = delete;

 private:
  const DocumentReference open_;
  const PDDoc document_;
};

// Call this before a document changes, is saved or closed. Raises while somebody else holds it.
void requireNoHold(PDDoc document);
[[noreturn]] void refuseHeldDocument();

}  // namespace viewer

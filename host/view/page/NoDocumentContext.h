// This is for a main loop in the middle of other work: while an object of this class lives, the document of the window
// in front is the active one, whatever context the work has entered.
#pragma once

#include <vector>

#include "host/api/HostTypes.h"

namespace viewer {

class NoDocumentContext {
 public:
  NoDocumentContext();
  ~NoDocumentContext();
  NoDocumentContext(const NoDocumentContext&) = delete;
  NoDocumentContext& operator=(const NoDocumentContext&) = delete;

 private:
  std::vector<HVDoc> contexts_;
};

}  // namespace viewer

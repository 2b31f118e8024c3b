/*
 * Keeps a list in which a document stands once for each hold on it. A hold adds an entry and takes
 * one equal entry out when it ends, so after two holds and one end the document is still held.
 */
#include "host/pdf/documents/DocumentHold.h"

#include <algorithm>
#include <vector>

#include "host/core/Errors.h"

namespace viewer {
namespace {

std::vector<PDDoc> gHeld;  // once for each hold

}  // namespace

DocumentHold::DocumentHold(Document& document) : open_(document), document_(document.handle()) {
  gHeld.push_back(document_);
}
DocumentHold::~DocumentHold() { gHeld.erase(std::ranges::find(gHeld, document_)); }

void requireNoHold(PDDoc document) {
  if (std::ranges::find(gHeld, document) != gHeld.end()) refuseHeldDocument();
}

void refuseHeldDocument() {
  raise(kErrorBadState, "Work on this document is still going on. Wait until it is done, or stop it with Escape.");
}

}  // namespace viewer

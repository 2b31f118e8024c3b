/*
 * Notes a document's flags on construction and puts them back on destruction. kDocNeedsSave is
 * split off the mask: it goes through the record of changes so far, the other bits through plain
 * flags.
 */
#include "plugin/appearance/objects/CKeepPDDocFlags.h"

#include "host/api/Mox.h"
#include "plugin/core/HostExceptions.h"

CKeepPDDocFlags::CKeepPDDocFlags(PDDoc document, uint32_t mask)
    : document_(document), mask_(mask & ~uint32_t{kDocNeedsSave}), isQuiet_(mask & kDocNeedsSave) {
  // Without a document both ends of the scope do nothing.
  if (!document_) return;
  if (mask_) saved_ = PDModel::documentFlags(document_);
  if (isQuiet_) changes_ = PDModel::changesSoFar(document_);
}

CKeepPDDocFlags::CKeepPDDocFlags(MoxDoc document, uint32_t mask)
    : CKeepPDDocFlags(PDModel::documentFromObjectStore(document), mask) {}

CKeepPDDocFlags::CKeepPDDocFlags(MoxObj object, uint32_t mask) : CKeepPDDocFlags(Mox::documentOfObject(object), mask) {}

CKeepPDDocFlags::~CKeepPDDocFlags() {
  if (!document_) return;
  guarded([this] {  // the work may have closed the document
    if (isQuiet_) PDModel::forgetChangesSince(document_, changes_);
    if (!mask_) return;
    // Setting and clearing only touch bits of the mask, so other flags keep what the work made of
    // them.
    PDModel::setDocumentFlags(document_, saved_ & mask_);
    PDModel::clearDocumentFlags(document_, mask_ & ~saved_);
  });
}

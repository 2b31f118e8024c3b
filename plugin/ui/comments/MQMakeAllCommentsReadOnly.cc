/*
 * Makes the comments read-only in one pass over the factory's list, after a scan that completes
 * this list. An undo block, where one is wanted, spans the whole loop.
 */
#include "plugin/ui/comments/MQMakeAllCommentsReadOnly.h"

#include <optional>

#include "plugin/core/CLazyAtom.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/model/scanner/CAnnotScannerMgr.h"

void MQMakeAllCommentsReadOnly(PDDoc document, bool asUndoableStep) {
  CAnnotScannerSyncScanPDDoc(document);
  std::optional<CPDUndoableBlock> block;
  if (asUndoableStep) block.emplace(document);
  for (CPDAnnot* annot : gCPDAnnotFactory->getAnnotVector(document))
    annot->setParam(readOnly_K, true, asUndoableStep ? kUndoable : kNoTrace);
}

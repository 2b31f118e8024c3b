/*
 * Keeps one shared document in a file-wide handle, made on first demand and emptied before it is
 * closed.
 */
#include "plugin/core/GetScratchPDDoc.h"

#include <utility>

#include "host/api/PDModel.h"

namespace {
PDDoc gScratchPDDoc;
}

PDDoc GetScratchPDDoc(bool create) {
  if (create && !gScratchPDDoc) gScratchPDDoc = PDModel::newDocument();
  return gScratchPDDoc;
}

void closeScratchPDDoc() {
  if (PDDoc document = std::exchange(gScratchPDDoc, {})) PDModel::closeDocument(document);
}

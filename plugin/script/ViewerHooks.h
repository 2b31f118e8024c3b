// What scripts learn about comments from higher layers, which fill these in at their start.
#pragma once

#include <vector>

#include "host/api/HostTypes.h"

class CPDAnnot;

struct HQSViewerHooks {
  std::vector<CPDAnnot*> (*selectedAnnots)(HVDoc document) = nullptr;  // of the selection "Authoring"
  HVIconBundle (*iconOfAnnot)(PDAnnot annot) = nullptr;                // 83 pixels wide; null without a handler
};

inline HQSViewerHooks gHQSViewerHooks;

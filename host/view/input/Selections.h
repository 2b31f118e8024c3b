// The selection in a document: one thing of one type at a time.
#pragma once

#include "host/api/HavrView.h"

namespace viewer {

// The present selection is cleared first. What the data of "Annotation" (a host-heap block) and of
// "Text" (a PDTextSelect) are belongs to the host from now on.
bool setSelection(HVDoc document, HSAtom type, void* data);
void clearSelection(HVDoc document);

}  // namespace viewer

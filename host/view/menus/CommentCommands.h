// Cut, Copy, Paste and Delete of the Edit menu. The server of the document's present selection does the work.
#pragma once

#include "host/api/HostTypes.h"

namespace viewer {

bool canCopySelected(HVDoc document);
void copySelected(HVDoc document);
bool canCutSelected(HVDoc document);
void cutSelected(HVDoc document);
bool canDeleteSelected(HVDoc document);
void deleteSelected(HVDoc document);

// When that server cannot paste, the first server pastes that can do so without a selection.
bool canPaste(HVDoc document);
void paste(HVDoc document);

}  // namespace viewer

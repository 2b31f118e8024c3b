// Cut, Copy, Paste and Delete of the Edit menu: for what is selected in a document, text or comments.
#pragma once

#include "host/api/HostTypes.h"

namespace viewer {

bool canCopySelected(HVDoc document);  // text, or one comment
void copySelected(HVDoc document);

// Only comments; locked ones stay.
bool canCutSelected(HVDoc document);
void cutSelected(HVDoc document);
bool canDeleteSelected(HVDoc document);
void deleteSelected(HVDoc document);

bool canPasteComment(HVDoc document);
void pasteComment(HVDoc document);  // beside the selected one, else in the middle of what is seen

}  // namespace viewer

// Does Edit > Undo and Redo as a person sees them: the pages show what has changed, unless some of it is in sight.
#pragma once

#include "host/pdf/documents/UndoHistory.h"

namespace viewer {

void undoInView(HVDoc document);
void redoInView(HVDoc document);

}  // namespace viewer

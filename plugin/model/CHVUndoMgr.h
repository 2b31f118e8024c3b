// Makes creating, deleting and changing comments steps in the history of their document, for Edit > Undo and Redo.
// It listens to gCPDAnnotFactory; nobody else has to think of it. Only documents on screen have a history.
#pragma once

void HVUndoInit();
void HVUndoTerm();

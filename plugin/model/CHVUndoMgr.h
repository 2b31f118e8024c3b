// Makes creating, deleting and changing comments steps in the history of their document, for Edit > Undo and Redo.
// It listens to gCPDAnnotFactory; nobody else has to think of it. Only documents on screen have a history.
#pragma once

#include <vector>

#include "host/api/HostTypes.h"

class CPDAnnot;

void HVUndoInit();
void HVUndoTerm();

// While it lives, comments are changed by a control that people hold or turn, such as an arrow key on a slider. What it
// changes belongs to the step of its last change when that was a moment ago, of the same comment, and nothing else has
// happened since. So a hundred of them are one step back.
class HVRepeatableChange {
 public:
  explicit HVRepeatableChange(std::vector<HSAtom> properties);
  ~HVRepeatableChange();
  HVRepeatableChange(const HVRepeatableChange&) = delete;
  HVRepeatableChange& operator=(const HVRepeatableChange&) = delete;
};

bool HVUndoIsRedoing();  // HavrView::isUndoing is true then, too

// A newer version of the comment has come from outside: from another computer, for one. Undo and redo leave it alone,
// whatever was done here before. Tell it also before a comment is deleted because it was deleted elsewhere.
void HVUndoForgets(const CPDAnnot& annot);

// A comment that was made by typing, and whose note is open to type on: its text, as it is next stored, belongs to the
// step that made it.
void HVUndoIncludesFirstText(const CPDAnnot& annot);

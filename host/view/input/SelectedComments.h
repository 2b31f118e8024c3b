// The comments that are selected in a document ("Authoring"): by a click, by a search, by plug-ins.
//
// Any number of them come or go as one change, with one notification. Listeners may change the selection in turn.
#pragma once

#include <span>
#include <vector>

#include "host/api/HavrView.h"

namespace viewer {

std::vector<PDAnnot> selectedComments(HVDoc document);
PDAnnot anySelectedComment(HVDoc document);  // null when there is none
bool isSelected(HVDoc document, PDAnnot comment);

void selectComments(HVDoc document, std::span<const PDAnnot> comments);  // besides those that are
void deselectComments(HVDoc document, std::span<const PDAnnot> comments);
void selectComment(HVDoc document, PDAnnot comment);  // and nothing else

// Selections.cc calls this to end the data of such a selection, once the document has it no more.
void endSelectedComments(HVDoc document, void* selectionData);

}  // namespace viewer

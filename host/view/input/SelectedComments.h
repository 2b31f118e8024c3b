// The comments that are selected in a document: by a click, by a search, by plug-ins.
#pragma once

#include <cairo.h>

#include <vector>

#include "host/api/HavrView.h"

namespace viewer {

class PageView;

std::vector<PDAnnot> selectedComments(HVDoc document);
void selectComment(HVDoc document, PDAnnot comment);  // and nothing else

// The topmost one at the point of the view's current page; null when there is none.
PDAnnot commentAt(PageView& view, int x, int y);
// Selects what the mouse button was pressed on; beside all comments, none stays selected. False when the tool has to go
// on: with a click beside them, or with a drag, which may start on a comment.
bool clickComment(PageView& view, int x, int y);

// A frame round each, while the page is painted.
void paintSelectedComments(cairo_t* cairo, PageView& view, int page);

// For Selections.cc: ends the data of the selection type "Authoring".
void freeSelectedComments(void* selectionData);

}  // namespace viewer

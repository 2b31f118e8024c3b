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
// What the host's own tools do first with a click. True when it hit a comment: that is selected now, unless the plug-in
// that drives it has another use for the click. Beside all comments, none stays selected.
bool clickComment(HVPageView view, int x, int y, int modifiers, int clicks);

// A frame round each, while the page is painted.
void paintSelectedComments(cairo_t* cairo, PageView& view, int page);

// For Selections.cc: ends the data of the selection type "Authoring".
void freeSelectedComments(void* selectionData);

}  // namespace viewer

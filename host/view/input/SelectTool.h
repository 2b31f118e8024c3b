// The host's tools for the text of pages: "Select", and "TextEdits", which selects in the same way.
#pragma once

#include <cairo.h>

#include "host/api/HavrView.h"

namespace viewer {

class PageView;

HVTool* selectTool();
HVTool* textEditsTool();

// What is selected, or is being selected, in the colour of a marker. While the page is painted.
void paintSelectedText(cairo_t* cairo, const PageView& view, int page);

// The selected text to the clipboard; all text of the document as selection.
bool hasSelectedText(HVDoc document);
void copySelectedText(HVDoc document);
void selectAllText(HVDoc document);

}  // namespace viewer

// The host's tool "Select": it places the text cursor and selects the text of pages, by mouse and by keys.
//
// A copy of its record with another type does the same; that is how plug-ins make a tool like "TextEdits".
#pragma once

#include <cairo.h>

#include "host/api/HavrView.h"

namespace viewer {

class PageView;

HVTool* selectTool();
bool selectsText(const HVTool* tool);  // it is "Select", or a copy of it

// Paints what is selected, or is being selected, in the colour of a marker; else the text cursor. It is called while
// the page is painted.
void paintSelectedText(cairo_t* cairo, const PageView& view, int page);

// Text may be selected while another tool is active, as by a search: Shift and the keys that move the cursor extend it.
bool extendSelectedText(PageView& view, uint16_t key, uint16_t modifiers);

// These are for copying the selected text to the clipboard, and for selecting all text of the document.
bool hasSelectedText(HVDoc document);
bool canCopySelectedText(HVDoc document);  // not where the document forbids it
void copySelectedText(HVDoc document);
void selectAllText(HVDoc document);

}  // namespace viewer

// Serves the viewer's properties window and properties toolbars: it makes their panels and rows, and at every update
// decides what they show: the selected comments, the text of a note, or the defaults of a tool.
#pragma once

class CTDMMarqelPropsPanel;

namespace CMarqelPropertyHandler {

void init();
void term();

// The tab for redaction marks belongs to a higher layer, which tells here how to make one. Null: there is none.
void setRedactPanelMaker(CTDMMarqelPropsPanel* (*make)());

}  // namespace CMarqelPropertyHandler

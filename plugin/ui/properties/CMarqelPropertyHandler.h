// Serves the viewer's properties window and properties toolbars: it makes their panels and rows, and at every update
// decides what they show: the selected comments, the text of a note, or the defaults of a tool.
#pragma once

namespace CMarqelPropertyHandler {

void init();
void term();

}  // namespace CMarqelPropertyHandler

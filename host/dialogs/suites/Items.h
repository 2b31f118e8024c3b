// Widgets as the items of the dialog manager.
#pragma once

#include "host/api/dialogs/TDMTypes.h"
#include "host/widgets/Theme.h"

namespace viewer {

// False for boxes and gaps without an id, which only serve the layout.
bool isItem(const Widget& widget);
// In reading order through its whole tree; null after the last.
Widget* nextItem(Widget& widget);

// In the coordinates of the root; until the next layout.
void setItemBounds(Widget& item, const HVRect& bounds);
void setItemCursor(Widget& item, TDMCursor cursor);
Colour colourOfCode(TDMColor code);

}  // namespace viewer

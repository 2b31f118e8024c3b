// Widgets as the items of the dialog manager.
#pragma once

#include "host/api/dialogs/TDMTypes.h"
#include "host/widgets/Theme.h"

namespace viewer {

// Answers false for boxes and gaps without an id, which only serve the layout.
bool isItem(const Widget& widget);
// Goes through the item's whole tree in reading order; null after the last.
Widget* nextItem(Widget& widget);

// The bounds are in the coordinates of the root, and hold until the next layout.
void setItemBounds(Widget& item, const HVRect& bounds);
void setItemCursor(Widget& item, TDMCursor cursor);
Color colorOfCode(TDMColor code);

}  // namespace viewer

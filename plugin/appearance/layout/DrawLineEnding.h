// The arrow heads and other shapes at the ends of lines.
#pragma once

#include "host/api/HostTypes.h"
#include "plugin/appearance/layout/CLayout.h"

// Draws the shape at `end` of a line that comes from `neighbor`, in the size of the line width. Styles are
// those of /LE: Square, Circle, Diamond, OpenArrow, ClosedArrow, Butt, ROpenArrow, RClosedArrow, Slash; any
// other draws nothing. Flipped arrows point the other way.
void DrawLineEnding(CLayout& layout, HSFixedPoint end, HSFixedPoint neighbor, HSAtom style, bool flip = false);

// A comment goes elsewhere as it is. What it looks like goes with it, also when another program has drawn it: a comment
// is drawn anew when it has changed, and its place is no part of it.
#pragma once

#include <cstdint>

#include "plugin/core/geometry/CFPPoint.h"
#include "plugin/core/values/CAgg.h"

class CPDAnnot;
class CPDAnnotImpl;

// What lay at `from` comes to lie at `to` on that page, as one step that can be undone. Where the page is turned
// otherwise, the comment turns about that point, and looks on the screen as before.
void MoveComment(CPDAnnot& annot, int32_t page, const CFPPoint& from, const CFPPoint& to);
// The same within its page, with a given turn: in quarters, counterclockwise.
void TurnComment(CPDAnnot& annot, int32_t degrees, const CFPPoint& from, const CFPPoint& to);

// Whoever writes properties calls this first: when the new rectangle and points, and the new page and angle, only take
// the comment elsewhere, they are carried out and taken out of the record. So are those that change nothing.
void TakeMove(CPDAnnotImpl& annot, CAgg& params);

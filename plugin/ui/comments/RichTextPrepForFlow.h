// Completes the runs of a comment's rich text, so that they can be set in lines outside of their pop-up note.
#pragma once

#include "plugin/core/values/CAgg.h"

// Every run gets a style, the font of the role ("DefaultNoteText") as its last family, and its size in points: a
// positive "textSize" counts in tenths of the role's size, a negative one in multiples. The colour, if any, is for the
// runs that have none.
void RichTextPrepForFlow(CAgg::Vector& runs, HSAtom fontRole, double scale, const PDColorValue* defaultColor);

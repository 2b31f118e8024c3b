// How typed text comes into a comment that is not edited in its place on the page: from the comments list, from the
// spelling dialog, and by Edit > Redo after somebody has taken typing back.
#pragma once

#include <functional>

#include "plugin/core/values/CAgg.h"

class CPDAnnot;

bool isBlankText(CAgg runs);
// Typewritten text without a letter lies on the page and is not seen: the comment goes with its text.
bool GoesWithText(const CPDAnnot& annot, const CAgg& runs);

// Gives the comment that text, as one undoable step. A free text shows all of it afterwards, or goes with its text.
void WriteTypedText(CPDAnnot& annot, const CAgg::Vector& runs);
// The same for "richContents" together with the other properties that change with them.
void WriteTextParams(CPDAnnot& annot, const CAgg& params);

// The next Edit > Redo makes the change, and until then the comment stays as it is.
void LeaveToRedo(const CPDAnnot& annot, std::function<void()> change);

// The edits of free texts. When one ends, the comment gets its text, the size and font of that, and a box that fits,
// as one undoable step. Escape keeps what was typed.
#pragma once

#include "plugin/tools/drawing/CAnnotTextEditMgr.h"

// Makes the edit that suits the form of the comment. While the text of a callout grows, its line follows the box. A new
// comment is one that the history does not know yet: only typewritten text is made so.
std::unique_ptr<CAnnotTextEditMgr> newFreeTextEdit(CHVTextEditingTool& tool, CPDAnnot& annot, HVPageView pageView,
                                                   const ATSInteractiveParamsRec& parameters, bool isNew);

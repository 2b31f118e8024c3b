// Follows the pointer over comments: which one it is on, and how clicks and the cursor reach that one's handler.
#pragma once

#include <functional>

#include "host/api/HostTypes.h"

namespace viewer {

class PageView;

// Tells the handlers of the comments that it leaves and enters.
void pointerMovedTo(PageView& view, int x, int y);
void pointerLeftComments();  // also when the page moves away below it
// The listener gets a null comment when the pointer is on none.
void whenHoveredCommentChanges(std::function<void(HVPageView view, PDAnnot comment)> listener);

// The host's own tools do this first with a click: an edit ends, and the comment below gets the click. When it answers
// false, the tool is to go on, and no comment is selected any more: unless Shift or Control is held, for that click was
// to add a comment to the others and has missed it.
bool offerClickToComments(HVPageView view, HSAtom toolType, int x, int y, int16_t modifiers, int16_t clicks);
// Answers true when the comment there has shown a menu of its own.
bool offerRightClickToComments(HVPageView view, HSAtom toolType, int x, int y, int16_t modifiers, int16_t clicks);

}  // namespace viewer

// The pointer over comments: which one it is on, and the road of clicks and of the cursor to that one's handler.
#pragma once

#include <functional>

#include "host/api/HostTypes.h"

namespace viewer {

class PageView;

// Tells the handlers of the comments that it leaves and enters.
void pointerMovedTo(PageView& view, int x, int y);
void pointerLeftComments();  // also when the page moves away below it
// The comment is null when the pointer is on none.
void whenHoveredCommentChanges(std::function<void(HVPageView view, PDAnnot comment)> listener);

// What the host's own tools do first with a click: an edit ends, and the comment below gets the click. False when the
// tool is to go on; then no comment is selected any more.
bool offerClickToComments(HVPageView view, HSAtom toolType, int x, int y, int16_t modifiers, int16_t clicks);
// True when the comment there has shown a menu of its own.
bool offerRightClickToComments(HVPageView view, HSAtom toolType, int x, int y, int16_t modifiers, int16_t clicks);

}  // namespace viewer

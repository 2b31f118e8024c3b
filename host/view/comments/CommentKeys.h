// The keyboard on a page, for comments: Tab goes from one to the next, Return is the default action, arrows move and
// with Shift resize, Delete deletes, Escape ends the selection. Screen readers hear of the selected one.
#pragma once

#include <atk/atk.h>

#include <cstdint>

#include "host/api/HostTypes.h"

namespace viewer {

class PageView;

// The handler of the comment with the keyboard is asked first. Answers false when the key has no meaning for comments
// now.
bool useKeyForComments(PageView& view, uint16_t key, uint16_t modifiers);

// This is for the Menu key. Answers false when no comment is selected, or it has no menu of its own.
bool showMenuOfSelectedComment(PageView& view);

// Gives the page the name and the description of the selected comment.
void describeSelection(PageView& view, AtkObject* page);

}  // namespace viewer

// Items that more than one menu of commenting offers.
#pragma once

#include "plugin/viewer/HFHVMenu.h"

// "Add Sticky Note": in the middle of what is seen of the active document.
void AddMenuItemAddComment(HVMenu menu, int32_t index);
void AppendCommentingToolbarItem(HVMenu menu);  // shows and hides it
void AddMenuSummarizeComments(HVMenu menu, int32_t index);

// A new menu with an item for each commenting tool that has a button.
HVMenuReference MQTaskMenuCreateCommentingToolsMenu();

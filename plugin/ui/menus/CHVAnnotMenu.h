// The menu "Comments" of the menu bar. It is put there, empty, when the plug-in starts, and filled when all tools and
// toolbars exist.
#pragma once

#include "host/api/HavrView.h"

namespace CHVAnnotMenu {

void createCommentsMenu();  // raises when the host has no menu "Document" to put it behind
void initCommentMenu();
void clearCommentMenu();  // before the owners of its items end

// Puts the items with which feed interfaces start reviews at the index, in place of the `count` that it put there last.
void AppendServicesItemsToMenu(HVMenu menu, int32_t index, int32_t& count);

}  // namespace CHVAnnotMenu

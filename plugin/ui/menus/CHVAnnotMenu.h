// The menu "Comments" of the menu bar. It is put there, empty, when the plug-in starts, and filled when all tools and
// toolbars exist.
#pragma once

namespace CHVAnnotMenu {

void createCommentsMenu();  // raises when the host has no menu "Document" to put it behind
void initCommentMenu();
void clearCommentMenu();  // before the owners of its items end

}  // namespace CHVAnnotMenu

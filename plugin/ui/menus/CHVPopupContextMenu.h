// Lets the handler of a comment add its commands (reply, status, properties) to the menu of that comment's pop-up note.
#pragma once

// The hook keeps nothing of its own, so there is nothing to end.
void CHVPopupToolbarInit();

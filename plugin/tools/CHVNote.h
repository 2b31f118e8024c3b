// The sticky note: the tool that places one with a click, how notes behave on the page, and "Add Note at Cursor".
#pragma once

void CHVNoteInit();
void CHVNoteTerm();

// Carets on the page, and the commands that insert text at the cursor and replace selected text.
#pragma once

void CHVCaretInit();
void CHVCaretTerm();
void CHVReplaceAnnotInit();
void CHVReplaceAnnotTerm();

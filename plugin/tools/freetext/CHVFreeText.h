// The Text Box tool, which is also the handler of plain text boxes; and the start and stop of all three forms of free
// text: text box, callout and typewriter.
#pragma once

void CHVFreeTextInit();
void CHVFreeTextTerm();  // an open edit is stored first

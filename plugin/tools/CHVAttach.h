// Files that are pinned to a page: the tool that attaches one, and the handler that opens and saves it.
#pragma once

void CHVAttachInit();
void CHVAttachTerm();

// Stamps on the page: the tool that places the chosen stamp, the one that places the picture on the clipboard, and the
// handler of placed stamps.
#pragma once

void CHVStampInit();
void CHVStampTerm();
void CHVStampFromClipboardInit();
void CHVStampFromClipboardTerm();

// Does the same as a click on the Stamp tool's button; nothing while there is no button.
void CHVStampToolButtonExecute();

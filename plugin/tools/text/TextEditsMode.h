// Working in the page's text as in a word processor, while the tool "TextEdits" is active: typing, the deletion keys,
// Cut and Paste become editing marks. And what the Hand makes of Paste: a text box of a text, a stamp of a picture.
#pragma once

#include "host/api/HostTypes.h"

bool TextEditsModeActive(HVDoc document);

// The command "Replace Text", for the active document.
void ReplaceFromContextMenu(void* clientData);

void EditingMarksInit();
void EditingMarksTerm();

// The tool "TextEdits": the host's tool for selecting text under another name, with its button, its items in the
// button's menu, and the tip that explains it. What keys do while it is active is in TextEditsMode.h.
#pragma once

void CHVTextEditsHowToItemInit();
void CHVTextEditsHowToItemTerm();
void CHVTextEditsInit();
void CHVTextEditsTerm();

// The button "Show" of the toolbar "Commenting": its menu chooses which comments are shown.
#pragma once

void CHVShowMenuToolButtonInit();
void CHVShowMenuToolButtonTerm();

// Open pop-up notes print with their pages, when the preferences say so. Our handler for "Popup" stands in front of the
// host's, and answers whether one prints and how it looks.
#pragma once

void PrintablePopupsInit();
void PrintablePopupsTerm();

// Whether and where the pop-up notes of comments can be seen.
#pragma once

#include "host/api/HostTypes.h"

class CPDAnnot;

// Moves the pop-up into the visible part of the page view; where it is too large, its right and bottom edges show.
// Does nothing for a comment without one.
void HVMakePopupInView(HVDoc document, CPDAnnot* annot);

// Whether the comments list is open, and the person wants no pop-ups beside it.
bool summPaneIsHidingPopups(HVDoc document);

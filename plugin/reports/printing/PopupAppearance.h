// A pop-up note as it is printed: author, date and subject on its colour, below them the text on white, and a mark in
// the corner when there is more to read than fits, or a reply.
#pragma once

#include "host/api/HostTypes.h"

PDAnnot ParentOfPopup(PDAnnot popup);  // null when it has none

// A form of the pop-up's size. The document does not count as changed for it.
MoxObj MakePopupAppearance(PDAnnot popup);

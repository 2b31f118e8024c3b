// The message bar above the pages of a document. It has a row for each global command (Commands.h) whose properties,
// asked for that document, have "IsMDCEItem" and "MDCE:Active" true. The other properties:
//
//   "MDCE:Icon"             pointer of the type "HVIcon"
//   "MDCE:Description"      text
//   "MDCE:Instructions"     text; the tool tip of the description
//   "MDCE:ToolBar"          atom: the toolbar of that name stands in the row
//   "MDCE:FloatingToolBar"  atom: a button shows that toolbar among the others
//   "MDCE:TaskPanel"        atom: a button shows that page of help
//   "MDCE:Priority"         integer; the highest row has the highest
#pragma once

#include "host/api/HavrView.h"

namespace HavrView {

// The commands are asked again, after the present call-back; else only when the document gets its window. With `reopen`
// the rows that the person has closed come back.
HOST_OPERATION(gHavrViewHFT, 1038, refreshStatusItems, void(HVDoc document, bool reopen));

}  // namespace HavrView

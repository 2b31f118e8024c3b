// The work of the host's own commands and keys on selected comments ("Authoring"): its selection server, with a
// clipboard
// for any number of them, and moving and resizing.
//
// The work is done by the authoring handler that has announced the subtype, as far as its edit bits allow. A command is
// for all selected comments or for none, and is one step of the history.
#pragma once

#include "host/api/viewer/SelectionServer.h"

namespace viewer {

HVSelectionServer authoringServer();

// Distances are in points, or in lines of the grid while places snap to it. They go to the right and down, as the page
// is shown. Answers false when the comments cannot be moved or resized at all.
bool moveSelectedComments(HVDoc document, int right, int down);
bool resizeSelectedComments(HVDoc document, int right, int down);  // their top left corners stay

void forgetCopiedComments();

}  // namespace viewer

// The organizer: a window that lists the open documents. A double click brings one to the front. Plug-ins add to its
// toolbar and its context menu what can be done with the selected ones.
#pragma once

namespace viewer {

void openOrganizer();

void provideOrganizer();

}  // namespace viewer

// Help pages: the files "Help/<id>.html" beside the viewer. They show in the user's browser; without one, in a window
// of the viewer.
#pragma once

namespace viewer {

bool hasHelpPage(const char* id);
void showHelpPage(const char* id);  // nothing when there is none

}  // namespace viewer

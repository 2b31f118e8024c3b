// Help pages for dialogs: the files "Help/<id>.html" beside the viewer, shown in the user's browser.
#pragma once

namespace viewer {

bool hasHelpPage(const char* id);
void showHelpPage(const char* id);  // nothing when there is none

}  // namespace viewer

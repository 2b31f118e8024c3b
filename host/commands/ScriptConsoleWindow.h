// View > Console: a window in which a person runs lines of script on the active document and sees what scripts print.
#pragma once

namespace viewer {

// Opens the console, or brings it to the front.
void openScriptConsole();

}  // namespace viewer

// The person's own scripts: the files *.js in the folder "scripts" of their settings.
#pragma once

namespace viewer {

// Runs them in the order of their names, with rights. An error goes to the console and stops nothing else.
void runStartUpScripts();

}  // namespace viewer

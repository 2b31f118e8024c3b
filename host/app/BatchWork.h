// Does the viewer's work without a window: scripts, commands, saving, pictures.
#pragma once

#include "host/app/CommandLine.h"

namespace viewer {

// Answers false, after one line on standard error, when something failed. Output files are then as they were.
bool runBatchWork(const CommandLine& line);

}  // namespace viewer

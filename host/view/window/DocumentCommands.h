// Opening and closing documents as the person at the screen does it: with questions, and an alert for what fails.
#pragma once

#include <string>
#include <vector>

#include "host/api/HostTypes.h"

namespace viewer {

void openWithDialog();
// Each in its window; an alert for those that cannot be opened.
void openFiles(const std::vector<std::string>& paths);
// The person closed the window: the document, and with the last window the viewer.
void closeFromWindow(HVDoc document);
// Asks about every document. The main loop ends unless one stays open.
void quitViewer();

}  // namespace viewer

// What the viewer's own menus and buttons do.
#pragma once

#include <string>
#include <vector>

#include "host/api/HavrView.h"

namespace viewer {

void openWithDialog();
// Each in its window; an alert for those that cannot be opened.
void openFiles(const std::vector<std::string>& paths);
// The person closed the window: the document, and with the last window the viewer.
void closeFromWindow(HVDoc document);
// Asks about every document. The main loop ends unless one stays open.
void quitViewer();

}  // namespace viewer

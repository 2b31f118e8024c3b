// Opening and closing documents as the person at the screen does it: with questions, and an alert for what fails.
#pragma once

#include <string>
#include <vector>

#include "host/view/page/ShownDocuments.h"

namespace viewer {

void openWithDialog();
// Paths and addresses, each in its window; an alert for those that cannot be opened.
using DocumentOpener = HVDoc(const std::string& pathOrAddress);
void openFiles(const std::vector<std::string>& paths, DocumentOpener* open = &openShown);
// The person closed the window: the document, and with the last window the viewer.
void closeFromWindow(HVDoc document);
// Asks about every document. The main loop ends unless one stays open.
void quitViewer();

}  // namespace viewer

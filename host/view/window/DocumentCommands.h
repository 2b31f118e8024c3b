// Opening and closing documents as the person at the screen does it: with questions, and an alert for what fails.
#pragma once

#include <string>
#include <vector>

#include "host/view/page/ShownDocuments.h"

namespace viewer {

void openWithDialog();
// Opens paths and addresses, each in its window, with an alert for those that cannot be opened. An empty path is an
// empty window.
using DocumentOpener = HVDoc(const std::string& pathOrAddress);
void openFiles(const std::vector<std::string>& paths, DocumentOpener* open = &openShown);
// Called when the person closed the window: closes the document, and with the last window the viewer.
void closeFromWindow(HVDoc document);
// Asks about every document. The main loop ends unless one stays open.
void quitViewer();
bool mayQuit();  // only asks
void endMainLoop();

// A file that is to open while the person is asked about the end of the viewer waits for that, or for the next viewer.
struct FileToOpen {
  std::string path;
  DocumentOpener* open;
};
std::vector<FileToOpen> takeFilesThatWait();
void openFilesThatWait();

}  // namespace viewer

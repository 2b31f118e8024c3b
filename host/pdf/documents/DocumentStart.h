// Fills the operations on PDF objects and documents, and ends the work with them.
#pragma once

namespace viewer {

void provideObjectsAndDocuments();

// Call this before the last documents are closed: their objects stay in memory until the process ends. The system takes
// all of it back at once; a large document needs a second to free its objects one by one.
void leaveObjectsToSystem();

}  // namespace viewer

/*
 * Forwards calls from the rest of the plug-in to the registered tracker, and does nothing or gives
 * an empty answer while there is none.
 */
#include "plugin/tracker/panel/TrackerPanel.h"

#include "plugin/sync/CResourceManager.h"

namespace {
// A reference to the pointer itself, not a copy of it, so each call sees whether a tracker is
// registered at that moment.
TrackerPanelServer*& server = TrackerPanelServer::sm_instance;
}

void TrackerPanelShow(const char* containerID, bool show) {
  if (server) server->showTracker(show, containerID);
}

void TrackerPanelSelect(const char* containerID, const char* itemURL, const char* fragment) {
  if (server && itemURL) server->select(containerID, itemURL, fragment);
}

bool TrackerPanelActive() { return bool(TrackerGetWindow()); }

HVWindow TrackerGetWindow() { return server ? server->window() : HVWindow(); }

void GetTrackerTempDIPath(CEStr& path) {
  if (CEStr folder = server ? server->temporaryFolder() : CEStr(); !folder.isEmpty()) path = std::move(folder);
}

bool ReviewPanelActive() {
  return CResourceManager::sm_instance && CResourceManager::sm_instance->isSynchronizerNeeded();
}

void ReviewPanelSelect(int32_t, const char* docID) {
  if (server && docID) server->selectReview(docID);
}

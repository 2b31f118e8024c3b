// The Review Tracker as the rest of the plug-in sees it: show it, and select something in it.
//
// This lies in a layer below the reviews, while the tracker itself lies above them. So the tracker registers here when
// it starts; before that and after its end nothing happens, and the answers are false and null.
#pragma once

#include <cstdint>

#include "host/api/HavrView.h"
#include "plugin/core/text/CEStr.h"
#include "synchronizer/shared/FeedNames.h"

// The container of the reviews. That of the subscriptions is kTrackerRootURN.
#define MARQEL_REVIEW_CONTAINER_URN "urn://" MARQEL_NAMESPACE_HOST "/Havrela/Tracker/ReviewTracker/"

// --- The window. A null container is the current one, or the first of a window that opens. ---------
void TrackerPanelShow(const char* containerID, bool show);
inline void TrackerPanelShow(bool show) { TrackerPanelShow(nullptr, show); }
// Selects something, but only in an open window. With a fragment, the item of that feed whose guid it is.
void TrackerPanelSelect(const char* containerID, const char* itemURL, const char* fragment);
bool TrackerPanelActive();  // the window is open
HVWindow TrackerGetWindow();
void GetTrackerTempDIPath(CEStr& path);  // left as it is unless the window is open and has a temporary folder

// --- Reviews ---------------------------------------------------------------------------------------
bool ReviewPanelActive();  // there is a tracker to offer: the Synchronizer is not switched off
inline void ReviewPanelShow(HVDoc = {}) { TrackerPanelShow(true); }
// Opens the window if need be. The record alone says where the review is listed: the workflow type plays no part.
void ReviewPanelSelect(int32_t workflowType, const char* docID);

// What the tracker registers.
class TrackerPanelServer {
 public:
  static inline TrackerPanelServer* sm_instance = nullptr;

  virtual void showTracker(bool show, const char* containerID) = 0;
  virtual void select(const char* containerID, const char* itemURL, const char* fragment) = 0;
  virtual void selectReview(const char* docID) = 0;
  virtual HVWindow window() const = 0;
  virtual CEStr temporaryFolder() const = 0;

 protected:
  ~TrackerPanelServer() = default;
};

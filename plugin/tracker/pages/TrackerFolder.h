// The folder for enclosures and supplements while the Review Tracker is open. It lies inside a new folder that only
// the user can enter, and goes with all that is in it.
#pragma once

#include <string>

class TrackerFolder {
 public:
  TrackerFolder();
  ~TrackerFolder();
  TrackerFolder(const TrackerFolder&) = delete;
  TrackerFolder& operator=(const TrackerFolder&) = delete;

  const std::string& path() const { return path_; }  // as the system names it; empty when it could not be made

 private:
  std::string path_;
};

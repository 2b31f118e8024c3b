// Style sheets and pictures that come with the viewer and that a feed names for its pages. They are copied into the
// tracker's folder, the only one that an HTML view reads from; there a page knows them by their last name ("main.css").
#pragma once

#include <set>
#include <string>

#include "plugin/core/text/CEStr.h"

class Supplements {
 public:
  using Names = std::set<CEStr, CEStrLessNumbersFirst>;  // below the viewer's own folder: "/Tracker/main.css"

  const std::string& folder() const { return folder_; }
  void setFolder(std::string folder) { folder_ = std::move(folder); }  // without one nothing is copied

  // Removes the copies of the last call. A name that leaves the source folder, or is missing there, is passed over.
  void set(const Names& names);

 private:
  std::string folder_;
  std::set<std::string> copies_;  // their paths
};

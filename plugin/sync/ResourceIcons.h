// The icons that feeds bring along, and those of the plug-in that they name. Only small ones count: 6 to 30 pixels.
#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "plugin/core/text/CEStr.h"

class ResourceIcons {
 public:
  HVIconBundle getIcon(const CEStr& url);  // null when there is none; good for as long as this lives
  void addIcon(const CEStr& url, std::string picture);

  static bool isIconOK(HVIconBundle icon);

 private:
  struct Release {
    void operator()(HVIconBundle icon) const;
  };
  struct Entry {
    HVIconBundle icon = nullptr;
    std::string digest;  // of the picture
  };

  std::map<std::string, Entry> entries_;
  std::vector<std::unique_ptr<HVIconBundleRec, Release>>
      own_;  // also those that were replaced: rows may still show them
};

// The file that is attached to an item of a feed. The Synchronizer downloads it.
#pragma once

#include "host/api/HavrView.h"
#include "plugin/tracker/pages/EnclosureRow.h"
#include "synchronizer/shared/ResourceState.h"

class Enclosure {
 public:
  explicit Enclosure(ResourceID id) : id_(id) {}

  CEStr getFilename() const;  // as its address tells it, without escapes and query
  bool isPDF() const;
  EnclosureState getProgress() const;
  void downloadNow() const;  // unless it is here

  // Opens the file, but only when it is complete. A PDF opens as a temporary document; any other file is saved where
  // the person says, and no more.
  void open(HVWindow parent) const;

 private:
  ResourceID id_;
};

// One walk over a folder, for a script: Collab.uriEnumerateFiles(uri).uriNextFile().
#pragma once

#include "plugin/core/files/CHSPathName.h"

class URIEnumerator {
 public:
  struct Item {
    CHSPathName path;
    bool isFolder = false;
  };

  explicit URIEnumerator(CHSPathName folder) : folder_(std::move(folder)) {}
  ~URIEnumerator() { end(); }
  URIEnumerator(const URIEnumerator&) = delete;
  URIEnumerator& operator=(const URIEnumerator&) = delete;

  // No path behind the last item. Raises for a folder that cannot be read.
  Item nextFile();

 private:
  void end();

  CHSPathName folder_;  // none once the walk is over
  HSFolderIterator iterator_ = nullptr;
};

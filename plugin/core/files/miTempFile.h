// Temporary files that keep a name for people to see: an attachment that is opened, a form that is
// mailed. Each gets a folder of its own, so that equal names do not meet.
#pragma once

#include "plugin/core/files/CHSPathName.h"

// The path of a file that is called like the last part of the name, in a new folder; control characters become
// "_", and one that is too long loses its middle. The caller makes the file. No path when the name has no last part, or
// one that is no file's name.
CHSPathName miCreateHSTempFile(const CHSText& name);

// Removes the file and its folder.
void miDestroyTempFile(const CHSPathName& file);

// Such a file and its folder, which both go at the end of the scope.
struct CTemporaryFile {
  explicit CTemporaryFile(const CHSText& name);  // raises when there can be none
  ~CTemporaryFile() { miDestroyTempFile(path); }
  CTemporaryFile(const CTemporaryFile&) = delete;
  CTemporaryFile& operator=(const CTemporaryFile&) = delete;

  const CHSPathName path;
};

// One PDF object, with all that it refers to, as a file of its own: PDF syntax whose first line reads "%CSO-1.0", with
// the object as the entry "-" of the catalog. Other programs write and read such files, too. What fails raises.
#pragma once

#include "plugin/core/files/CHSFile.h"

class ObjectFile {
 public:
  static void write(MoxObj object, CHSFile& file);

  explicit ObjectFile(const CHSPathName& path);
  ~ObjectFile();
  ObjectFile(const ObjectFile&) = delete;
  ObjectFile& operator=(const ObjectFile&) = delete;

  MoxObj object() const;  // good while this lives; the null object when the file has none

 private:
  explicit ObjectFile(MoxDoc document) : document_(document) {}

  const MoxDoc document_;
};

// Grants one operation on a document for as long as it lives, for the program's own work.
#pragma once

#include "host/api/viewer/Elevation.h"
#include "plugin/core/HostExceptions.h"

class CElevatePDDocPermissions {
 public:
  CElevatePDDocPermissions(PDDoc document, int32_t object, int32_t operation)
      : document_(document), object_(object), operation_(operation) {
    PDModel::elevatePermission(document, object, operation, true);
  }
  ~CElevatePDDocPermissions() {
    guarded([this] { PDModel::elevatePermission(document_, object_, operation_, false); });  // it may have closed
  }
  CElevatePDDocPermissions(const CElevatePDDocPermissions&) = delete;
  CElevatePDDocPermissions& operator=(const CElevatePDDocPermissions&) = delete;

 private:
  PDDoc document_;
  int32_t object_, operation_;
};

// Knows what a document allows, by its certification, and by the security settings of its file or the filter that a
// review
// laid over them. Nobody is asked here.
#pragma once

#include <map>

#include "host/pdf/documents/Documents.h"

namespace viewer {

class Permissions {
 public:
  explicit Permissions(Document& document) : document_(document) {}

  bool allows(int32_t object, int32_t operation) const;  // PDPermissionObject, PDPermissionOperation
  void setFilter(PDModel::PermissionFilter* filter) { filter_ = filter; }
  void elevate(int32_t object, int32_t operation, bool on) { elevated_[{object, operation}] += on ? 1 : -1; }

 private:
  bool fileAllows(int32_t object, int32_t operation) const;

  Document& document_;
  PDModel::PermissionFilter* filter_ = nullptr;
  std::map<std::pair<int32_t, int32_t>, int> elevated_;
};

void providePermissions();

}  // namespace viewer

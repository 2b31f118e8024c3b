// What a document allows, by its certification, and by the security settings of its file or the filter that a review
// laid over them. Asks nobody.
#pragma once

#include "host/pdf/documents/Documents.h"

namespace viewer {

class Permissions {
 public:
  explicit Permissions(Document& document) : document_(document) {}

  bool allows(int32_t object, int32_t operation) const;  // PDPermissionObject, PDPermissionOperation
  void setFilter(PDModel::PermissionFilter* filter) { filter_ = filter; }

 private:
  bool fileAllows(int32_t object, int32_t operation) const;

  Document& document_;
  PDModel::PermissionFilter* filter_ = nullptr;
};

void providePermissions();

}  // namespace viewer

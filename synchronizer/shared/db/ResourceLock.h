// Keeps everybody else from changing the database, and with it from replacing a resource's file.
//
// The lock is a transaction on a connection of its own. It waits five seconds at most, and throws PRException.
#pragma once

#include <string>

#include "synchronizer/shared/ResourceState.h"
#include "synchronizer/shared/db/Connection.h"

class ResourceLock {
 public:
  explicit ResourceLock(ResourceID id);

  const std::string& path() const { return path_; }  // of the contents; empty when there is no such resource

  // Notes that the contents were written here and wait for their upload. It counts from release() on.
  void setWritten(ResourceState state, int64_t size);
  void release() { connection_.Commit(); }  // without it, the lock ends with this object and nothing is noted

  // "resources/resource-<id>" in the user's folder.
  static std::string contentFolder();
  static std::string contentPath(ResourceID id);

 private:
  const ResourceID id_;
  Connection connection_;
  std::string path_;
};

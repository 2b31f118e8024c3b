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

  // Notes that new contents wait for their upload. It counts from release() on. Call it before they are there: what
  // they have grown from is kept until the upload, which takes in what others have made of it since. `knownVersion` is
  // that of the contents as the writer knows them.
  void setWritten(ResourceState state, int64_t size, const std::string& knownVersion);
  void release() { connection_.Commit(); }  // without it, the lock ends with this object and nothing is noted

  // Answers "resources/resource-<id>" in the user's folder.
  static std::string contentFolder();
  static std::string contentPath(ResourceID id);
  static std::string basePath(ResourceID id);  // what the contents have grown from, while they wait for their upload

 private:
  bool waitsForUpload();

  const ResourceID id_;
  Connection connection_;
  std::string path_;
};

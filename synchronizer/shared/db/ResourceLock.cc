/*
 * Holds a transaction while a resource's file is replaced, and notes the new contents in that same
 * transaction. The constructor opens the connection and finds the path, setWritten records the
 * write and looks after the base file, and release commits.
 */
#include "synchronizer/shared/db/ResourceLock.h"

#include "synchronizer/shared/db/Database.h"
#include "synchronizer/shared/files/ApplicationPaths.h"
#include "synchronizer/shared/files/FileDescriptor.h"
#include "synchronizer/shared/files/PRUtils.h"

ResourceLock::ResourceLock(ResourceID id) : id_(id), connection_(Database::GetConnection()) {
  connection_.SetAutoCommit(false);
  if (!connection_.ExecuteQuery("select lock from resources where rid=?", id).Next()) return;
  path_ = contentPath(id);
  PRUtils::InsurePath(path_);
}

// The column "lock" counts the writes, so that the program can tell whether what it uploaded is still the newest.
void ResourceLock::setWritten(ResourceState state, int64_t size, const std::string& knownVersion) {
  const std::string base = basePath(id_);
  const bool isKnown = FileDescriptor(path_, O_RDONLY).version() == knownVersion;
  // An unsent write from known contents leaves the base as it is, since that is where the unsent
  // changes began. Otherwise the old base goes, and known contents that wait for nothing become
  // the new one. That is a hard link, so the writer must replace the file by a rename: writing
  // into it would change the base too.
  if (!isKnown || !waitsForUpload()) unlink(base.c_str());
  if (isKnown && !waitsForUpload()) link(path_.c_str(), base.c_str());
  // Comes last because waitsForUpload reads the state that this overwrites.
  connection_.ExecuteUpdate("update resources set state=?, contentsize=?, lock=lock+1 where rid=?", state, size, id_);
}

bool ResourceLock::waitsForUpload() {
  ResultSet row = connection_.ExecuteQuery("select state from resources where rid=?", id_);
  return row.Next() && (row.GetInt(0) == kCreate || row.GetInt(0) == kUpdate);
}

std::string ResourceLock::contentFolder() { return ApplicationPaths::CreateUserDirPath() + "resources/"; }

std::string ResourceLock::contentPath(ResourceID id) {
  return contentFolder() + "resource-" + std::to_string(uint32_t(id));
}

std::string ResourceLock::basePath(ResourceID id) { return contentFolder() + "base-" + std::to_string(uint32_t(id)); }

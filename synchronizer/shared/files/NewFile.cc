/*
 * Collects contents in a temporary file and renames it over the target. While path_ is set, the
 * temporary file belongs to this object and the destructor deletes it; a successful replace clears
 * path_. The replace with `confirm` keeps a second link to the old target so that it can undo the
 * rename.
 */
#include "synchronizer/shared/files/NewFile.h"

#include <cerrno>
#include <cstdio>

#include "synchronizer/shared/PRException.h"

namespace {

std::string folderOf(const std::string& path) { return path.substr(0, path.rfind('/') + 1); }

}  // namespace

// Follows no link: in a shared folder somebody else may have put one to the user's own files in this place by now.
NewFile::NewFile(const std::string& beginning)
    : path_(PRUtils::CreateTempFile(beginning)), descriptor_(path_, O_RDWR | O_NOFOLLOW) {}

NewFile::~NewFile() {
  if (!path_.empty()) unlink(path_.c_str());
}

bool NewFile::replace(const std::string& target) {
  // The contents must reach the disk before the name does, or a crash could leave the target's
  // name on an incomplete file.
  if (fsync(descriptor_.get()) != 0 || std::rename(path_.c_str(), target.c_str()) != 0) return false;
  path_.clear();
  return true;
}

void NewFile::replace(const std::string& target, const std::function<void()>& confirm) {
  const std::string kept = path_ + ".old";
  const bool isKept = link(target.c_str(), kept.c_str()) == 0, wasMissing = !isKept && errno == ENOENT;
  try {
    if (!replace(target)) throw PRException("cannot replace " + target);
    confirm();
  } catch (...) {
    if (isKept) std::rename(kept.c_str(), target.c_str());
    if (wasMissing) unlink(target.c_str());
    // Needed even after the rename above: if the target was not replaced, both names are the same
    // file, and rename then does nothing and leaves both.
    unlink(kept.c_str());
    throw;
  }
  unlink(kept.c_str());
}

bool NewFile::write(const std::string& target, std::string_view contents) {
  // Starts in the target's own folder, since a rename cannot cross file systems.
  NewFile file(folderOf(target));
  return file.descriptor().writeAll(contents) && file.replace(target);
}

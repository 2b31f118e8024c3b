// A file in the making. It takes the place of another in one step, or vanishes with this object:
// readers, and a crash, see the old contents or the new ones.
#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "synchronizer/shared/files/FileDescriptor.h"
#include "synchronizer/shared/files/PRUtils.h"

class NewFile {
 public:
  // The file's path begins so, in a folder on the same disk as its later place. Throws PRException.
  explicit NewFile(const std::string& beginning = PRUtils::GetTempDir());
  NewFile(const NewFile&) = delete;
  NewFile& operator=(const NewFile&) = delete;
  ~NewFile();

  const std::string& path() const { return path_; }
  const FileDescriptor& descriptor() const { return descriptor_; }

  // Waits for the disk, and renames. Answers false when either failed; the target is as it was then.
  bool replace(const std::string& target);
  // Replaces the target together with something else: when `confirm` throws, the target is as it was too. Throws
  // PRException itself.
  void replace(const std::string& target, const std::function<void()>& confirm);

  static bool write(const std::string& target, std::string_view contents);

 private:
  std::string path_;
  FileDescriptor descriptor_;
};

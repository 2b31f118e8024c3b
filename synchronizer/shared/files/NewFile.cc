#include "synchronizer/shared/files/NewFile.h"

#include <cstdio>

namespace {

std::string folderOf(const std::string& path) { return path.substr(0, path.rfind('/') + 1); }

}  // namespace

NewFile::NewFile(const std::string& beginning)
    : path_(PRUtils::CreateTempFile(beginning)), descriptor_(path_, O_RDWR) {}

NewFile::~NewFile() {
  if (!path_.empty()) unlink(path_.c_str());
}

bool NewFile::replace(const std::string& target) {
  if (fsync(descriptor_.get()) != 0 || std::rename(path_.c_str(), target.c_str()) != 0) return false;
  path_.clear();
  return true;
}

bool NewFile::write(const std::string& target, std::string_view contents) {
  NewFile file(folderOf(target));
  return file.descriptor().writeAll(contents) && file.replace(target);
}

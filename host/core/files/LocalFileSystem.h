// The file system of this machine's files, in the form that all file systems have.
//
// Its paths are absolute and free of ".", ".." and doubled slashes; links in them are not followed,
// so that a file keeps its name and URL wherever its folder really lies.
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "host/api/FileSystemRecord.h"
#include "host/core/files/FileReplacement.h"

struct HSPathRec {
  std::string text;
};

struct HSPlatformPathRec {
  std::string text;
};

namespace viewer {

extern HSFileSystemRec gLocalFileSystem;
std::optional<FileVersion> versionOfOpenFile(HSFile file);  // nothing for a file of another file system

std::string normalPath(std::string_view text, std::string_view base = "");
int32_t errorOfErrno(int error);
[[noreturn]] void raiseErrno(int error);

}  // namespace viewer

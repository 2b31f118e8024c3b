// File names taken apart and put together as texts, without asking any file system.
//
// Nothing in Marqel calls these: paths are CHSPathName.
#pragma once

#include <optional>
#include <string>
#include <string_view>

struct miFileNameParts {
  std::optional<std::string_view> directory = {};  // without the "/" behind it
  std::string_view name = {};
  std::optional<std::string_view> extension = {};  // without the "."
};
miFileNameParts miFNBreak(std::string_view path);

// The path with some parts replaced: miFNDerive("dir/file.txt", {.extension = "pdf"}) is "dir/file.pdf".
struct miNewFileNameParts {
  std::optional<std::string_view> directory = {}, name = {}, extension = {};
};
std::string miFNDerive(std::string_view path, const miNewFileNameParts& replaced);

// Names that old file systems take: letters, digits and a few signs, 8 characters and an extension of 3.
bool miIsValidDOSChar(char character);
bool miIsValidDOSPath(std::string_view path);    // begins with a drive letter or a "/"
bool miIsValidDOSDIPath(std::string_view path);  // relative

// Folders and temporary files that only the user can open. What fails throws PRException.
#pragma once

#include <string>

namespace PRUtils {

// Makes every missing folder of the path, up to its last separator.
void InsurePath(const std::string& path);

// Answers "inprogress/" in the user's folder, which is made when it is missing.
std::string GetTempDir();

// Makes an empty file, dir + prefix + "." + the first number that is free, and answers its path.
std::string CreateTempFile(const std::string& dir, const std::string& prefix);
std::string CreateTempFile(const std::string& dir = GetTempDir());  // with the time for a prefix

}  // namespace PRUtils

// Scripts that a person keeps in files.
#pragma once

#include <string>

namespace viewer {

// Reads a file, or a pipe up to its end. Raises with the reason, also for one that is not UTF-8.
std::string readScriptFile(const std::string& path);

}  // namespace viewer

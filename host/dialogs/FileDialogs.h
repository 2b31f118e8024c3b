// Dialogs that ask for a file.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "host/api/HavrView.h"

namespace viewer {

// Paths of files to open; none when cancelled. The dialog begins in the folder of the neighbour, if any.
std::vector<std::string> askFilesToOpen(HVDoc document, const std::string& neighbour);
// Where to save a PDF; asks before it replaces a file.
std::optional<std::string> askFileToSave(HVDoc document, const std::string& proposedPath);
// The same for a file of any type.
std::optional<std::string> askAnyFileToSave(HVDoc document, const std::string& title, const std::string& proposedName);

}  // namespace viewer

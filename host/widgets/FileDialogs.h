// Dialogs that ask for a file.
#pragma once

#include <gtk/gtk.h>

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "host/api/HavrView.h"

namespace viewer {

// Paths of files to open; none when cancelled. The dialog begins in the folder of the neighbour, if any.
std::vector<std::string> askFilesToOpen(HVDoc document, const std::string& neighbour);
// One file of any type. The caller gives the chooser its filters and a preview.
std::optional<std::string> askFileToOpen(HVDoc document, const std::string& title,
                                         const std::function<void(GtkFileChooser*)>& prepare);
// What has no place of its own is proposed there, too.
void noteFolderOf(const std::string& path);
// Where to save a PDF; asks before it replaces a file.
std::optional<std::string> askFileToSave(HVDoc document, const std::string& proposedPath);
std::vector<std::string> askCommentFilesToImport(HVDoc document, const std::string& neighbour);
std::optional<std::string> askCommentFileToSave(HVDoc document, const std::string& proposedPath);
// Where to save a file of any type.
std::optional<std::string> askAnyFileToSave(HVDoc document, const std::string& title, const std::string& proposedName);

}  // namespace viewer

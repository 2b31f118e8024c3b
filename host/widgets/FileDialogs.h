// Dialogs that ask for a file.
#pragma once

#include <gtk/gtk.h>

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "host/api/HavrView.h"

namespace viewer {

// Answers the paths of files to open; none when cancelled. The dialog begins in the folder of the neighbour, if any.
std::vector<std::string> askFilesToOpen(HVDoc document, const std::string& neighbour);
// Asks for one file of any type. The caller gives the chooser its filters and a preview.
std::optional<std::string> askFileToOpen(HVDoc document, const std::string& title,
                                         const std::function<void(GtkFileChooser*)>& prepare);
// After this, the dialogs propose the folder of this file for what has no place of its own.
void noteFolderOf(const std::string& path);
// Raises when a window shows the document in that file: it would look saved, and its changes would be lost. All dialogs
// here ask it, and so does whoever writes to a path that a person or a script has named. Only a document that is saved
// may name its own file.
void refuseOpenFile(HSFileSystem fileSystem, HSPath path, HVDoc saved = {});
// Asks where to save that document, or without one any PDF; asks before it replaces a file.
std::optional<std::string> askFileToSave(HVDoc document, const std::string& proposedPath);
std::vector<std::string> askCommentFilesToImport(HVDoc document, const std::string& neighbour);
std::optional<std::string> askCommentFileToSave(HVDoc document, const std::string& proposedPath);
// Asks where to save a file of any type.
std::optional<std::string> askAnyFileToSave(HVDoc document, const std::string& title, const std::string& proposedName);

}  // namespace viewer

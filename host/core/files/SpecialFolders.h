// The folders where the viewer keeps what belongs to the user.
#pragma once

#include <cstdint>
#include <string>

namespace viewer {

// Answers the user's folder, "~/.config/marqel-viewer" unless XDG_CONFIG_HOME names another place, or one inside it. It
// may not exist yet.
std::string userFolder(int32_t folder);
// Answers the folder for what can be lost without harm: "~/.cache/marqel-viewer", or below XDG_CACHE_HOME. It may not
// exist yet.
std::string userCacheFolder();

// Makes a folder and those above it, for the user alone. Raises when that fails.
void makeFolder(const std::string& path);

}  // namespace viewer

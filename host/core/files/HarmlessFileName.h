// A name for a file that comes out of a stranger's document.
#pragma once

#include <string>
#include <string_view>

namespace viewer {

// Makes the last part of a path fit to be shown and to name a file of ours: no folders, no controls or marks that turn
// the direction of writing, not hidden, not too long, never empty.
std::string harmlessFileName(std::string_view path);

}  // namespace viewer

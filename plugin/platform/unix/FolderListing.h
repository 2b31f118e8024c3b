// Files of a folder by a pattern such as "*.pdf".
#pragma once

#include <string>
#include <string_view>
#include <vector>

// "*" stands for any characters, and at the end of a pattern for at least one. Case does not count.
bool MatchName(std::string_view name, std::string_view pattern);

// Paths of the entries that match, "." and ".." among them, in no order. None for a folder that cannot be read.
std::vector<std::string> mdReadDir(const std::string& folder, std::string_view pattern);

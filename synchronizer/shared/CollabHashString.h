// A short name for a text of any length, safe in file names and URLs: documents in reviews, stamps and the words of
// comments are known by it.
#pragma once

#include <string>
#include <string_view>

// 22 characters: letters, digits, "_" and "-".
std::string CollabHashString(std::string_view text);

// Texts as parts of addresses: "R&D plan" is "R%26D%20plan".
#pragma once

#include <string>

namespace viewer {

// Letters, digits, "-", ".", "_" and "~" stay, and so does what is in `kept`.
std::string percentEscaped(const std::string& text, const char* kept = "", bool keepsUnicode = false);

}  // namespace viewer

// Texts as parts of addresses: "R&D plan" is "R%26D%20plan".
#pragma once

#include <string>

namespace viewer {

// Escapes all but letters, digits, "-", ".", "_", "~" and what is in `kept`.
std::string percentEscaped(const std::string& text, const char* kept = "", bool keepsUnicode = false);

}  // namespace viewer

// Names of fonts and words of style sheets mean the same in capitals, so they are compared in small letters.
#pragma once

#include <string>
#include <string_view>

namespace viewer {

inline std::string lowered(std::string_view text) {
  std::string result(text);
  for (char& c : result)
    if (c >= 'A' && c <= 'Z') c = char(c | 0x20);
  return result;
}

}  // namespace viewer

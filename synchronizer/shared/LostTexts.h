// When a person changes a comment on two computers, the later text stays. A reply of theirs keeps the words of the
// other one, for both programs under the same name.
#pragma once

#include <cstdint>
#include <string>

inline constexpr const char* kSubjectOfLostText = "Written on another computer";

inline std::string nameForLostText(const std::string& comment, int64_t modified) {
  return comment + "-" + std::to_string(modified);
}

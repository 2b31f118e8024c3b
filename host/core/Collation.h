// The order in which a person of the user's language looks for texts.
#pragma once

#include <string>
#include <string_view>

namespace viewer {

// Keys are compared byte for byte; texts that differ in little may have the same one.
std::string collationKey(std::u16string_view units);

char16_t foldedCase(char16_t unit);

}  // namespace viewer

// Bytes as scripts handle them: two hexadecimal digits each.
#pragma once

#include <string>
#include <string_view>

std::string toHex(std::string_view bytes);      // in small letters
std::string fromHex(std::u16string_view text);  // all that is no digit is skipped, and so is a last single digit

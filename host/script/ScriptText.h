// Strings as Duktape keeps them: each UTF-16 unit on its own in the manner of UTF-8, halves of surrogate pairs too.
#pragma once

#include <string>
#include <string_view>

namespace viewer {

std::string toScript(std::u16string_view units);
std::string toScript(std::string_view utf8);
std::u16string fromScript(std::string_view bytes);
std::string fromScriptToUTF8(std::string_view bytes);

// Converts what native code hands over at the border: UTF-8, or FE FF and UTF-16 up to a zero unit. Null is the empty
// text.
std::string toScriptFromBorder(const char* text);
// Answers FE FF and UTF-16 with the high byte first, without the zero unit.
std::string toMarkedUTF16(std::u16string_view units);

}  // namespace viewer

// Percent escapes as the Synchronizer program writes them: lower-case digits, and a strict reader.
#pragma once

#include <string>
#include <string_view>

namespace UriUtils {

// Escapes all but letters, digits and ! ' ( ) * , - . / : _ ~
std::string escape(std::string_view text);

// Both throw PRException for a "%" without two hexadecimal digits.
std::string unescape(std::string_view text);
char unescapeChar(std::string_view text, std::size_t position);

// Answers "%" and the two digits of one byte.
enum class Digits { lower, upper };
std::string escapeChar(char byte, Digits digits);
bool isEscapeAt(std::string_view text, std::size_t position);

}  // namespace UriUtils

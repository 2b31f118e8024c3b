// Percent escapes in URLs: "%" and two hexadecimal digits for a byte that may not stand there itself.
//
// The HTTP and WebDAV client, the Synchronizer client and the review code escape paths and query
// values with these. An escape that is there already is never escaped again, so a URL can pass
// through any number of times; a literal "%41" in a text is taken for such an escape. "+" is no blank.
#pragma once

#include <optional>
#include <string>
#include <string_view>

// Escapes one value for a query or a command, also the characters that divide a URL, such as "/", "?", "&".
std::string PercentEncodeRFC1738(std::string_view text);
// Escapes a whole URL without fragment: keeps the characters that divide it, but escapes "#".
std::string PercentEncodeURL(std::string_view url);
// Escapes a whole URL with its fragment.
std::string PercentEncodeURLExceptHash(std::string_view url);
// Escapes only control bytes, the blank and 0x7F, which would break a request line apart; all else stays raw.
std::string PercentEncodeControls(std::string_view text);

enum class Escapes {
  kAll,
  kOnlyHigh,  // those below 0x80 stay, so that no "/" or "?" appears that was hidden before
};

// Replaces the escapes by their bytes. A "%" without two digits behind it stays as it is.
std::string PercentDecodeURL(std::string_view url, Escapes escapes = Escapes::kAll);
// The same, but such a "%" makes the URL invalid: no result.
std::optional<std::string> PercentDecodeURLStrictly(std::string_view url, Escapes escapes = Escapes::kAll);

// URLs as a person reads them, and back. Texts are UTF-8.
#pragma once

#include <string>
#include <string_view>

#include "plugin/core/text/CHSText.h"
#include "plugin/core/url/URLEncoding.h"

// Undoes the escapes when they spell letters beyond ASCII: "caf%C3%A9" becomes "café". Any other URL
// keeps them ("a%20b"), so that the text still works as a URL. Escapes::kOnlyHigh leaves those of
// ASCII characters in both cases.
std::string ConvertURLToOSHost(std::string_view url, Escapes escapes = Escapes::kAll);
CHSText HSTextFromURL(std::string_view url, Escapes escapes = Escapes::kAll);

// Escapes what a URL may not hold; a "#" begins its fragment.
std::string ConvertOSHostToURL(std::string_view text);
// The same with an escaped "#".
std::string HSTextPercentEncodeURL(const CHSText& text);
// Serves servers that want the letters of Latin-1 raw: a text that has no others becomes its Latin-1 bytes, with only
// blanks and controls escaped; any other is escaped UTF-8.
std::string HSTextGetURLCopy(const CHSText& text);

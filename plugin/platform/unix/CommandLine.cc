#include "plugin/platform/unix/CommandLine.h"

#include <glib.h>

#include <algorithm>

bool mdIsCommandLineSafe(const std::string& text) {
  return g_utf8_validate(text.data(), gssize(text.size()), nullptr) &&
         text.find_first_of(";`$><|'{}*?&\"\\()") == std::string::npos &&
         std::ranges::none_of(text, [](unsigned char byte) { return byte < ' ' || byte == 0x7F; });
}

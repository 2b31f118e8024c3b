/*
 * Leaves the escaping to GLib and copies the result into a string, so that GLib's buffer is freed
 * here.
 */
#include "host/core/PercentEscapes.h"

#include <glib.h>

#include <memory>

namespace viewer {

std::string percentEscaped(const std::string& text, const char* kept, bool keepsUnicode) {
  const std::unique_ptr<char, void (*)(void*)> escaped(g_uri_escape_string(text.c_str(), kept, keepsUnicode), &g_free);
  return escaped.get();
}

}  // namespace viewer

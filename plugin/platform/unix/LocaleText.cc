#include "plugin/platform/unix/LocaleText.h"

#include <glib.h>

namespace {

using Converter = gchar* (*)(const gchar*, gssize, gsize*, gsize*, GError**);

std::string converted(Converter convert, const std::string& text) {
  gsize length = 0;
  gchar* result = convert(text.data(), gssize(text.size()), nullptr, &length, nullptr);
  if (!result) return text;
  std::string copy(result, length);
  g_free(result);
  return copy;
}

}  // namespace

std::string unix_locale_from_utf8(const std::string& text) { return converted(&g_locale_from_utf8, text); }
std::string unix_locale_to_utf8(const std::string& text) { return converted(&g_locale_to_utf8, text); }

std::string FloatToCString(const char* format, double number) {
  char buffer[400];  // the largest number has 309 digits before the point
  return g_ascii_formatd(buffer, sizeof buffer, format, number);
}

#include "plugin/platform/unix/LocaleText.h"

#include <glib.h>

std::string FloatToCString(const char* format, double number) {
  char buffer[400];  // the largest number has 309 digits before the point
  return g_ascii_formatd(buffer, sizeof buffer, format, number);
}

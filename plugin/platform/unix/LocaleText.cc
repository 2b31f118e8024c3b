#include "plugin/platform/unix/LocaleText.h"

#include <glib.h>
#include <langinfo.h>
#include <locale.h>

#include <cstdint>

std::string FloatToCString(const char* format, double number) {
  char buffer[400];  // the largest number has 309 digits before the point
  return g_ascii_formatd(buffer, sizeof buffer, format, number);
}

// Whether the user's country has the paper size Letter. The viewer's printing asks in the same way.
bool usesLetterPaper() {
  constexpr intptr_t kLetterWidth = 216;  // millimetres; the "text" is the number itself
  const locale_t users = newlocale(LC_PAPER_MASK, "", nullptr);
  if (!users) return false;
  const auto width = reinterpret_cast<intptr_t>(nl_langinfo_l(_NL_PAPER_WIDTH, users));
  freelocale(users);
  return int32_t(width) == kLetterWidth;
}

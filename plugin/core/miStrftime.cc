/*
 * Formats the current local time with std::put_time.
 */
#include "plugin/core/miStrftime.h"

#include <ctime>
#include <iomanip>
#include <sstream>

std::string miStrftime(const char* format) {
  const std::time_t now = std::time(nullptr);
  std::tm local{};
  localtime_r(&now, &local);
  std::ostringstream text;
  text << std::put_time(&local, format ? format : "%a %b %e %H:%M:%S %Y");
  std::string result = text.str();
  // Drops one line end at most; a text that is nothing but a line end keeps it.
  if (result.size() > 1 && result.back() == '\n') result.pop_back();
  return result;
}

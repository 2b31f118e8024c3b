/*
 * Turns the text of a PDF date into its fields, those into a moment, by the offset that the text
 * tells or else by the local time zone, and a moment back into text.
 */
#include "host/pdf/objects/PdfDates.h"

#include <algorithm>
#include <cstdio>
#include <cstring>

#include "host/core/Clock.h"

namespace viewer {

std::optional<PdfDate> readPdfDate(const std::string& text) {
  PdfDate date{};
  HSTimeRec& time = date.time;
  time.hour = time.minute = -1;
  char sign = 0;
  int hours = 0, minutes = 0;
  if (std::sscanf(text.c_str(), "D:%4hd%2hd%2hd%2hd%2hd%2hd%c%2d'%2d", &time.year, &time.month, &time.date, &time.hour,
                  &time.minute, &time.second, &sign, &hours, &minutes) < 3)
    return {};
  // A text without a zone leaves this empty, which moment() takes for local time; -05'30' gives
  // -60 * 330 = -19800.
  if (sign == 'Z' || sign == '+' || sign == '-') date.secondsAhead = (sign == '-' ? -60 : 60) * (hours * 60 + minutes);
  return date;
}

std::time_t PdfDate::moment() const {
  if (secondsAhead) return momentOf(time) - *secondsAhead;
  std::tm local{};
  local.tm_year = time.year - 1900;
  local.tm_mon = time.month - 1;
  local.tm_mday = time.date;
  local.tm_hour = std::max<int>(time.hour, 0);
  local.tm_min = std::max<int>(time.minute, 0);
  local.tm_sec = time.second;
  // Lets mktime find out whether summer time held then.
  local.tm_isdst = -1;
  return std::mktime(&local);
}

std::string pdfDateOf(std::time_t moment) {
  char date[40];
  std::strftime(date, sizeof date, "D:%Y%m%d%H%M%S%z'", std::localtime(&moment));
  return std::string(date).insert(std::strlen(date) - 3, "'");  // +05'30'
}

}  // namespace viewer

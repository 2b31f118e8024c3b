#include "host/net/InternetDates.h"

#include <locale.h>
#include <time.h>

#include <cctype>
#include <optional>
#include <string_view>

#include "host/api/Wirola.h"
#include "host/core/Clock.h"
#include "host/net/NetStart.h"

namespace viewer {
namespace {

// The longer forms first. Mail leaves out the day of the week and the seconds as it likes.
constexpr const char* kForms[] = {"%Y-%m-%dT%H:%M:%S", "%Y-%m-%d %H:%M:%S", "%Y-%m-%dT%H:%M",   "%Y-%m-%d",
                                  "%d %b %y %H:%M:%S", "%d %b %Y %H:%M:%S", "%d %b %y %H:%M",   "%d %b %Y %H:%M",
                                  "%d-%b-%y %H:%M:%S", "%d-%b-%Y %H:%M:%S", "%b %d %H:%M:%S %Y"};

constexpr struct {
  std::string_view name;
  int hours;
} kZones[] = {{"", 0},     {"GMT", 0},  {"UT", 0},   {"UTC", 0},  {"EST", -5}, {"EDT", -4},
              {"CST", -6}, {"CDT", -5}, {"MST", -7}, {"MDT", -6}, {"PST", -8}, {"PDT", -7}};

// Answers the place behind what was read, or null. Names of days and months are English in every language.
const char* scan(const char* text, const char* form, std::tm& fields) {
  static const locale_t english = newlocale(LC_ALL_MASK, "C", nullptr);
  return strptime_l(text, form, &fields, english);
}

int takeMilliseconds(const char*& text) {
  int milliseconds = 0;
  if (*text != '.') return 0;
  for (int worth = 100; std::isdigit(static_cast<unsigned char>(*++text)); worth /= 10)
    milliseconds += (*text - '0') * worth;
  return milliseconds;
}

// Answers seconds east of Greenwich. A date without a zone counts as Greenwich time.
std::optional<long> offsetIn(const char* text) {
  while (std::isspace(static_cast<unsigned char>(*text))) ++text;
  std::tm zone{};
  if (scan(text, "%z", zone)) return zone.tm_gmtoff;
  const std::string_view rest(text), word = rest.substr(0, rest.find_first_of(" \t\r\n"));
  for (const auto& [name, hours] : kZones)
    if (word == name) return hours * 3600;
  return std::nullopt;
}

}  // namespace

bool parseInternetDate(const char* text, HSTimeRec* time) {
  if (!text) return false;
  std::tm fields{};
  if (const char* behindWeekday = scan(text, " %a", fields)) text = behindWeekday + (*behindWeekday == ',');
  while (std::isspace(static_cast<unsigned char>(*text))) ++text;
  for (const char* form : kForms) {
    fields = {};
    const char* rest = scan(text, form, fields);
    if (!rest) continue;
    const int milliseconds = takeMilliseconds(rest);
    const std::optional<long> offset = offsetIn(rest);
    if (!offset) continue;
    *time = timeInZone(timegm(&fields) - *offset, *offset, milliseconds);
    return true;
  }
  return false;
}

void provideInternetDates() { gWirolaHFT->provide<Wirola::parseDate, &parseInternetDate>(); }

}  // namespace viewer

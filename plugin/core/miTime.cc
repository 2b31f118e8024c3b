/*
 * Turns dates between HSTimeRec, seconds since 1970, PDF date strings and text for a person.
 * miTimeSeconds leads from a record to the moment it means, with the record's own zone taken off;
 * timeInZone and miTimeOnLocalClock lead back to the fields of a clock. Writing goes run by run
 * through miTimePrintf, while reading takes digits off the front of a view and settles the zone
 * last. Seconds ahead of Greenwich are cut to half hours wherever they enter a record.
 */
#include "plugin/core/miTime.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <optional>

#include "host/api/CoreTool.h"
#include "host/api/HavrView.h"
#include "host/api/Mox.h"
#include "plugin/core/HostExceptions.h"
#include "resources/strings/dates.h"

namespace {

constexpr int kMinutesInZoneUnit = 30;
constexpr long kZoneUnit = 60 * kMinutesInZoneUnit;  // seconds
constexpr int16_t kUnknownZone = -1;                 // no place is half an hour behind Greenwich

// What is not known counts as the first of its kind.
std::tm fieldsOf(const HSTimeRec& time) {
  // The year is not raised to a lowest value, so a negative one still falls before real dates.
  // tm_isdst = -1 leaves it to mktime to find out about daylight saving.
  std::tm fields{};
  fields.tm_year = time.year - 1900;
  fields.tm_mon = std::max<int>(time.month, 1) - 1;
  fields.tm_mday = std::max<int>(time.date, 1);
  fields.tm_hour = std::max<int>(time.hour, 0);
  fields.tm_min = std::max<int>(time.minute, 0);
  fields.tm_sec = std::max<int>(time.second, 0);
  fields.tm_isdst = -1;
  return fields;
}

HSTimeRec timeOf(const std::tm& fields, long secondsAhead) {
  return {.year = int16_t(fields.tm_year + 1900),
          .month = int16_t(fields.tm_mon + 1),
          .date = int16_t(fields.tm_mday),
          .hour = int16_t(fields.tm_hour),
          .minute = int16_t(fields.tm_min),
          .second = int16_t(fields.tm_sec),
          .millisecond = 0,
          .day = int16_t(fields.tm_wday),
          .gmtOffset = int16_t(secondsAhead / kZoneUnit)};
}

// How far the clocks here were ahead of Greenwich at that local time: daylight saving moves them in the course of a
// year.
long localSecondsAhead(const HSTimeRec& time) {
  std::tm fields = fieldsOf(time);
  // Called for what it does to the fields: it settles daylight saving and fills in tm_gmtoff. The
  // zone in the record plays no part.
  std::mktime(&fields);
  return fields.tm_gmtoff;
}

// The moment on a clock that is so far ahead of Greenwich, or on that of the half hour next to it.
HSTimeRec timeInZone(std::time_t seconds, long secondsAhead) {
  // Dividing and multiplying drops what exceeds a whole half hour: 20700 seconds (5:45) become
  // 19800, which agrees with the gmtOffset of 11 that timeOf stores.
  const std::time_t shifted = seconds + secondsAhead / kZoneUnit * kZoneUnit;
  std::tm fields{};
  gmtime_r(&shifted, &fields);
  return timeOf(fields, secondsAhead);
}

// --- Writing -----------------------------------------------------------------------------------

void appendPadded(std::string& text, int value, std::size_t digits, char padding = '0') {
  const std::string number = std::to_string(value);
  // The min keeps the unsigned difference from wrapping when the number has more digits than asked
  // for; such a number is written whole.
  text.append(digits - std::min(digits, number.size()), padding).append(number);
}

void appendZone(std::string& text, int16_t zone, std::string_view mark = "") {
  if (zone == 0) {
    text += 'Z';
    return;
  }
  // Zone 11 is 330 minutes, "+0530", or "+05'30'" with an apostrophe as the mark. The sign is
  // written apart, so -7 gives "-0330".
  const int minutes = std::abs(zone * kMinutesInZoneUnit);
  text += zone < 0 ? '-' : '+';
  appendPadded(text, minutes / 60, 2);
  text += mark;
  appendPadded(text, minutes % 60, 2);
  text += mark;
}

bool isDirective(char c) { return std::string_view("dmyHhMstZz").find(c) != std::string_view::npos; }

// A number with that many places at least for one letter and with two digits for two; nothing for longer runs.
void appendNumber(std::string& text, std::size_t run, int value, std::size_t places = 1) {
  // At nine o'clock "H" asks for two places and gives " 9", while "HH" gives "09".
  if (run == 1) appendPadded(text, value, places, ' ');
  if (run == 2) appendPadded(text, value, 2);
}

void appendDirective(std::string& text, char letter, std::size_t run, const HSTimeRec& time) {
  switch (letter) {
    case 'd':
      return appendNumber(text, run, time.date);
    case 'm':
      return appendNumber(text, run, time.month);
    case 'H':
      return appendNumber(text, run, time.hour, 2);
    case 'h':
      return appendNumber(text, run, time.hour > 12 ? time.hour - 12 : time.hour);
    case 'M':
      return appendNumber(text, run, time.minute, 2);
    case 's':
      return appendNumber(text, run, time.second, 2);
    case 'y':
      if (run == 2) appendPadded(text, time.year % 100, 2);
      if (run == 4) appendPadded(text, time.year, 4);
      return;
    case 't':
      if (run <= 2) text += std::string_view(time.hour > 11 ? "pm" : "am").substr(0, run);
      return;
    case 'z':
      return appendZone(text, time.gmtOffset);
    case 'Z':
      // Compares seconds, not half hours. Where clocks are 20700 seconds ahead, zone 11 means
      // 19800, so the zone is written: such a record is not on the local clock.
      if (run == 2 || time.gmtOffset * kZoneUnit != localSecondsAhead(time)) appendZone(text, time.gmtOffset, "'");
      return;
  }
}

std::string hostText(const HSTimeRec& time) {
  CHSText text;
  HavrView::writeDateText(&time, text.get());
  return text.utf8();
}

std::string localDisplay(const HSTimeRec& time) {
  // Without year and hour there is no moment to convert. If the localized text is empty, the host
  // gets the record unchanged, as miTimeOnLocalClock returns it.
  if (time.year < 0 && time.hour < 0) {
    CHSText indeterminate;
    indeterminate.set(IDS_DATE_INDETERMINATE);
    if (!indeterminate.isEmpty()) return indeterminate.utf8();
  }
  return hostText(miTimeOnLocalClock(time));
}

// --- Reading -----------------------------------------------------------------------------------

bool isDigit(char c) { return c >= '0' && c <= '9'; }

// Takes that many digits off the text; nothing when one of them is none.
std::optional<int16_t> takeNumber(std::string_view& text, std::size_t digits) {
  // On failure the text stays untouched. The callers ask for two or four digits, which fit into an
  // int16_t.
  if (text.size() < digits || !std::all_of(text.begin(), text.begin() + digits, isDigit)) return std::nullopt;
  int16_t number = 0;
  for (char c : text.substr(0, digits)) number = int16_t(number * 10 + (c - '0'));
  text.remove_prefix(digits);
  return number;
}

// 0 is Monday.
int16_t dayOfWeek(const HSTimeRec& time) {
  const bool isLate = time.month <= 2;  // January and February count as months 13 and 14 of the year before
  const int month = isLate ? time.month + 12 : time.month, year = isLate ? time.year - 1 : time.year;
  // 29 February 2024 counts as month 14 of 2023: 29 + 28 + 9 + 2023 + 505 - 20 + 5 = 2579, and
  // 2579 % 7 = 3, a Thursday.
  return int16_t((time.date + 2 * month + 3 * (month + 1) / 5 + year + year / 4 - year / 100 + year / 400) % 7);
}

// The time was read off a clock that is so far ahead of Greenwich.
void setZone(HSTimeRec& time, long secondsAhead) {
  if (secondsAhead % kZoneUnit != 0) {
    // Needs a gmtOffset of 0 on entry, or miTimeSeconds would take a zone off twice. 12:00 at
    // +05:45 is 06:15 in Greenwich and becomes 11:45 in zone 11. timeInZone counts days from
    // Sunday, so the day is worked out anew.
    time = timeInZone(miTimeSeconds(time) - secondsAhead, secondsAhead);
    time.day = dayOfWeek(time);
  }
  time.gmtOffset = int16_t(secondsAhead / kZoneUnit);
}

// Reads "+05'30'"; the last apostrophe may be missing, and so may the minutes. Many programs write "+0530", some
// "+05:30".
bool readZone(std::string_view text, HSTimeRec& time) {
  // The gmtOffset of 0 set by the caller already says this.
  if (text.starts_with('Z')) return true;
  // Fewer than four characters, even "+05", count as no zone, and the date is taken as local time.
  if (text.size() < 4) {
    setZone(time, localSecondsAhead(time));
    return true;
  }
  const char sign = text.front();
  if (sign != '+' && sign != '-') return false;
  text.remove_prefix(1);
  const std::optional<int16_t> hours = takeNumber(text, 2);
  if (!hours || *hours > 24 || text.empty()) return false;
  if (text.front() == '\'' || text.front() == ':')
    text.remove_prefix(1);
  else if (!isDigit(text.front()))
    return false;
  int zone = 60 * *hours;
  // One character left over is ignored, and so is what follows an apostrophe behind the minutes.
  if (text.size() >= 2) {
    const std::optional<int16_t> minutes = takeNumber(text, 2);
    if (!minutes || (!text.empty() && text.front() != '\'')) return false;
    zone += *minutes;
  }
  setZone(time, 60L * (sign == '-' ? -zone : zone));
  return true;
}

}  // namespace

HSTimeRec miTimeGetTime(std::time_t seconds) {
  HSTimeRec time{};
  if (seconds == 0) {
    CoreTool::currentTime(&time);
    return time;
  }
  std::tm local{};
  localtime_r(&seconds, &local);
  // Uses the offset that was in force here at that moment, not the present one.
  return timeInZone(seconds, local.tm_gmtoff);
}

int64_t miTimeSeconds(const HSTimeRec& time) {
  std::tm fields = fieldsOf(time);
  // timegm reads the fields as if in Greenwich, then the zone is taken off: 15:30 in zone 11 is
  // 55800 - 19800 = 36000 seconds into the day, 10:00. A date such as 31 February runs on into
  // March.
  return timegm(&fields) - (time.gmtOffset == kUnknownZone ? localSecondsAhead(time) : time.gmtOffset * kZoneUnit);
}

HSTimeRec miTimeOnLocalClock(const HSTimeRec& time) {
  // Converting would replace an unknown hour by 0 and show a time that nobody gave.
  if (time.year < 0 || time.hour < 0) return time;
  const std::time_t seconds = miTimeSeconds(time);
  std::tm local{};
  localtime_r(&seconds, &local);
  // These are the true local fields. In a zone of 5:45 they run 15 minutes ahead of the stored
  // gmtOffset, so the result must not go back into miTimeSeconds.
  return timeOf(local, local.tm_gmtoff);
}

std::string miTimePrintf(const HSTimeRec& time, std::string_view format) {
  std::string text;
  while (!format.empty()) {
    const char c = format.front();
    std::size_t taken = 1;
    if (c == '\\') {
      // Behind a backslash that ends the format substr finds an empty text, and the min below
      // keeps remove_prefix within bounds.
      text += format.substr(1, 1);
      taken = 2;
    } else if (isDirective(c)) {
      // A run that reaches the end gives npos, which min turns into the length of the rest.
      taken = std::min(format.find_first_not_of(c), format.size());
      appendDirective(text, c, taken, time);
    } else {
      text += c;
    }
    format.remove_prefix(std::min(taken, format.size()));
  }
  return text;
}

std::string miTimeRecToString(const HSTimeRec& time, HSTimeForm form) {
  switch (form) {
    case HSTimeForm::pdfDate:
      return miTimePrintf(time, "D:yyyymmddHHMMssZ");
    case HSTimeForm::plain:
      return miTimePrintf(time, "yyyy.mm.dd HH:MM:ss Z");
    case HSTimeForm::display:
      return hostText(time) + miTimePrintf(time, " Z");
    case HSTimeForm::localDisplay:
      return localDisplay(time);
    case HSTimeForm::pdfDateWithZone:
      break;
  }
  return miTimePrintf(time, "D:yyyymmddHHMMssZZ");
}

bool miTimeStringToTimeRec(std::string_view text, HSTimeRec& time) {
  // Set beforehand because the text may stop after any field: "D:2024" reads as 1 January 2024,
  // 00:00.
  time = {.year = 0,
          .month = 1,
          .date = 1,
          .hour = 0,
          .minute = 0,
          .second = 0,
          .millisecond = 0,
          .day = 0,
          .gmtOffset = 0};
  if (text.starts_with("D:")) text.remove_prefix(2);
  const std::optional<int16_t> year = takeNumber(text, 4);
  if (!year) return false;
  time.year = *year;

  struct Field {
    int16_t HSTimeRec::*value;
    int16_t lowest, highest;
  };
  constexpr Field kFields[] = {{&HSTimeRec::month, 1, 12},
                               {&HSTimeRec::date, 1, 31},
                               {&HSTimeRec::hour, 0, 23},
                               {&HSTimeRec::minute, 0, 59},
                               {&HSTimeRec::second, 0, 59}};
  for (const Field& field : kFields) {
    if (text.size() < 2) return true;
    const std::optional<int16_t> number = takeNumber(text, 2);
    if (!number) return false;
    // Stored before the range check, so after a rejected month 13 the record holds the 13.
    time.*field.value = *number;
    if (*number < field.lowest || *number > field.highest) return false;
    // The day needs year, month and date, and only here are all three read and in range.
    if (field.value == &HSTimeRec::date) time.day = dayOfWeek(time);
  }
  // Comes last: without a zone in the text, the local one depends on the finished date.
  return readZone(text, time);
}

void miTimeMoxDictSetDate(MoxObj dictionary, HSAtom key, const HSTimeRec* time, HSTimeForm form) {
  if (!time) return Mox::removeEntry(dictionary, key);
  const std::string text = miTimeRecToString(*time, form);
  Mox::putEntry(dictionary, key,
                Mox::newString(Mox::documentOfObject(dictionary), false, text.data(), int32_t(text.size())));
}

bool miTimeMoxDictGetDate(MoxObj dictionary, HSAtom key, HSTimeRec& time) {
  // When reading fails before the parser starts, the year is 0 and the other fields keep what the
  // caller had in them.
  time.year = 0;
  bool isDate = false;
  guarded([&] {
    if (key != kNoAtom && Mox::objectType(dictionary) == kMoxDictionary)
      isDate = miTimeStringToTimeRec(CHSText(Mox::entryValue(dictionary, key)).utf8(), time);
  });
  return isDate;
}

std::string getHTTPDateString(const HSTimeRec& time) {
  char text[96], zone[24] = "Z";
  // For zone -7, 7 / 2 gives 3 hours and 7 % 2 * 30 gives 30 minutes: "-03:30".
  const int halfHours = std::abs(time.gmtOffset);
  if (halfHours)
    std::snprintf(zone, sizeof zone, "%c%02d:%02d", time.gmtOffset > 0 ? '+' : '-', halfHours / 2, halfHours % 2 * 30);
  std::snprintf(text, sizeof text, "%04d-%02d-%02dT%02d:%02d:%02d.%03d%s", time.year, time.month, time.date, time.hour,
                time.minute, time.second, std::max<int>(time.millisecond, 0), zone);
  return text;
}

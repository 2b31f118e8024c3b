/*
 * Converts between moments in seconds and date records that carry their zone in half hours, and
 * offers dates to plug-ins. momentOf() leads back from a record of timeInZone(), because both use
 * the same rounded offset; a record of localClock() shows the true clock beside the rounded offset
 * and is meant for display. Plug-ins hold a date by pointer, from newDate until destroyDate.
 */
#include "host/core/Clock.h"

#include <algorithm>
#include <chrono>

#include "host/api/CoreTool.h"
#include "host/api/HSExtra.h"
#include "host/core/HostStart.h"

struct HSDateRec {
  HSTimeRec record{};
};

namespace viewer {
namespace {

constexpr int kHalfHour = 1800;
constexpr int16_t kUnknown = -1;  // no zone is half an hour behind Greenwich

void convertToLocal(HSTimeRec& record) {
  // Without a known zone or year there is no moment to convert, so the record stays as it is.
  if (record.gmtOffset == kUnknown || record.year < 0) return;
  // momentOf() counts whole seconds, so the milliseconds are carried past it.
  const int16_t milliseconds = record.millisecond;
  record = localTime(momentOf(record), milliseconds);
}

HSTimeRec recordOf(const std::tm& fields, long offset, int milliseconds) {
  return {int16_t(fields.tm_year + 1900), int16_t(fields.tm_mon + 1), int16_t(fields.tm_mday),
          int16_t(fields.tm_hour),        int16_t(fields.tm_min),     int16_t(fields.tm_sec),
          int16_t(milliseconds),          int16_t(fields.tm_wday),    int16_t(offset)};
}

}  // namespace

std::time_t momentOf(const HSTimeRec& record) {
  std::tm fields{};
  fields.tm_year = record.year - 1900;
  // A month below 1, such as -1 for unknown, counts as January; the fields below are raised to
  // their first value likewise.
  fields.tm_mon = std::max<int>(record.month, 1) - 1;
  fields.tm_mday = std::max<int>(record.date, 1);
  fields.tm_hour = std::max<int>(record.hour, 0);
  fields.tm_min = std::max<int>(record.minute, 0);
  fields.tm_sec = std::max<int>(record.second, 0);
  // timegm() carries what overflows, so 32 January becomes 1 February. Time ahead of Greenwich is
  // taken off: 13:00 at offset 2, which is one hour, gives 12:00.
  return timegm(&fields) - record.gmtOffset * kHalfHour;
}

HSTimeRec localTime(std::time_t seconds, int milliseconds) {
  std::tm fields{};
  localtime_r(&seconds, &fields);
  return timeInZone(seconds, fields.tm_gmtoff, milliseconds);
}

HSTimeRec timeInZone(std::time_t seconds, long secondsAhead, int milliseconds) {
  std::tm fields{};
  // The division drops the rest: 20700 seconds, or 5:45 hours, give 11 half hours. The clock is
  // then shifted by 19800 seconds and not by the true offset, so that clock and offset agree on
  // the moment.
  const long offset = secondsAhead / kHalfHour;
  const std::time_t shifted = seconds + offset * kHalfHour;
  gmtime_r(&shifted, &fields);
  return recordOf(fields, offset, milliseconds);
}

HSTimeRec localClock(std::time_t seconds) {
  std::tm fields{};
  localtime_r(&seconds, &fields);
  return recordOf(fields, fields.tm_gmtoff / kHalfHour, 0);
}

HSTimeRec currentTime() {
  using namespace std::chrono;
  const auto now = duration_cast<milliseconds>(system_clock::now().time_since_epoch()).count();
  return localTime(std::time_t(now / 1000), int(now % 1000));
}

void provideDates() {
  gCoreToolHFT->provide<CoreTool::currentTime, [](HSTimeRec* time) { *time = currentTime(); }>();
  HostTable& table = *gHSExtraHFT;
  table.provide<HSExtra::newDate, [] { return new HSDateRec; }>();
  table.provide<HSExtra::destroyDate, [](HSDate date) { delete date; }>();
  table.provide<HSExtra::setDate, [](HSDate date, const HSTimeRec* record) { date->record = *record; }>();
  table.provide<HSExtra::dateRecord, [](HSDate date, HSTimeRec* record) { *record = date->record; }>();
  table.provide<HSExtra::convertDateToLocal, [](HSDate date) { convertToLocal(date->record); }>();
}

}  // namespace viewer

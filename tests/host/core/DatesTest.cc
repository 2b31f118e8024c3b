/*
 * Converts dates to local time under several time zones and compares all their fields as text,
 * weekday and offset included.
 */
#include <gtest/gtest.h>

#include <cstdlib>
#include <ctime>
#include <string>

#include "host/api/HSExtra.h"
#include "tests/support/TimeZone.h"

namespace {

std::string described(const HSTimeRec& time) {
  char text[80];
  std::snprintf(text, sizeof text, "%d-%02d-%02d %02d:%02d:%02d.%d day %d offset %d", time.year, time.month, time.date,
                time.hour, time.minute, time.second, time.millisecond, time.day, time.gmtOffset);
  return text;
}

TEST(Dates, keepTheirMomentWhenTheyBecomeLocal) {
  // The last field is the offset from UTC; with -1 the time stays as it is.
  const HSTimeRec newYear{2023, 12, 31, 23, 45, 10, 7, 0, 0}, noZone{2023, 12, 31, 23, 45, 10, 7, 0, -1};
  // POSIX zones count westward, so "India-5:30" lies east. Offsets come in half hours: 5:30 is 11.
  // Nepal's 5:45 becomes 11 too, and the clock moves by the same 5:30, so that time and offset
  // still name one moment.
  const struct {
    const char* zone;
    HSTimeRec time;
    const char* local;
  } cases[] = {{"UTC0", newYear, "2023-12-31 23:45:10.7 day 0 offset 0"},
               {"India-5:30", newYear, "2024-01-01 05:15:10.7 day 1 offset 11"},
               {"Nepal-5:45", newYear, "2024-01-01 05:15:10.7 day 1 offset 11"},
               {"Brazil3", newYear, "2023-12-31 20:45:10.7 day 0 offset -6"},
               {"Brazil3", noZone, "2023-12-31 23:45:10.7 day 0 offset -1"}};
  for (const auto& [zone, time, local] : cases) {
    const TimeZone here(zone);
    const HSDate date = HSExtra::newDate();
    HSExtra::setDate(date, &time);
    HSExtra::convertDateToLocal(date);
    HSTimeRec converted;
    HSExtra::dateRecord(date, &converted);
    EXPECT_EQ(described(converted), local) << zone;
    HSExtra::destroyDate(date);
  }
}

}  // namespace

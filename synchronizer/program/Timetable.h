// Decides when a resource is tried next without anybody asking for it.
#pragma once

#include <chrono>
#include <cstdint>

struct Timetable {
  using Time = std::chrono::sys_seconds;
  static constexpr int32_t kUsualMinutes = 120;

  int32_t minutes = kUsualMinutes;  // a feed's "ttl"
  uint32_t skipHours = 0;           // a bit for each hour of the day in UTC
  uint32_t skipDays = 0;            // and for each day of the week, Sunday first

  // Answers the time of the next try after one with that status, the last of so many failures. A server that was away
  // or in trouble is asked again soon.
  Time nextFetch(Time lastTry, int32_t status, int failures) const;
  static std::chrono::seconds pauseAfter(int failures);  // five minutes when nobody knows how many there were
  static bool isServerInTrouble(int32_t status) { return status >= 500; }  // or away
};

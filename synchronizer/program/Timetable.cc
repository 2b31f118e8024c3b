/*
 * Adds a feed's interval, or a shorter pause after server trouble, to the last try and moves the
 * result out of the hours and days the feed skips.
 */
#include "synchronizer/program/Timetable.h"

#include <algorithm>

using namespace std::chrono_literals;

namespace {

constexpr std::chrono::seconds kFirstPause = 5s, kLongestPause = 5min;

}  // namespace

Timetable::Time Timetable::nextFetch(Time lastTry, int32_t status, int failures) const {
  const std::chrono::seconds life = std::chrono::minutes(minutes);
  const Time due = lastTry + (isServerInTrouble(status) ? std::min(life, pauseAfter(failures)) : life);
  // The due time itself is tried first, then whole hours: due 10:20 with hour 10 skipped gives
  // 11:00.
  for (Time time = due; time < due + std::chrono::weeks(1); time = floor<std::chrono::hours>(time) + 1h) {
    const auto day = floor<std::chrono::days>(time);
    if (!(skipHours >> (time - day) / 1h & 1) && !(skipDays >> std::chrono::weekday(day).c_encoding() & 1)) return time;
  }
  return due;  // a feed that skips every hour
}

std::chrono::seconds Timetable::pauseAfter(int failures) {
  if (failures == 0) return kLongestPause;
  // Doubles from 5 s: the sixth failure gives 160 s, the seventh would give 320 s and is cut to
  // 300 s.
  return std::min(kFirstPause * (1 << std::clamp(failures - 1, 0, 10)), kLongestPause);
}

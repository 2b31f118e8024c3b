#include "plugin/platform/unix/Clock.h"

#include <chrono>
#include <ctime>

namespace {

std::time_t secondsOf(const HSTimeRec& time) {
  std::tm parts{};
  parts.tm_year = time.year > 0 ? time.year - 1900 : time.year;
  parts.tm_mon = time.month - 1;
  parts.tm_mday = time.date;
  parts.tm_hour = time.hour;
  parts.tm_min = time.minute;
  parts.tm_sec = time.second;
  return std::mktime(&parts);
}

}  // namespace

int64_t mdGetMS() {
  using namespace std::chrono;
  return duration_cast<milliseconds>(system_clock::now().time_since_epoch()).count();
}

int64_t mdDiffTime(const HSTimeRec& a, const HSTimeRec& b) { return secondsOf(a) - secondsOf(b); }

// Table "QSHFT": limits for scripts, on atoms, on values and on time.
#pragma once

#include <algorithm>
#include <chrono>
#include <utility>

#include "host/api/QSHFT.h"

// This is raised when a value of a script is too large to be handed over. Nobody gets a part of it.
inline constexpr int32_t kErrorTooLargeForOneCall = 0x4003007A;
// This is raised for a Date that no file can hold, such as new Date("soon").
inline constexpr int32_t kErrorInvalidDate = 0x4003007C;

namespace QSHFT {

// Answers the atom of a word that a script of that context has given. An atom stays for the whole run, and there are
// only so many: the scripts of each document may add some, those of the person more. Raises when there is no room.
// Without a context it counts for the document whose script runs, if one does.
HOST_OPERATION(gQSHFT, 1404, atomOfScript, HSAtom(QSContext context, const char* word));

// Reads the clock by which scripts are judged, in nanoseconds: it stands while a dialog is open, and while other
// programs have the processor.
HOST_OPERATION(gQSHFT, 1406, timeOfScripts, int64_t());

// Counts that much work for the scripts of the context as time of theirs.
HOST_OPERATION(gQSHFT, 1415, addScriptTime, void(QSContext context, int64_t nanoseconds));

// Between these two, scripts do what the person has asked them for by a click. It has the whole time of a script for
// itself.
HOST_OPERATION(gQSHFT, 1413, beginClick, void());
HOST_OPERATION(gQSHFT, 1414, endClick, void());

}  // namespace QSHFT

// The time that scripts have used on that clock. It is forgotten again, at a quarter of the speed at which time passes:
// whoever may use so much at once has no more than a quarter of all time in the long run.
class UsedScriptTime {
 public:
  using Time = std::chrono::nanoseconds;

  Time now() {
    const auto now = std::chrono::steady_clock::now();
    used_ = std::max(Time(0), used_ - (now - std::exchange(latest_, now)) / 4);
    return used_;
  }
  void add(Time time) { used_ = now() + time; }

 private:
  Time used_{0};
  std::chrono::steady_clock::time_point latest_;
};

/*
 * Runs the measurements whose names contain the first argument, or all of them without one, and
 * prints the wall time and processor time of one run and the peak of memory. Measurements enter
 * themselves in a common list when they are constructed, and main() goes through a sorted copy of
 * it. Each is prepared and timed in a child process, whose exit status tells the parent how it
 * went. Time spent in bench::uncounted() gathers in uncountedTime, which timesFor() clears before
 * its runs and subtracts after them.
 */
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <ctime>
#include <filesystem>
#include <string>
#include <string_view>

#include "bench/Bench.h"
#include "host/app/StartHost.h"
#include "host/plugins/PluginLoader.h"

namespace bench {

Measurement::Measurement(const char* name, std::function<Work()> prepare) : name(name), prepare(std::move(prepare)) {
  // The list keeps the address, so a measurement must stay where it is until main() is through.
  all().push_back(this);
}

std::vector<const Measurement*>& Measurement::all() {
  // Made at the first call, so that measurements in any file can register whatever order the files
  // are initialised in.
  static std::vector<const Measurement*> measurements;
  return measurements;
}

}  // namespace bench

namespace {

// In seconds. That of the processor hardly grows when others use the machine, too.
struct Times {
  double wall = 0, processor = 0;

  static Times now() {
    const auto read = [](clockid_t clock) {
      timespec time{};
      clock_gettime(clock, &time);
      return double(time.tv_sec) + double(time.tv_nsec) / 1e9;
    };
    return {read(CLOCK_MONOTONIC), read(CLOCK_PROCESS_CPUTIME_ID)};
  }
  Times operator-(const Times& other) const { return {wall - other.wall, processor - other.processor}; }
  Times& operator+=(const Times& other) { return *this = {wall + other.wall, processor + other.processor}; }
};

Times uncountedTime;

Times timesFor(const bench::Measurement::Work& work, int runs) {
  uncountedTime = {};
  const Times start = Times::now();
  for (int run = 0; run < runs; run++) work();
  return Times::now() - start - uncountedTime;
}

// Answers the time of one run, in the best of several rounds: what else the machine does only adds to the time.
Times bestTimes(const bench::Measurement::Work& work) {
  constexpr double kRound = 0.05, kLong = 20;
  // Short work is repeated until a round lasts 0.05 s: work of 1 ms goes through 1, 2, 4 and so on
  // to 64 runs. Then up to seven more rounds of that many runs follow, but none once 20 s are
  // spent.
  int runs = 1;
  Times best = timesFor(work, runs);
  while (best.wall < kRound) best = timesFor(work, runs *= 2);
  double spent = best.wall;
  for (int round = 0; round < 7 && spent < kLong; round++) {
    const Times times = timesFor(work, runs);
    // The two minima are taken apart and may come from different rounds.
    best = {std::min(best.wall, times.wall), std::min(best.processor, times.processor)};
    spent += times.wall;
  }
  return {best.wall / runs, best.processor / runs};
}

std::string textOf(double seconds) {
  // From the largest unit down: 0.0025 is below 1 but not below 1e-3, so it becomes 2.5 ms. The 0
  // in the last row matches whatever is left, so the search finds a row for each time that is not
  // negative.
  const struct {
    double unit;
    const char* name;
  } units[] = {{1, "s"}, {1e-3, "ms"}, {1e-6, "us"}, {0, "ns"}};
  const auto& unit = *std::ranges::find_if(units, [seconds](const auto& unit) { return seconds >= unit.unit; });
  char text[32];
  std::snprintf(text, sizeof text, "%8.1f %-2s", seconds / (unit.unit > 0 ? unit.unit : 1e-9), unit.name);
  return text;
}

void print(const char* name, const Times& times) {
  rusage usage{};
  getrusage(RUSAGE_SELF, &usage);
  std::printf("%-66s %s %s %6ld MB\n", name, textOf(times.wall).c_str(), textOf(times.processor).c_str(),
              usage.ru_maxrss / 1024);
}

// In a process of its own, so that the peak of memory is that of this work. And in a home folder of its own:
// measurements write preferences and records of reviews.
bool measure(const bench::Measurement& measurement) {
  char home[] = "/tmp/marqel-bench-XXXXXX";
  if (!mkdtemp(home)) return false;
  // Otherwise the child would inherit text still in the buffer and print it a second time when it
  // exits.
  std::fflush(stdout);
  const pid_t child = fork();
  if (child == 0) {
    setenv("HOME", home, 1);
    // Without these, programs that follow the XDG rules use folders below HOME, which is the new
    // one.
    for (const char* folder : {"XDG_CONFIG_HOME", "XDG_DATA_HOME", "XDG_CACHE_HOME"}) unsetenv(folder);
    viewer::startHost();
    // Preparation is outside the timing. The work and all it holds are destroyed at the end of
    // this statement, while the plug-ins still run.
    print(measurement.name, bestTimes(measurement.prepare()));
    viewer::announceQuit();
    viewer::endPlugins();
    // Flushes the output and keeps the child from going on with the loop in main().
    std::exit(0);
  }
  // A crash, an abort or a failed wait leaves a status other than 0.
  int status = -1;
  waitpid(child, &status, 0);
  std::filesystem::remove_all(home);
  if (status != 0) std::printf("%-66s   failed\n", measurement.name);
  return status == 0;
}

}  // namespace

// Must not be nested: the inner time would be added twice, and so subtracted twice.
void bench::uncounted(const std::function<void()>& part) {
  const Times start = Times::now();
  part();
  uncountedTime += Times::now() - start;
}

int main(int argc, char** argv) {
  const std::string_view wanted = argc > 1 ? argv[1] : "";
  bool allRan = true;
  auto measurements = bench::Measurement::all();
  std::ranges::stable_sort(measurements, {}, [](const auto* one) { return std::string_view(one->name); });
  for (const bench::Measurement* one : measurements) {
    // An empty `wanted` is found in every name. &= calls measure() even after a failure, so the
    // others still run.
    if (std::string_view(one->name).find(wanted) != std::string_view::npos) allRan &= measure(*one);
  }
  return allRan ? 0 : 1;
}

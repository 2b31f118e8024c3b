#include <algorithm>
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <string_view>

#include "bench/Bench.h"
#include "host/app/StartHost.h"
#include "host/plugins/PluginLoader.h"

namespace bench {

Measurement::Measurement(const char* name, std::function<Work()> prepare) : name(name), prepare(std::move(prepare)) {
  all().push_back(this);
}

std::vector<const Measurement*>& Measurement::all() {
  static std::vector<const Measurement*> measurements;
  return measurements;
}

}  // namespace bench

namespace {

using Clock = std::chrono::steady_clock;
using Seconds = std::chrono::duration<double>;

Seconds uncountedTime;

double secondsFor(const bench::Measurement::Work& work, int runs) {
  uncountedTime = {};
  const Clock::time_point start = Clock::now();
  for (int run = 0; run < runs; run++) work();
  return Seconds(Clock::now() - start - uncountedTime).count();
}

// Of one run, in the best of several rounds: what else the machine does only adds to the time.
double bestTime(const bench::Measurement::Work& work) {
  constexpr double kRound = 0.05;
  int runs = 1;
  double seconds = secondsFor(work, runs);
  while (seconds < kRound) seconds = secondsFor(work, runs *= 2);
  double best = seconds / runs;
  for (int round = 0; round < 7; round++) best = std::min(best, secondsFor(work, runs) / runs);
  return best;
}

void print(const char* name, double seconds) {
  const struct {
    double unit;
    const char* name;
  } units[] = {{1, "s"}, {1e-3, "ms"}, {1e-6, "us"}, {0, "ns"}};
  const auto& unit = *std::ranges::find_if(units, [seconds](const auto& unit) { return seconds >= unit.unit; });
  std::printf("%-60s %8.1f %s\n", name, seconds / (unit.unit > 0 ? unit.unit : 1e-9), unit.name);
  std::fflush(stdout);
}

}  // namespace

void bench::uncounted(const std::function<void()>& part) {
  const Clock::time_point start = Clock::now();
  part();
  uncountedTime += Clock::now() - start;
}

int main(int argc, char** argv) {
  const std::string_view wanted = argc > 1 ? argv[1] : "";
  // Measurements write preferences and records of reviews: not those of who runs them.
  char home[] = "/tmp/marqel-bench-XXXXXX";
  if (!mkdtemp(home)) return 2;
  setenv("HOME", home, 1);
  for (const char* folder : {"XDG_CONFIG_HOME", "XDG_DATA_HOME"}) unsetenv(folder);
  viewer::startHost();
  auto measurements = bench::Measurement::all();
  std::ranges::stable_sort(measurements, {}, [](const auto* one) { return std::string_view(one->name); });
  for (const bench::Measurement* one : measurements) {
    if (std::string_view(one->name).find(wanted) != std::string_view::npos) print(one->name, bestTime(one->prepare()));
  }
  viewer::announceQuit();
  viewer::endPlugins();
  std::filesystem::remove_all(home);
}

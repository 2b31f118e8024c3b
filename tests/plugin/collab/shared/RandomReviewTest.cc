// Plays random reviews: RandomReview.h tells what may happen in them, and what must hold in the end.
//
//   MARQEL_REVIEW=1000:200 ...     200 others, from number 1000 on. Each that fails is named
//   MARQEL_REVIEW=1042 ...         this one; finds the shortest story that ends in the same way, and tells its steps
//   MARQEL_REVIEW=1042/3,7,12 ...  these steps of it
#include "tests/plugin/collab/shared/RandomReview.h"
#include "tests/support/WithPlugin.h"

namespace {

constexpr int kMostSteps = 40, kFewestSteps = 4;

struct Plan {
  RandomReview::Options options;
  std::vector<unsigned> seeds;  // of all steps: each has its own, so that others may be left out
  std::vector<unsigned> steps;

  explicit Plan(unsigned number) {
    std::mt19937 random(number);
    const auto happens = [&] { return random() % 10 < 4; };
    for (bool* option : {&options.feedsVanish, &options.folderIsAway, &options.hasAdministrator,
                         &options.isSentUnopened, &options.synchronizersAreKilled})
      *option = happens();
    options.clocks = unsigned(random() % 4);
    seeds.resize(kFewestSteps + random() % (kMostSteps - kFewestSteps + 1));
    for (unsigned& seed : seeds) seed = unsigned(random());
    for (unsigned step = 0; step < seeds.size(); step++) steps.push_back(step);
  }
};

struct Outcome {
  std::vector<RandomReview::Fault> faults;
  std::vector<RandomReview::Event> story;

  bool has(const std::string& kind) const {
    return std::ranges::any_of(faults, [&](const RandomReview::Fault& fault) { return fault.kind == kind; });
  }
  // With what each document shows, and how the end goes, when `isWhole`.
  std::string text(const Plan& plan, bool isWhole) const {
    std::string all = "\n=== " + plan.options.text();
    bool isOver = false;
    for (const auto& [what, shown] : story) {
      if (!isOver || (isWhole && !shown.empty())) all += "\n  " + what;
      if (isWhole && !shown.empty()) all += "\n        " + shown;
      isOver |= what.starts_with("---");
    }
    for (const RandomReview::Fault& fault : faults) all += "\n  ! " + fault.kind + ": " + fault.what;
    return all;
  }
};

Outcome play(const Plan& plan, RandomReview::Viewers& viewers) {
  RandomReview review(plan.options, viewers);
  for (const unsigned step : plan.steps) review.step(plan.seeds.at(step));
  std::vector<RandomReview::Fault> faults = review.end();
  return {std::move(faults), review.story()};
}

// Leaves out all that the fault does not need.
Plan shortened(Plan plan, const std::string& kind, RandomReview::Viewers& viewers) {
  for (std::size_t size = plan.steps.size() / 2; size > 0; size /= 2)
    for (std::size_t at = 0; at < plan.steps.size();) {
      Plan shorter = plan;
      const auto begin = shorter.steps.begin() + std::ptrdiff_t(at);
      shorter.steps.erase(begin, begin + std::ptrdiff_t(std::min(size, shorter.steps.size() - at)));
      if (play(shorter, viewers).has(kind)) {
        plan = std::move(shorter);
      } else {
        at += size;
      }
    }
  return plan;
}

using RandomReviewTest = WithPlugin;

TEST_F(RandomReviewTest, noWordIsLostInRandomReviews) {
  if (DistantReviewer::serves()) return;
  unsigned first = 1, count = 8;
  char kind = ':';
  const std::string given = std::getenv("MARQEL_REVIEW") ? std::getenv("MARQEL_REVIEW") : "";
  const bool isOne = std::sscanf(given.c_str(), "%u%c%u", &first, &kind, &count) == 1 || kind == '/';
  if (isOne) count = 1;
  RandomReview::Viewers viewers;
  for (unsigned number = first; number < first + count; number++) {
    Plan plan(number);
    if (kind == '/') {
      plan.steps.clear();
      std::istringstream steps(given.substr(given.find('/') + 1));
      for (std::string step; std::getline(steps, step, ',');) plan.steps.push_back(unsigned(std::stoul(step)));
    }
    Outcome outcome = play(plan, viewers);
    if (outcome.faults.empty()) continue;
    if (isOne && kind != '/') {
      plan = shortened(plan, outcome.faults.front().kind, viewers);
      outcome = play(plan, viewers);
    }
    std::string steps;
    for (const unsigned step : plan.steps) steps += (steps.empty() ? "/" : ",") + std::to_string(step);
    ADD_FAILURE() << "review " << number << (isOne ? steps : "") << outcome.text(plan, isOne);
  }
}

}  // namespace

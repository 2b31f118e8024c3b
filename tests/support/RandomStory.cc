/*
 * Makes a plan from a number, plays it and reports a story with faults as a test failure. The
 * number seeds the generator, so the same number with the same limit of steps gives the same plan
 * again. Only a story asked for by its number alone is shortened, which plays it many times over.
 */
#include "tests/support/RandomStory.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <sstream>

namespace random_story {
namespace {

constexpr unsigned kFewestSteps = 4;

bool has(const Outcome& outcome, const std::string& kind) {
  return std::ranges::any_of(outcome.faults, [&](const Fault& fault) { return fault.kind == kind; });
}

// With what each document shows, and how the end goes, when `isWhole`.
std::string textOf(const Outcome& outcome, bool isWhole) {
  std::string all = "\n=== " + outcome.options;
  bool isOver = false;
  for (const auto& [what, shown] : outcome.story) {
    if (!isOver || (isWhole && !shown.empty())) all += "\n  " + what;
    if (isWhole && !shown.empty()) all += "\n        " + shown;
    isOver |= what.starts_with("---");
  }
  for (const Fault& fault : outcome.faults) all += "\n  ! " + fault.kind + ": " + fault.what;
  return all;
}

// Leaves out all that the fault does not need.
Plan shortened(Plan plan, const std::string& kind, const Player& player) {
  // Tries blocks of half the steps, then a quarter, down to one: 4, 2, 1 for a plan of 8. After a
  // block is dropped `at` stays, because the steps behind it have moved up.
  for (std::size_t size = plan.steps.size() / 2; size > 0; size /= 2)
    for (std::size_t at = 0; at < plan.steps.size();) {
      Plan shorter = plan;
      const auto begin = shorter.steps.begin() + std::ptrdiff_t(at);
      shorter.steps.erase(begin, begin + std::ptrdiff_t(std::min(size, shorter.steps.size() - at)));
      if (has(player(shorter), kind)) {
        plan = std::move(shorter);
      } else {
        at += size;
      }
    }
  return plan;
}

}  // namespace

Plan::Plan(unsigned number, unsigned mostSteps) : number(number) {
  std::mt19937 random(number);
  // With mostSteps 20 the remainder is 0 to 16, which makes 4 to 20 seeds. mostSteps must not be
  // below 4.
  seeds.resize(kFewestSteps + random() % (mostSteps - kFewestSteps + 1));
  for (unsigned& seed : seeds) seed = unsigned(random());
  // Steps are indices into seeds. Shortening removes only from steps, so those that remain keep
  // their seeds.
  for (unsigned step = 0; step < seeds.size(); step++) steps.push_back(step);
}

void play(unsigned count, unsigned mostSteps, const Player& player) {
  unsigned first = 1;
  char kind = ':';
  std::string given = std::getenv("MARQEL_REVIEW") ? std::getenv("MARQEL_REVIEW") : "";
  // Cut out first: 1042x400/3,7 sets the limit to 400 and leaves 1042/3,7 for the scan below.
  if (const std::size_t length = given.find('x'); length != given.npos) {
    std::size_t digits = 0;
    mostSteps = unsigned(std::stoul(given.substr(length + 1), &digits));
    given.erase(length, 1 + digits);
  }
  // 1042 fills one field, 1000:200 all three. In 1042/3,7 the 3 lands in count, which is then set
  // to 1.
  const bool isOne = std::sscanf(given.c_str(), "%u%c%u", &first, &kind, &count) == 1 || kind == '/';
  if (isOne) count = 1;
  for (unsigned number = first; number < first + count; number++) {
    Plan plan(number, mostSteps);
    if (kind == '/') {
      plan.steps.clear();
      std::istringstream steps(given.substr(given.find('/') + 1));
      for (std::string step; std::getline(steps, step, ',');) plan.steps.push_back(unsigned(std::stoul(step)));
    }
    Outcome outcome = player(plan);
    if (outcome.faults.empty()) continue;
    if (isOne && kind != '/') {
      plan = shortened(plan, outcome.faults.front().kind, player);
      outcome = player(plan);
    }
    std::string steps;
    for (const unsigned step : plan.steps) steps += (steps.empty() ? "/" : ",") + std::to_string(step);
    ADD_FAILURE() << "review " << number << (isOne ? steps : "") << textOf(outcome, isOne);
  }
}

}  // namespace random_story

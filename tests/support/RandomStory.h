// Plays random stories, and finds the shortest one that ends with the same fault:
//
//   MARQEL_REVIEW=1000:200 ...     200 others, from number 1000 on. Each that fails is named
//   MARQEL_REVIEW=1042 ...         this one; finds the shortest story that ends in the same way, and tells its steps
//   MARQEL_REVIEW=1042/3,7,12 ...  these steps of it
//
// "x400" behind the number, or behind the count, makes stories of up to 400 steps: 1000:200x400, 1042x400/3,7.
#pragma once

#include <functional>
#include <random>
#include <string>
#include <vector>

namespace random_story {

// Each step has its own seed, so that others may be left out.
struct Plan {
  Plan(unsigned number, unsigned mostSteps);
  unsigned number;
  std::vector<unsigned> seeds, steps;
};

struct Fault {
  std::string kind, what;
};
struct Event {
  std::string what;
  std::string shown = {};  // in that document afterwards, when it has changed
};
struct Outcome {
  std::string options;
  std::vector<Fault> faults;
  std::vector<Event> story;  // what comes after "---" is told only where the end changes something
};

using Player = std::function<Outcome(const Plan& plan)>;

// Plays `count` stories, or what MARQEL_REVIEW asks for. Each with a fault fails the test.
void play(unsigned count, unsigned mostSteps, const Player& player);

}  // namespace random_story

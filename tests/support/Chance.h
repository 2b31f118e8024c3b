// What happens by chance in random stories. The same seed gives the same.
#pragma once

#include <iterator>
#include <random>

class Chance {
 protected:
  int pick(std::size_t count) { return int(random_() % count); }
  bool happens(int percent) { return pick(100) < percent; }
  template <class Container>
  auto& oneOf(Container& container) {
    return *std::next(std::begin(container), pick(std::size(container)));
  }

  std::mt19937 random_;
};

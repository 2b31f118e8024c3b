// What marqel-bench measures. Each file in bench/ registers measurements of its subject; the program runs them
// all, or those whose names contain its argument, and prints one table of times and peaks of memory.
//
//   const bench::Measurement copying("copy a comment", [] {
//     return [comment = makeComment()] { bench::keep(CAgg(comment)); };
//   });
//
// The outer function prepares and is not measured; what it answers is run again and again.
#pragma once

#include <functional>
#include <vector>

namespace bench {

struct Measurement {
  using Work = std::function<void()>;

  Measurement(const char* name, std::function<Work()> prepare);

  const char* name;
  std::function<Work()> prepare;

  static std::vector<const Measurement*>& all();
};

// Runs a part of the work whose time does not count.
void uncounted(const std::function<void()>& part);

// Makes the compiler believe that somebody needs the value.
template <class Value>
void keep(const Value& value) {
  asm volatile("" : : "g"(&value) : "memory");
}

}  // namespace bench

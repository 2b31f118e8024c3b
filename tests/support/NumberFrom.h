// Answers the number in a variable of the environment, with which one asks a random test for another or a longer
// search.
#pragma once

#include <cstdlib>

inline int numberFrom(const char* variable, int otherwise) {
  const char* const text = std::getenv(variable);
  return text ? std::atoi(text) : otherwise;
}

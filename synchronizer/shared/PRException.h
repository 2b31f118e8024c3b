// What channels, database and credential store throw: a message in English, for developers and never for the window.
#pragma once

#include <stdexcept>
#include <string>

class PRException : public std::runtime_error {
 public:
  using std::runtime_error::runtime_error;
  std::string GetErrorMessage() const { return what(); }
};

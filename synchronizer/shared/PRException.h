// The exception of channels, database and credential store: a message in English, for developers and never for the
// window.
#pragma once

#include <stdexcept>
#include <string>

class PRException : public std::runtime_error {
 public:
  explicit PRException(const std::string& message, int error = 0) : runtime_error(message), error(error) {}
  std::string GetErrorMessage() const { return what(); }

  const int error;  // as errno tells it, of a file that cannot be made; else 0
};

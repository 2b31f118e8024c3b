// Gives a flag a value for as long as it lives, and the former one afterwards.
#pragma once

#include <utility>

class Temporarily {
 public:
  Temporarily(bool& flag, bool value) : flag_(flag), saved_(std::exchange(flag, value)) {}
  ~Temporarily() { flag_ = saved_; }
  Temporarily(const Temporarily&) = delete;
  Temporarily& operator=(const Temporarily&) = delete;

 private:
  bool& flag_;
  bool saved_;
};

// Gives a variable a value for as long as it lives, and gives it its former one back afterwards.
#pragma once

#include <type_traits>
#include <utility>

template <class Value>
class Temporarily {
 public:
  Temporarily(Value& variable, std::type_identity_t<Value> value)
      : variable_(variable), saved_(std::exchange(variable, value)) {}
  ~Temporarily() { variable_ = saved_; }
  Temporarily(const Temporarily&) = delete;
  Temporarily& operator=(const Temporarily&) = delete;

 private:
  Value& variable_;
  Value saved_;
};

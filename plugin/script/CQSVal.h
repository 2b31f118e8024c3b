// A value of a script. Copies are values of their own; objects in them are the same object.
#pragma once

#include <concepts>
#include <string>
#include <utility>
#include <vector>

#include "plugin/core/text/CHSText.h"
#include "plugin/script/CQSContext.h"

namespace CQS {

class Proxy;

class Val {
 public:
  explicit Val(const Context& context);  // undefined
  Val(bool value, const Context& context);
  template <std::integral Number>
  Val(Number number, const Context& context) : Val(double(number), context) {}
  Val(double number, const Context& context);
  Val(const char* text, const Context& context) : Val(CHSText(text), context) {}
  Val(const CHSText& text, const Context& context);
  explicit Val(QSObject object);
  static Val copyOf(QSValue value);
  static Val adopt(QSValue value);  // takes a value over that the caller would have to release

  Val(const Val& other) : Val(copyOf(other.value_)) {}
  Val(Val&& other) noexcept : value_(std::exchange(other.value_, nullptr)) {}
  Val& operator=(Val other) noexcept {
    std::swap(value_, other.value_);
    return *this;
  }
  ~Val();

  QSValue get() const { return value_; }
  Context context() const;
  QSValType type() const { return QSHFT::valueType(value_); }
  bool isObject() const { return type() == kQSObject; }

  // The value, converted as scripts do it.
  bool boolean() const;
  int32_t integer() const;
  double number() const;
  CHSText text() const;
  // Raises for a value that is no object. The caller releases it.
  QSObject newObjectReference() const;

  bool isArray() const;
  uint32_t len() const;  // of an array; 0 for everything else

  Proxy operator[](const char* name) const;
  Proxy operator[](const CHSText& name) const;
  Proxy operator[](int32_t index) const;
  Proxy operator[](const Val& key) const;

  // Keys and elements of an array or an object, as they are now: for (auto& [key, element] : value.entries()) ...
  std::vector<std::pair<Val, Val>> entries() const;

 private:
  explicit Val(QSValue value, std::nullptr_t);
  std::vector<Val> keys() const;

  QSValue value_;
};

}  // namespace CQS

// One property of a script object: read it, write it, go on to the properties of its value, or call it as a method.
//
//   CQS::Val name = object["owner"]["name"];
//   object["count"] = CQS::Val(3, object.context());
//   CQS::Val result = object["describe"](first, second);
#pragma once

#include <concepts>
#include <initializer_list>

#include "plugin/script/CQSVal.h"

namespace CQS {

enum class StackHandling { presentEvent = 0, ownEvent = 1 };  // its own is ("External", "Exec")

class Proxy {
 public:
  Proxy(const Val& object, Val key) : object_(object), key_(std::move(key)) {}

  Val get() const;
  operator Val() const { return get(); }
  const Proxy& operator=(const Val& value) const;
  Proxy(const Proxy&) = default;
  Proxy& operator=(const Proxy&) = default;            // names the other property from now on
  const Proxy& operator+=(const CHSText& text) const;  // appends to its text; a string from then on
  bool Known() const;                                  // the object has it, be it null

  template <class Key>
  Proxy operator[](const Key& key) const {
    return get()[key];
  }

  template <std::same_as<Val>... Values>
  Val operator()(const Values&... arguments) const {
    return call({arguments...}, StackHandling::ownEvent);
  }
  Val call(std::initializer_list<Val> arguments, StackHandling handling) const;

 private:
  Val object_;
  Val key_;
};

}  // namespace CQS

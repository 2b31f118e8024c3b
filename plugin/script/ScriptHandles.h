// Handles of the script engine that are given back at the end of their scope.
#pragma once

#include <initializer_list>
#include <utility>

#include "host/api/QSHFT.h"
#include "plugin/core/HostExceptions.h"

// A value of our own, undefined at first.
class ScriptValue {
 public:
  explicit ScriptValue(QSContext context) : value_(QSHFT::newValue(context, kCallerReleases)) {}
  explicit ScriptValue(QSObject object) : value_(QSHFT::newObjectValue(object, kCallerReleases)) {}
  ~ScriptValue() {
    guarded([this] { QSHFT::releaseValue(value_); });
  }
  ScriptValue(const ScriptValue&) = delete;
  ScriptValue& operator=(const ScriptValue&) = delete;

  operator QSValue() const { return value_; }

 private:
  QSValue value_;
};

// A reference to an object, so that scripts may drop it meanwhile. Null for values that are none.
class ScriptObject {
 public:
  ScriptObject() = default;
  explicit ScriptObject(QSValue value) : object_(QSHFT::valueToObject(value, kCallerReleases)) {}
  static ScriptObject hold(QSObject object) {
    if (object) QSHFT::holdObject(object);
    return adopt(object);
  }
  static ScriptObject adopt(QSObject object) {  // takes the caller's reference over
    ScriptObject held;
    held.object_ = object;
    return held;
  }
  ScriptObject(ScriptObject&& other) noexcept : object_(std::exchange(other.object_, nullptr)) {}
  ScriptObject& operator=(ScriptObject other) noexcept {
    std::swap(object_, other.object_);
    return *this;
  }
  ~ScriptObject() {
    if (object_) guarded([this] { QSHFT::releaseObject(object_); });
  }

  operator QSObject() const { return object_; }

 private:
  QSObject object_ = nullptr;
};

// Stands round native work: what the engine owns lives until its end.
class ScriptBracket {
 public:
  explicit ScriptBracket(QSContext context) : context_(context) { QSHFT::enterContext(context); }
  ~ScriptBracket() {
    guarded([this] { QSHFT::leaveContext(context_); });
  }
  ScriptBracket(const ScriptBracket&) = delete;
  ScriptBracket& operator=(const ScriptBracket&) = delete;

 private:
  QSContext context_;
};

// An event "Exec" in which we call a script. Its type is "External", "Internal" ...
class ScriptEvent {
 public:
  ScriptEvent(QSContext context, const char* type, QSObject target = nullptr);
  ~ScriptEvent();
  ScriptEvent(const ScriptEvent&) = delete;
  ScriptEvent& operator=(const ScriptEvent&) = delete;

  QSObject get() const { return event_.get(); }

 private:
  class Event {  // released also when it never began
   public:
    explicit Event(QSContext context) : event_(QSHFT::newEvent(context, 0)) {}
    ~Event() {
      guarded([this] { QSHFT::releaseEvent(event_); });
    }
    Event(const Event&) = delete;
    Event& operator=(const Event&) = delete;
    QSObject get() const { return event_; }

   private:
    QSObject event_;
  };

  ScriptBracket bracket_;
  Event event_;
};

// The arguments of a call: ScriptArguments(context, {value, value}).
class ScriptArguments {
 public:
  ScriptArguments(QSContext context, std::initializer_list<QSValue> values) : arguments_(QSHFT::newArguments(context)) {
    for (QSValue value : values) QSHFT::addArgument(arguments_, value);
  }
  ~ScriptArguments() {
    guarded([this] { QSHFT::releaseArguments(arguments_); });
  }
  ScriptArguments(const ScriptArguments&) = delete;
  ScriptArguments& operator=(const ScriptArguments&) = delete;

  operator QSArguments() const { return arguments_; }

 private:
  QSArguments arguments_;
};

// The property of that name; undefined when it is missing or its getter fails. The value is the engine's.
QSValue scriptProperty(QSObject object, const char* name);
void setScriptProperty(QSObject object, const char* name, QSValue value);

// The script object through which scripts work with a dialog or a tree of views, and the way back to them.
#pragma once

#include <unordered_set>

#include "host/api/ScriptMembers.h"
#include "plugin/core/values/CAgg.h"
#include "plugin/script/ScriptHandles.h"

// A member of its owner, whose constructor gives it methods:
//
//   static constexpr Face::Member kMembers[] = {Face::method<&Owner::load, members::Access::anybody>("load")};
//   members::addMembers(face_.object(), kMembers);
//
// Scripts may keep the object longer than the owner lives: then its methods do nothing. They may also call the methods
// on any other object: that is an error.
template <class Owner>
class ScriptFace {
 public:
  ScriptFace(Owner* owner, QSContext context, const char* className)
      : owner_(owner), object_(ScriptObject::adopt(QSHFT::newObject(context, kCallerReleases, className, nullptr))) {
    if (!object_) raiseHostError(kErrorNoMemory);
    QSHFT::setPrivateData(object_, "this", owner);
    living().insert(owner);
  }
  ~ScriptFace() {
    living().erase(owner_);
    guarded([this] {
      QSHFT::setPrivateData(object_, "this", nullptr);
      QSHFT::setPrivateData(object_, "Dead", object_);
    });
  }
  ScriptFace(const ScriptFace&) = delete;
  ScriptFace& operator=(const ScriptFace&) = delete;

  QSObject object() const { return object_; }

  using Member = members::MemberOf<ScriptFace>;

  // The function of the owner gets the first argument.
  template <void (Owner::*Work)(QSValue argument, QSValue result), members::Access Who>
  static constexpr Member method(const char* name) {
    return members::method<&run<Work>, Who>(name);
  }

  static bool accepts(QSObject object) { return ownerOf(object); }
  static bool refuse(QSObject object, const char* name, QSArguments arguments) {
    return QSHFT::getPrivateData(object, "Dead") ||
           QSHFT::raiseError(object, name, arguments, kQSFailed, 0, "it is no method of this object");
  }

  // Null for other objects, and once the owner is gone.
  static Owner* ownerOf(QSObject object) {
    void* owner = object ? QSHFT::getPrivateData(object, "this") : nullptr;
    return living().contains(owner) ? static_cast<Owner*>(owner) : nullptr;
  }

 private:
  template <void (Owner::*Work)(QSValue argument, QSValue result)>
  static bool run(QSObject object, const char*, QSArguments arguments, QSValue result) {
    (ownerOf(object)->*Work)(QSHFT::getArgument(arguments, 0), result);
    return true;
  }

  static std::unordered_set<const void*>& living() {
    static auto& all = *new std::unordered_set<const void*>;
    return all;
  }

  Owner* const owner_;
  const ScriptObject object_;
};

// definition.name(face[, argument]), without rights. True when there is no such callback; false when it answers
// nothing or throws, which goes to the console. Raises when its script was stopped.
bool runScriptCallback(QSObject definition, const char* name, QSObject face, CAgg* argument = nullptr);

// The value with all that is in it. Maps have string keys. Raises for a value that is nested too deeply or too large.
CAgg wholeScriptValue(QSValue value);
CEStr shownText(const CAgg& value);  // a number as scripts write it: 3, not 3.00
void printLastHostError();           // to the console

// The document on whose behalf the running script works; null for none.
HVDoc documentOfScript();

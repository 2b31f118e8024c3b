#include "host/script/NativeMembers.h"

#include <algorithm>

#include "host/core/Errors.h"
#include "host/script/DocumentObjects.h"
#include "host/script/ScriptErrors.h"
#include "host/script/ScriptEvents.h"
#include "host/script/ScriptObjects.h"

namespace viewer {
namespace {

constexpr size_t kDeepest = 100;  // methods called by scripts that methods call ...

// One for each procedure and name, however many objects have it. A function of Duktape carries its number.
struct Member {
  std::string name;
  QSHFT::Method* method = nullptr;
  QSHFT::Property* getter = nullptr;
  QSHFT::Property* setter = nullptr;
  QSHFT::Finalizer* finalizer = nullptr;  // of the objects that a constructor makes
  friend bool operator==(const Member&, const Member&) = default;
};
std::vector<Member> gMembers;

duk_int_t numberOf(Member member) {
  const auto found = std::ranges::find(gMembers, member);
  const auto number = found - gMembers.begin();
  if (number > INT16_MAX) raise(kErrorGeneric, "Too many native members.");
  if (found == gMembers.end()) gMembers.push_back(std::move(member));
  return duk_int_t(number);
}

// --- A call under way ----------------------------------------------------------------------------

class Call;
Call* gCall = nullptr;

class Call {
 public:
  Call() : outer_(std::exchange(gCall, this)) {}
  ~Call() { gCall = outer_; }
  Call(const Call&) = delete;
  Call& operator=(const Call&) = delete;

  std::optional<QSValueRec> error;

 private:
  Call* outer_;
};

// How a call ends. The value that the script gets, or the error, lies on top of the stack.
enum class Ending { value, error, brokenHeap, exception };

Ending endingOf(Outcome outcome) {
  return outcome == Outcome::done ? Ending::value : outcome == Outcome::failed ? Ending::error : Ending::brokenHeap;
}

// The values that pass between a script and a native member.
struct Passed {
  QSValueRec self, result{ScriptEngine::get().current(), {}};
  QSArgumentsRec arguments{result.context, {}};
};

// Reads what the script gives with read(ctx), which works for Duktape. Then runs the procedure; whatever that raises
// becomes an error of the script.
template <class Read, class Procedure>
Ending callNative(duk_context* ctx, Passed& passed, Read read, Procedure procedure) try {
  ScriptEngine& engine = ScriptEngine::get();
  const ScriptEngine::Inside inside(ctx);
  const ScriptEngine::Scope scope;
  ScriptHeap& heap = ScriptHeap::of(ctx);
  Call call;
  if (const Outcome outcome = heap.protect(ctx, read); outcome != Outcome::done) return endingOf(outcome);
  if (engine.nativeDepth() > kDeepest)
    throwWhenDone(makeError("RangeError", "too much recursion"));
  else if (!shielded(procedure) && !call.error && !heap.isBroken())
    throwWhenDone(errorOfHost(lastErrorCode()));
  ScriptHeap::nativeWorkEnded();
  const QSValueRec& value = call.error ? *call.error : passed.result;
  const Outcome outcome = heap.protect(ctx, [&](duk_context* ctx) {
    // The member has done its work, but a document's script does not get another document for an answer.
    QSObject object = call.error ? nullptr : value.object();
    const bool isWithheld =
        object && object->object && object->realm->heap.get() != &heap && documentBehindObject(object);
    isWithheld ? duk_push_undefined(ctx) : engine.push(ctx, value);
    return true;
  });
  // What was passed is let go inside this scope: the next one may be that of the whole script, which would keep every
  // object that was ever passed.
  passed.self.content = passed.result.content = Undefined();
  passed.arguments.values.clear();
  return outcome == Outcome::done && call.error ? Ending::error : endingOf(outcome);
} catch (...) {
  return Ending::exception;
}

// Plain Duktape again: no C++ object may live here, since an error leaves by a jump.
duk_ret_t finish(duk_context* ctx, Ending ending) {
  switch (ending) {
    case Ending::value:
      return 1;
    case Ending::error:
      return duk_throw(ctx);
    case Ending::brokenHeap:
      ScriptHeap::of(ctx).leaveBroken();
    case Ending::exception:
      break;
  }
  return duk_generic_error(ctx, "a native member failed");
}

// --- Methods and properties ----------------------------------------------------------------------

// Scripts can hand over one long text any number of times; here each time takes memory.
void refuseTooMuchText(duk_context* ctx, duk_idx_t count) {
  constexpr duk_size_t kMost = 256 << 20;
  duk_size_t all = 0;
  for (duk_idx_t index = 0; index < count; ++index) {
    duk_size_t length = 0;
    duk_get_lstring(ctx, index, &length);
    all += length;
  }
  if (all > kMost) (void)duk_range_error(ctx, "too much text in one call");
}

Ending callMethod(duk_context* ctx, duk_int_t number) {
  const Member member = gMembers[size_t(number)];
  Passed passed;
  QSValueRec &self = passed.self, &result = passed.result;
  QSArgumentsRec& arguments = passed.arguments;
  bool isConstructor = false;
  const auto read = [&](duk_context* ctx) {
    const duk_idx_t count = duk_get_top(ctx);
    refuseTooMuchText(ctx, count);
    arguments.values.resize(size_t(count));
    for (duk_idx_t index = 0; index < count; ++index)
      ScriptEngine::get().pull(ctx, index, arguments.values[size_t(index)]);
    isConstructor = duk_is_constructor_call(ctx);
    duk_push_this(ctx);
    if (duk_is_undefined(ctx, -1)) duk_push_global_object(ctx);  // a plain call of a global function
    ScriptEngine::get().pull(ctx, -1, self);
  };
  return callNative(ctx, passed, read, [&] {
    if (self.object() && isConstructor) self.object()->isOfTrustedEvent = isTrustedEvent();
    if (self.object() && member.finalizer) QSHFT::setFinalizer(self.object(), member.finalizer);
    if (!self.object())
      throwWhenDone(makeError("TypeError", member.name + " was called without its object"));
    else if (!member.method(self.object(), member.name.c_str(), &arguments, &result))
      result.content = Undefined();
  });
}

Ending callProperty(duk_context* ctx, duk_int_t number) {
  const Member member = gMembers[size_t(number)];
  Passed passed;
  QSValueRec &self = passed.self, &value = passed.result;
  const auto read = [&](duk_context* ctx) {
    if (member.setter) ScriptEngine::get().pull(ctx, 0, value);
    duk_push_this(ctx);
    ScriptEngine::get().pull(ctx, -1, self);
  };
  return callNative(ctx, passed, read, [&] {
    QSHFT::Property* procedure = member.setter ? member.setter : member.getter;
    if (!self.object() || !procedure(self.object(), member.name.c_str(), &value)) value.content = Undefined();
  });
}

duk_ret_t runMethod(duk_context* ctx) { return finish(ctx, callMethod(ctx, duk_get_current_magic(ctx))); }
duk_ret_t runConstructor(duk_context* ctx) {
  return duk_is_constructor_call(ctx) ? runMethod(ctx) : duk_type_error(ctx, "a constructor needs \"new\"");
}
duk_ret_t runProperty(duk_context* ctx) { return finish(ctx, callProperty(ctx, duk_get_current_magic(ctx))); }

// Replaces whatever a script did to the name before.
void define(QSObject object, const char* name, duk_uint_t kind, duk_c_function function, duk_idx_t arguments,
            Member member) {
  const duk_int_t number = numberOf(std::move(member));
  const bool done = ScriptEngine::get().attempt(object->context, [&](duk_context* ctx) {
    ScriptEngine::get().push(ctx, object);
    duk_push_string(ctx, name);
    duk_push_c_function(ctx, function, arguments);
    duk_set_magic(ctx, -1, number);
    duk_def_prop(ctx, -3, kind | DUK_DEFPROP_FORCE | DUK_DEFPROP_SET_CONFIGURABLE | DUK_DEFPROP_CLEAR_ENUMERABLE);
  });
  if (!done) raise(kErrorGeneric, "The script object takes no more members.");
}

void registerClass(QSObject global, const char* name, QSHFT::Method* constructor, QSHFT::Finalizer* finalizer) {
  define(global, name, DUK_DEFPROP_HAVE_VALUE | DUK_DEFPROP_SET_WRITABLE, &runConstructor, DUK_VARARGS,
         {name, constructor, nullptr, nullptr, finalizer});
  const ObjectReference sample = newObject(global->context, name);  // its prototype knows the name of the class
  ScriptEngine::get().attempt(global->context, [&](duk_context* ctx) {
    ScriptEngine::get().push(ctx, global);
    duk_get_prop_string(ctx, -1, name);
    ScriptEngine::get().push(ctx, sample.get());
    duk_get_prototype(ctx, -1);
    duk_put_prop_string(ctx, -3, "prototype");
  });
}

// --- Objects with catch-all procedures -----------------------------------------------------------
// Members of the prototypes come first, then the procedures, then what scripts hung on the object itself.

bool isMember(duk_context* ctx) {  // target, key ...
  if (duk_is_symbol(ctx, 1)) return true;
  duk_get_prototype(ctx, 0);
  bool is = false;
  if (duk_is_object(ctx, -1)) {
    duk_dup(ctx, 1);
    is = duk_has_prop(ctx, -2);
  }
  duk_pop(ctx);
  return is;
}

Ending callCatchAll(duk_context* ctx, QSHFT::Property* QSObjectRec::*which, bool* isAnswered) {
  const bool isSetter = which == &QSObjectRec::setAny;
  ScriptEngine& engine = ScriptEngine::get();
  QSObject object = nullptr;
  std::string name;
  Passed passed;
  QSValueRec& value = passed.result;
  const auto read = [&](duk_context* ctx) {
    object = engine.findObject(duk_get_heapptr(ctx, 0));
    duk_dup(ctx, 1);
    duk_size_t length = 0;
    const char* text = duk_to_lstring(ctx, -1, &length);  // an index comes as a number
    name.assign(text, length);
    if (isSetter) engine.pull(ctx, 2, value);
  };
  return callNative(ctx, passed, read, [&] {
    const ObjectReference held(object);
    *isAnswered = object && object->*which && (object->*which)(object, name.c_str(), &value);
  });
}

// Pushes what the target or its prototypes have under the key. Only a native getter works with the target: a script
// that kept it would have it still when the proxy, for which native code knows it, has gone.
void pushProperty(duk_context* ctx) {  // target, key, receiver
  // The engine's own getter finds none behind a proxy.
  if (duk_get_string_default(ctx, 1, "") == std::string_view("__proto__")) return duk_get_prototype(ctx, 0);
  duk_dup(ctx, 0);
  for (; duk_is_object(ctx, -1); duk_get_prototype(ctx, -1), duk_remove(ctx, -2)) {
    duk_dup(ctx, 1);
    duk_get_prop_desc(ctx, -2, 0);
    if (duk_is_object(ctx, -1)) break;
    duk_pop(ctx);
  }
  if (!duk_is_object(ctx, -1)) return;
  duk_push_undefined(ctx);
  duk_set_prototype(ctx, -2);  // where scripts could have put a "get"
  if (!duk_get_prop_string(ctx, -1, "get")) {
    duk_get_prop_string(ctx, -2, "value");
  } else if (duk_is_function(ctx, -1)) {
    duk_dup(ctx, duk_get_c_function(ctx, -1) == &runProperty ? 0 : 2);
    duk_call_method(ctx, 0);
  }
}

duk_ret_t getAny(duk_context* ctx) {  // target, key, receiver
  if (!isMember(ctx)) {
    bool isAnswered = false;
    const Ending ending = callCatchAll(ctx, &QSObjectRec::getAny, &isAnswered);
    if (ending != Ending::value || isAnswered) return finish(ctx, ending);
  }
  pushProperty(ctx);
  return 1;
}

// A name that native code takes but does not give back stays with the object, as any other of a script.
duk_ret_t setAny(duk_context* ctx) {  // target, key, value, receiver
  if (isMember(ctx)) {
    duk_push_false(ctx);
    return 1;
  }
  bool isAnswered = false;
  Ending ending = callCatchAll(ctx, &QSObjectRec::setAny, &isAnswered);
  if (ending != Ending::value) return finish(ctx, ending);
  if (isAnswered) ending = callCatchAll(ctx, &QSObjectRec::getAny, &isAnswered);
  if (ending != Ending::value) return finish(ctx, ending);
  duk_dup(ctx, 1);
  if (isAnswered) {
    duk_del_prop(ctx, 0);
  } else {
    duk_dup(ctx, 2);
    duk_def_prop(ctx, 0, DUK_DEFPROP_HAVE_VALUE | DUK_DEFPROP_SET_WEC);  // calls no setter of a script
  }
  duk_push_true(ctx);
  return 1;
}

}  // namespace

void pushProxy(duk_context* ctx) {
  duk_push_heap_stash(ctx);
  if (!duk_get_prop_string(ctx, -1, "catchAll")) {
    duk_pop(ctx);
    duk_push_bare_object(ctx);  // a prototype could bring traps of a script
    duk_push_c_function(ctx, &getAny, 3);
    duk_put_prop_string(ctx, -2, "get");
    duk_push_c_function(ctx, &setAny, 4);
    duk_put_prop_string(ctx, -2, "set");
    duk_dup(ctx, -1);
    duk_put_prop_string(ctx, -3, "catchAll");
  }
  duk_remove(ctx, -2);
  duk_push_proxy(ctx, 0);
}

bool throwWhenDone(QSValueRec error) {
  if (gCall && !gCall->error) gCall->error = std::move(error);
  return false;
}

void addMethod(QSObject object, const char* name, QSHFT::Method* procedure) {
  define(object, name, DUK_DEFPROP_HAVE_VALUE | DUK_DEFPROP_CLEAR_WRITABLE, &runMethod, DUK_VARARGS,
         {name, procedure, nullptr, nullptr});
}

void addProperty(QSObject object, const char* name, QSHFT::Property* getter, QSHFT::Property* setter) {
  if (getter) define(object, name, DUK_DEFPROP_HAVE_GETTER, &runProperty, 0, {name, nullptr, getter, nullptr});
  if (setter) define(object, name, DUK_DEFPROP_HAVE_SETTER, &runProperty, 1, {name, nullptr, nullptr, setter});
}

void provideNativeMembers() {
  HostTable& table = *gQSHFT;
  table.provide<QSHFT::addMethod, &addMethod>();
  table.provide<QSHFT::registerClass, &registerClass>();
  table.provide<QSHFT::addProperty, &addProperty>();
  table.provide<QSHFT::setCatchAll, [](QSObject object, QSHFT::Property* getter, QSHFT::Property* setter) {
    ScriptEngine::get().tellEnd(object);
    object->getAny = getter;
    object->setAny = setter;
  }>();
}

}  // namespace viewer

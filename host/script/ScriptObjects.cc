/*
 * Makes script objects and reads, writes and describes their properties, for the host and for
 * plug-ins, which reach these functions through the table gQSHFT. Work on the Duktape stack runs
 * inside engine().attempt, and results leave it through variables set up beforehand, so that a
 * failing script leaves a null reference, an empty list or another default. New objects travel as
 * an ObjectReference, which handOver turns into what the caller's QSKeep asks for. Beside its
 * script properties an object has a record on the host's side, with its context, private data,
 * catch-alls and finaliser, which scripts do not see as properties.
 */
#include "host/script/ScriptObjects.h"

#include <algorithm>
#include <array>

#include "host/api/viewer/ScriptNumbers.h"
#include "host/core/Errors.h"
#include "host/script/NativeMembers.h"
#include "host/script/ScriptText.h"

namespace viewer {
namespace {

ScriptEngine& engine() { return ScriptEngine::get(); }

// The reference ends with this function. So the object either passes to the engine or gets a hold
// for the caller before the bare pointer goes out. A null reference, from a constructor that
// failed, gets no hold and comes out as null.
QSObject handOver(ObjectReference object, QSKeep keep) {
  if (keep == kEngineOwns) return engine().own(std::move(object));
  if (object.get()) engine().hold(object.get());
  return object.get();
}

// --- Classes -------------------------------------------------------------------------------------

constexpr const char* kClass = DUK_HIDDEN_SYMBOL("class");
// pushNew calls the engine's own constructor for these names. Every other name gets a plain object
// with a prototype that carries the name.
constexpr std::array<std::string_view, 3> kBuiltIn = {"Array", "Date", "Object"};
// The classes that Duktape tells apart. A script can give an object another name, but not make it one of a native
// class.
constexpr std::array<std::string_view, 8> kKnown = {"Array",  "Date",    "Function", "String",
                                                    "Number", "Boolean", "RegExp",   "Error"};

// The common prototype of all objects of a class that Duktape does not know. Scripts see its name.
void pushClassPrototype(duk_context* ctx, const char* name) {
  // The stash keeps one prototype for each name, out of reach of scripts, so two objects of the
  // same class share it.
  duk_push_thread_stash(ctx, ctx);
  if (!duk_get_prop_string(ctx, -1, name)) {
    // A failed lookup still pushes undefined, which has to go before the new prototype takes its
    // place.
    duk_pop(ctx);
    duk_push_object(ctx);
    duk_push_string(ctx, name);
    duk_put_prop_string(ctx, -2, kClass);
    duk_push_string(ctx, DUK_WELLKNOWN_SYMBOL("Symbol.toStringTag"));
    duk_push_string(ctx, name);
    // With a value and no other flag, the new property is neither writable, enumerable nor
    // configurable: scripts can read the tag but not assign to it, and it does not turn up in
    // their loops.
    duk_def_prop(ctx, -3, DUK_DEFPROP_HAVE_VALUE);
    // Storing consumes the value on top, so a copy is stored and the prototype stays for the
    // caller.
    duk_dup(ctx, -1);
    duk_put_prop_string(ctx, -3, name);
  }
  duk_remove(ctx, -2);
}

// Leaves one new object on top of the stack. The arguments count only for the built-in classes;
// for other names they are ignored.
void pushNew(duk_context* ctx, const char* className, const QSArgumentsRec* arguments) {
  if (std::ranges::find(kBuiltIn, className) == kBuiltIn.end()) {
    duk_push_object(ctx);
    pushClassPrototype(ctx, className);
    duk_set_prototype(ctx, -2);
    return;
  }
  duk_push_global_object(ctx);
  duk_get_prop_string(ctx, -1, className);
  duk_remove(ctx, -2);
  // Duktape promises only a limited number of free stack slots, and a plug-in may pass more
  // arguments than that.
  if (arguments) duk_require_stack(ctx, duk_idx_t(arguments->values.size()));
  if (arguments)
    for (const QSValueRec& each : arguments->values) engine().push(ctx, each);
  // Consumes the constructor and its arguments. When the constructor throws, the attempt of
  // newObject ends here and its reference stays null.
  duk_new(ctx, arguments ? duk_idx_t(arguments->values.size()) : 0);
}

std::string classNameOf(QSObject object) {
  std::string name;
  engine().attempt(object->context, [&](duk_context* ctx) {
    engine().push(ctx, object);
    // The lookup follows the prototype chain, so it finds the name that pushClassPrototype stored,
    // also for objects that inherit from such an object.
    if (duk_get_prop_string(ctx, -1, kClass)) {
      name = duk_safe_to_string(ctx, -1);
      return;
    }
    duk_pop(ctx);
    if (duk_is_function(ctx, -1)) {
      name = "Function";
      return;
    }
    duk_push_global_object(ctx);
    duk_get_prop_string(ctx, -1, "Object");
    duk_get_prop_string(ctx, -1, "prototype");
    duk_get_prototype(ctx, -4);
    // Leaves the name empty, which becomes "Object" at the end, and spares the call below.
    if (duk_strict_equals(ctx, -1, -2)) return;  // as of most
    duk_pop(ctx);
    duk_push_string(ctx, "toString");
    // The toString of Object.prototype is called with the object as `this`. One that the object
    // defines itself would answer its text and not its class.
    duk_push_heapptr(ctx, object->object);
    duk_get_prop_string(ctx, -3, "toString");
    duk_insert(ctx, -2);
    duk_call_method(ctx, 0);
    name = duk_safe_to_string(ctx, -1);  // "[object Date]"
  });
  // "[object Date]" has 13 characters: 8 go in front and 1 at the end, so substr(8, 4) leaves
  // "Date". A name that a script made up with a tag is not in kKnown and becomes "Object". Names
  // from kClass come without the brackets and pass unchanged.
  if (name.starts_with("[object ")) {
    name = name.substr(8, name.size() - 9);
    if (std::ranges::find(kKnown, name) == kKnown.end()) name = "Object";
  }
  return name.empty() ? "Object" : name;
}

// Answers how many numbers were read, 0 for an empty array, and -1 for anything but an array of at
// most `most` numbers. With -1 the buffer may be partly written: [1, 2, "x"] stores two numbers
// before it is refused.
int32_t readNumbers(QSObject object, double* numbers, int32_t most) {
  int32_t count = -1;
  engine().attempt(object->context, [&](duk_context* ctx) {
    engine().push(ctx, object);
    // Something that is no array counts as one element too long, so the next line refuses both
    // cases.
    const auto length = duk_is_array(ctx, -1) ? duk_get_length(ctx, -1) : duk_size_t(most) + 1;
    if (length > duk_size_t(most)) return;
    for (duk_uarridx_t i = 0; i < length; ++i) {
      duk_get_prop_index(ctx, -1, i);
      if (!duk_is_number(ctx, -1)) return;
      numbers[i] = duk_get_number(ctx, -1);
      duk_pop(ctx);
    }
    count = int32_t(length);
  });
  return count;
}

// Catch-alls and finalisers are in the host's record of the prototype, where script inheritance
// does not reach, so they are copied to the new object. A prototype with a catch-all needs a
// proxy, because an ordinary object cannot intercept names it does not have.
ObjectReference newFromPrototype(QSContext context, QSObject prototype) {
  const bool hasCatchAll = prototype->getAny || prototype->setAny;
  ObjectReference made;
  engine().attempt(context, [&](duk_context* ctx) {
    duk_push_object(ctx);
    engine().push(ctx, prototype);
    duk_set_prototype(ctx, -2);
    // Read while the plain object is still on top: proxyAt needs this pointer as well as the proxy
    // that is pushed next.
    void* target = duk_get_heapptr(ctx, -1);
    if (hasCatchAll) pushProxy(ctx);
    QSObject object = hasCatchAll ? engine().proxyAt(ctx, -1, target) : engine().objectAt(ctx, -1);
    object->context = context;
    made = ObjectReference(object);
  });
  if (QSObject object = made.get(); object && (hasCatchAll || prototype->finalizer)) {
    engine().tellEnd(object);
    object->getAny = prototype->getAny;
    object->setAny = prototype->setAny;
    object->finalizer = prototype->finalizer;
  }
  return made;
}

// --- Properties ----------------------------------------------------------------------------------

template <class Procedure>
bool withProperty(QSObject object, const QSValueRec& key, Procedure procedure) {
  // The procedure finds the object at -2 and the key at -1. Once it has pushed a value, the object
  // is at -3.
  return engine().attempt(object->context, [&](duk_context* ctx) {
    engine().push(ctx, object);
    engine().push(ctx, key);
    procedure(ctx);
  });
}

// Lists the object's own enumerable names, without inherited ones. The length is taken along, so a
// name with a zero character is not cut short.
std::vector<std::string> namesOf(QSObject object) {
  std::vector<std::string> names;
  engine().attempt(object->context, [&](duk_context* ctx) {
    engine().push(ctx, object);
    duk_enum(ctx, -1, DUK_ENUM_OWN_PROPERTIES_ONLY);
    while (duk_next(ctx, -1, 0)) {
      duk_size_t length = 0;
      const char* name = duk_get_lstring(ctx, -1, &length);
      names.emplace_back(name, length);
      duk_pop(ctx);
    }
  });
  return names;
}

template <auto ToBorder>
void enumerate(QSObject object, QSHFT::PropertyVisitor* visit, void* clientData) {
  // The visitor may change the object or let go of it. So the object is held, and the names are
  // gathered before the first visit.
  const ObjectReference held(object);
  for (const std::string& name : namesOf(object)) {
    QSValueRec value{object->context, {}};
    const auto read = [&](duk_context* ctx) {
      duk_get_prop(ctx, -2);
      engine().pull(ctx, -1, value);
    };
    // Values are read at the time of the visit. A property that an earlier visit deleted still
    // comes, usually as undefined, and so does one whose getter throws.
    if (!withProperty(object, {object->context, name}, read)) value.content = Undefined();
    // The converted name and the value last only for this call; a visitor that wants to keep them
    // must copy them. Its false ends the round.
    if (!visit(object, ToBorder(name).c_str(), &value, clientData)) return;
  }
}

// The attributes forbid what Duktape's flags permit, so switching one on clears a flag: kReadOnly
// with `on` gives CLEAR_WRITABLE. The other two flags stay as they are. The attribute is one value
// and not a set of bits, so a combination raises an error.
duk_uint_t changeOf(int32_t attribute, bool on) {
  switch (attribute) {
    case QSHFT::kReadOnly:
      return on ? DUK_DEFPROP_CLEAR_WRITABLE : DUK_DEFPROP_SET_WRITABLE;
    case QSHFT::kHidden:
      return on ? DUK_DEFPROP_CLEAR_ENUMERABLE : DUK_DEFPROP_SET_ENUMERABLE;
    case QSHFT::kPermanent:
      return on ? DUK_DEFPROP_CLEAR_CONFIGURABLE : DUK_DEFPROP_SET_CONFIGURABLE;
    default:
      raise(kErrorBadParameter, "Properties have no such attribute.");
  }
}

QSValueRec keyOf(QSObject object, const char* name) { return {object->context, toScriptFromBorder(name)}; }

void provideProperties(HostTable& table) {
  table.provide<QSHFT::getProperty, [](QSObject object, QSValue key, QSValue value) {
    const auto read = [&](duk_context* ctx) {
      duk_get_prop(ctx, -2);
      engine().pull(ctx, -1, *value);
    };
    // The answer is true in either case, so the caller cannot tell a getter that throws from a
    // missing property.
    if (!withProperty(object, *key, read)) value->content = Undefined();
    return true;
  }>();
  table.provide<QSHFT::setProperty, [](QSObject object, QSValue key, QSValue value) {
    return withProperty(object, *key, [&](duk_context* ctx) {
      engine().push(ctx, *value);
      duk_put_prop(ctx, -3);
    });
  }>();
  table.provide<QSHFT::deleteProperty, [](QSObject object, const char* name) {
    withProperty(object, keyOf(object, name), [](duk_context* ctx) { duk_del_prop(ctx, -2); });
  }>();
  table.provide<QSHFT::enumerateProperties, &enumerate<&fromScriptToUTF8>>();
  // The added zero and the string's own final one make the two zero bytes that end UTF-16 text.
  table.provide<QSHFT::enumeratePropertiesUnicode,
                &enumerate<[](std::string_view name) { return toMarkedUTF16(fromScript(name)) + '\0'; }>>();
  table.provide<QSHFT::defineValue, [](QSObject object, const char* name, QSValue value, int32_t attribute) {
    return withProperty(object, keyOf(object, name), [&](duk_context* ctx) {
      engine().push(ctx, *value);
      // Without SET_WEC a new property would be read-only, hidden and permanent at once. FORCE
      // also replaces a property that is already permanent.
      duk_def_prop(ctx, -3, DUK_DEFPROP_HAVE_VALUE | DUK_DEFPROP_SET_WEC | DUK_DEFPROP_FORCE);
      duk_push_string(ctx, name);
      duk_def_prop(ctx, -2, changeOf(attribute, true));
    });
  }>();
  table.provide<QSHFT::setPropertyAttribute, [](QSObject object, const char* name, int32_t attribute, bool on) {
    // Worked out before the engine is entered, so an unknown attribute raises its error outside
    // the attempt. FORCE is what lets kPermanent be switched off again.
    const duk_uint_t change = changeOf(attribute, on) | DUK_DEFPROP_FORCE;
    withProperty(object, keyOf(object, name), [change](duk_context* ctx) { duk_def_prop(ctx, -2, change); });
  }>();
}

void provideObjects(HostTable& table) {
  table.provide<QSHFT::newObject, [](QSContext context, QSKeep keep, const char* name, QSArguments arguments) {
    return handOver(newObject(context, name, arguments), keep);
  }>();
  table.provide<QSHFT::newArray, [](QSContext context, QSKeep keep, const QSValue* values, int32_t count) {
    ObjectReference made;
    engine().attempt(context, [&](duk_context* ctx) {
      duk_push_array(ctx);
      for (int32_t index = 0; index < count; ++index) {
        engine().push(ctx, *values[index]);
        duk_put_prop_index(ctx, -2, duk_uarridx_t(index));
      }
      made = ObjectReference(engine().objectAt(ctx, -1));
    });
    return handOver(std::move(made), keep);
  }>();
  table.provide<QSHFT::newObjectFromPrototype, [](QSContext context, QSKeep keep, QSObject prototype) {
    return handOver(newFromPrototype(context, prototype), keep);
  }>();
  table.provide<QSHFT::newHostObject, [](QSContext context, QSKeep keep, const char* kind, const QSIconRecord* record) {
    ObjectReference object = newObject(context, kind);
    // The number of the host object is kept as if it were a pointer. Zero becomes null, for which
    // setPrivateData stores nothing.
    if (object.get()) setPrivateData(object.get(), "MoxObj", std::bit_cast<void*>(record->object));
    return handOver(std::move(object), keep);
  }>();
  table.provide<QSHFT::className, [](QSObject object) { return engine().own(classNameOf(object)); }>();
  table.provide<QSHFT::isArray, [](QSObject object) {
    bool is = false;
    engine().attempt(object->context, [&](duk_context* ctx) {
      engine().push(ctx, object);
      is = duk_is_array(ctx, -1);
    });
    return is;
  }>();
  table.provide<QSHFT::readNumbers, &readNumbers>();
  // Works for any object with a length, not just arrays. A missing length is undefined and gives
  // 0, "3" gives 3, and -1 wraps round to 4294967295.
  table.provide<QSHFT::arrayLength, [](QSObject object) {
    uint32_t length = 0;
    engine().attempt(object->context, [&](duk_context* ctx) {
      engine().push(ctx, object);
      duk_get_prop_string(ctx, -1, "length");
      length = duk_to_uint32(ctx, -1);
    });
    return length;
  }>();
}

}  // namespace

ObjectReference newObject(QSContext context, const char* className, QSArguments arguments) {
  ObjectReference made;
  engine().attempt(context, [&](duk_context* ctx) {
    pushNew(ctx, className, arguments);
    QSObject object = engine().objectAt(ctx, -1);
    object->context = context;
    made = ObjectReference(object);
  });
  return made;
}

// Keys are compared by their text, not by address. Null data removes the entry. The map has only
// the pointer, so removing or replacing an entry frees nothing.
void setPrivateData(QSObject object, const char* key, void* data) {
  if (!data) {
    if (const auto found = object->privateData.find(std::string_view(key)); found != object->privateData.end())
      object->privateData.erase(found);
    return;
  }
  engine().tellEnd(object);
  object->privateData[key] = data;
}

// Null means no object, no such key or data that was removed; the caller cannot tell which.
void* getPrivateData(QSObject object, const char* key) {
  if (!object) return nullptr;  // callers ask for what is behind an argument
  const auto found = object->privateData.find(std::string_view(key));
  return found == object->privateData.end() ? nullptr : found->second;
}

bool setProperty(QSObject object, const char* name, const QSValueRec& value) {
  return withProperty(object, keyOf(object, name), [&](duk_context* ctx) {
    engine().push(ctx, value);
    duk_put_prop(ctx, -3);
  });
}

void provideScriptObjects() {
  HostTable& table = *gQSHFT;
  provideProperties(table);
  provideObjects(table);
  table.provide<QSHFT::setPrivateData, &setPrivateData>();
  table.provide<QSHFT::getPrivateData, &getPrivateData>();
  table.provide<QSHFT::contextOfObject, [](QSObject object) { return object->context; }>();
  table.provide<QSHFT::holdObject, [](QSObject object) {
    engine().hold(object);
    // The hold is enough when the object has a pin already, or when its script object is gone,
    // which a null object->object shows.
    if (object->pin >= 0 || !object->object) return;
    engine().attempt(object->context, [object](duk_context* ctx) {  // so far only scripts have kept it
      engine().push(ctx, object);
      engine().objectAt(ctx, -1);
    });
  }>();
  table.provide<QSHFT::releaseObject, [](QSObject object) { engine().release(object); }>();
  // newFromPrototype copies the finaliser when it makes an object. Setting one on a prototype
  // later does not reach the objects already made from it.
  table.provide<QSHFT::setFinalizer, [](QSObject object, QSHFT::Finalizer* procedure) {
    engine().tellEnd(object);
    object->finalizer = procedure;
  }>();
}

}  // namespace viewer

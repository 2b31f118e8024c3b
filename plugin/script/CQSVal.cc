/*
 * Wraps one engine value per Val, which releases it at its end. Every way of making one from
 * scratch leads to the private constructor, which refuses null, so only a Val that was moved from
 * is empty. Conversions run in engine() and raise the generic error on failure. Indexing reads
 * nothing yet: it makes a Proxy, whose get() fetches the property, and entries() joins keys() with
 * such reads.
 */
#include "plugin/script/CQSVal.h"

#include <string_view>

#include "plugin/script/CQSProxy.h"
#include "plugin/script/ScriptHandles.h"

namespace CQS {

// Takes ownership of the value. The second parameter is a mere tag that keeps this constructor
// apart from the public ones, so that callers have to choose between adopt() and copyOf().
Val::Val(QSValue value, std::nullptr_t) : value_(value) {
  if (!value_) raiseInternalException();
}

Val Val::adopt(QSValue value) { return Val(value, nullptr); }
Val Val::copyOf(QSValue value) {
  return adopt(engine([value] { return QSHFT::copyValue(QSHFT::contextOfValue(value), kCallerReleases, value); }));
}

Val::Val(const Context& context) : Val(engine([&] { return QSHFT::newValue(context, kCallerReleases); }), nullptr) {}
Val::Val(bool value, const Context& context)
    : Val(engine([&] { return QSHFT::newBooleanValue(context, kCallerReleases, value); }), nullptr) {}
Val::Val(double number, const Context& context)
    : Val(engine([&] { return QSHFT::newNumberValue(context, kCallerReleases, number); }), nullptr) {}
Val::Val(const CHSText& text, const Context& context)
    : Val(engine([&] { return QSHFT::newTextValue(context, kCallerReleases, text.get()); }), nullptr) {}
// A null object is passed on as a null value, so it ends in the same error as a failed creation.
Val::Val(QSObject object)
    : Val(object ? engine([object] { return QSHFT::newObjectValue(object, kCallerReleases); }) : nullptr, nullptr) {}

// Null after a move. The release is guarded because an exception must not leave a destructor.
Val::~Val() {
  if (value_) guarded([this] { QSHFT::releaseValue(value_); });
}

Context Val::context() const { return QSHFT::contextOfValue(value_); }

bool Val::boolean() const {
  return engine([this] { return QSHFT::valueToBoolean(value_); });
}
int32_t Val::integer() const {
  return engine([this] { return QSHFT::valueToInteger(value_); });
}
double Val::number() const {
  return engine([this] { return QSHFT::valueToNumber(value_); });
}
CHSText Val::text() const {
  return CHSText::adopt(engine([this] { return QSHFT::valueToText(value_); }));
}

// Each call hands out a reference of its own, which is why the callers here put it straight into a
// ScriptObject by adopt().
QSObject Val::newObjectReference() const {
  QSObject object = isObject() ? engine([this] { return QSHFT::valueToObject(value_, kCallerReleases); }) : nullptr;
  if (!object) raiseInternalException();
  return object;
}

bool Val::isArray() const {
  if (!isObject()) return false;
  const ScriptObject object = ScriptObject::adopt(newObjectReference());
  return engine([&] { return QSHFT::isArray(object); });
}

uint32_t Val::len() const {
  if (!isArray()) return 0;
  const ScriptObject object = ScriptObject::adopt(newObjectReference());
  return engine([&] { return QSHFT::arrayLength(object); });
}

Proxy Val::operator[](const char* name) const { return (*this)[Val(name, context())]; }
Proxy Val::operator[](const CHSText& name) const { return (*this)[Val(name, context())]; }
Proxy Val::operator[](int32_t index) const { return (*this)[Val(index, context())]; }
// A value that is no object fails here already, not at the later read. The other overloads arrive
// here with the name or index made into a Val of this value's context.
Proxy Val::operator[](const Val& key) const {
  if (!isObject()) raiseInternalException();
  return Proxy(*this, key);
}

// Gives no keys for a value that is no object. Arrays and XML are counted from 0 to length - 1, so
// holes of an array are listed too.
std::vector<Val> Val::keys() const {
  std::vector<Val> keys;
  if (!isObject()) return keys;
  const Context here = context();
  const ScriptObject object = ScriptObject::adopt(newObjectReference());
  const bool isXML = std::string_view(engine([&] { return QSHFT::className(object); })) == "XML";
  if (isXML || isArray()) {
    // For XML, length is a method and has to be called; an array has it as a property, which len()
    // reads.
    const int32_t count = isXML ? (*this)["length"]().integer() : int32_t(len());
    for (int32_t index = 0; index < count; ++index) keys.emplace_back(index, here);
    return keys;
  }
  // Returning true lets the enumeration go on to the next property.
  engine([&] {
    QSHFT::enumerateProperties(
        object,
        [](QSObject object, const char* name, QSValue, void* keys) {
          static_cast<std::vector<Val>*>(keys)->emplace_back(name, Context(QSHFT::contextOfObject(object)));
          return true;
        },
        &keys);
  });
  return keys;
}

// The list of keys is complete before the first value is read, so a getter that adds or removes
// properties does not disturb the loop. ["a", "b"] gives the pairs (0, "a") and (1, "b").
std::vector<std::pair<Val, Val>> Val::entries() const {
  std::vector<std::pair<Val, Val>> entries;
  for (const Val& key : keys()) entries.emplace_back(key, (*this)[key].get());
  return entries;
}

}  // namespace CQS

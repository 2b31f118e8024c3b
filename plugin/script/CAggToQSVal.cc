/*
 * Turns CAgg values into values of the script engine, and sets, clears or adds properties of
 * script objects. The work is done by convert, which brings a value to a type that scripts can
 * take and writes the result to out; maps and vectors lead back to it for their entries, with a
 * depth that limits the nesting. The CAgg is converted in place, entries included, so callers
 * cannot count on its former types afterwards.
 */
#include "plugin/script/CAggToQSVal.h"

#include <deque>
#include <string>
#include <vector>

#include "host/api/HavrView.h"
#include "plugin/script/HQSUtil.h"
#include "plugin/script/HSStmQSObject.h"
#include "plugin/script/ScriptHandles.h"

namespace {

using ObjectProvider = MoxObj(QSObject object);

const CMoxObjShadow* shadowOf(QSObject object) {
  return static_cast<const CMoxObjShadow*>(QSHFT::getPrivateData(object, "*"));
}

// Stored in each shadow object as its provider, so that code holding only the script object can
// get at the MoxObj. Gives an empty MoxObj when there is no shadow, as after the finalizer has
// run.
MoxObj objectInShadow(QSObject object) {
  const CMoxObjShadow* shadow = shadowOf(object);
  return shadow ? shadow->getMoxObj() : MoxObj();
}

// The script object owns a copy of the shadow, which its finalizer deletes. The result is empty
// when the engine makes no object.
ScriptObject newShadowObject(QSContext context, const CMoxObjShadow& shadow) {
  ScriptObject object = ScriptObject::adopt(QSHFT::newObject(context, kCallerReleases, "MoxObjShadow", nullptr));
  if (!object) return object;
  QSHFT::setPrivateData(object, "*", new CMoxObjShadow(shadow));
  // The typed pointer lets the compiler check the signature before the cast to void* hides it.
  // Whoever reads "MoxObjProvider" must cast back to exactly this type.
  ObjectProvider* provider = &objectInShadow;
  QSHFT::setPrivateData(object, "MoxObjProvider", reinterpret_cast<void*>(provider));
  QSHFT::setFinalizer(object, [](QSObject object) {
    delete shadowOf(object);
    // Cleared so that a later shadowOf finds null instead of the deleted shadow.
    QSHFT::setPrivateData(object, "*", nullptr);
    return true;
  });
  return object;
}

// Texts of the host's encoding go as bytes, which scripts may then take apart; others by characters.
void setText(QSValue out, const CEStr& text) {
  if (text.encoding() == EStrEncoding::host)
    QSHFT::setValueString(out, text.c_str());
  else
    QSHFT::setValueText(out, CHSText(text.utf16()).get());
}

void convert(QSValue out, CAgg& value, int depth);

void setProperties(QSObject object, CAgg::Map& entries, int depth) {
  QSContext context = QSHFT::contextOfObject(object);
  // One pair of values serves all entries, since both are set anew for each of them.
  const ScriptValue name(context), property(context);
  for (auto& [key, value] : entries) {
    setText(name, key.isNull() ? CEStr("") : key);
    convert(property, value, depth);
    QSHFT::setProperty(object, name, property);
  }
}

ScriptObject newAggregate(QSContext context, CAgg::Map& entries, int depth) {
  ScriptObject object = ScriptObject::adopt(QSHFT::newObject(context, kCallerReleases, "Aggregate", nullptr));
  if (object) setProperties(object, entries, depth);
  return object;
}

ScriptObject newArray(QSContext context, CAgg::Vector& elements, int depth) {
  // Keeps the element values alive until the array has been made from their handles. A deque does
  // not move its elements as it grows.
  std::deque<ScriptValue> held;
  std::vector<QSValue> values;
  values.reserve(elements.size());
  for (CAgg& element : elements) {
    values.push_back(held.emplace_back(context));
    convert(values.back(), element, depth);
  }
  return ScriptObject::adopt(QSHFT::newArray(context, kCallerReleases, values.data(), int32_t(values.size())));
}

void setObject(QSValue out, const ScriptObject& object) {
  object ? QSHFT::setValueObject(out, object) : QSHFT::setValueNull(out);
}

void convert(QSValue out, CAgg& value, int depth) {
  if (value.getType() == CAgg::kVoid) return QSHFT::setValueUndefined(out);
  // Stops the recursion, so deeper maps and vectors, like any other value at that depth, become
  // null. A void value has already been answered as undefined.
  if (depth > CAgg::kDeepest) return QSHFT::setValueNull(out);
  // Afterwards the switch has a case for each type in the list of CAggConvertToQSValType; a type
  // added there needs a case here, or it ends as null.
  CAggConvertToQSValType(value);
  QSContext context = QSHFT::contextOfValue(out);
  switch (value.getType()) {
    case CAgg::kEStr:
      return setText(out, value.toEStr());
    case CAgg::kHSBool:
      return QSHFT::setValueBoolean(out, value.toHSBool());
    case CAgg::kDouble:
      return QSHFT::setValueNumber(out, value.todouble());
    case CAgg::kHSTimeRec: {
      const HSTimeRec& time = value.toHSTimeRec();
      // A time without a month or a day is no date for a script.
      return time.month > 0 && time.date > 0 ? QSValSetTime(out, time) : QSHFT::setValueNull(out);
    }
    case CAgg::kCMoxObjShadow:
      return setObject(out, newShadowObject(context, value.toCMoxObjShadow()));
    case CAgg::kMap:
      // The entries lie one level deeper than the map, which is what makes the limit take effect.
      return setObject(out, newAggregate(context, value.toMap(), depth + 1));
    case CAgg::kVector:
      return setObject(out, newArray(context, value.toVector(), depth + 1));
    case CAgg::kHSStm:
      return QSHFT::setValueObject(out, HSStmToQSObject(context, kEngineOwns, value));
    case CAgg::kHVIcon: {
      QSObject stream = HVIconToQSObject(context, value.toHVIcon());
      // An icon that yields no stream is undefined, whereas a map, vector or shadow for which no
      // object could be made is null.
      return stream ? QSHFT::setValueObject(out, stream) : QSHFT::setValueUndefined(out);
    }
    default:
      return QSHFT::setValueNull(out);
  }
}

}  // namespace

void CAggToQSVal(QSValue out, CAgg& value) {
  const ScriptBracket bracket(QSHFT::contextOfValue(out));
  convert(out, value, 0);
}

void CAggConvertToQSValType(CAgg& value) {
  value.convert({CAgg::kMap, CAgg::kVector, CAgg::kDouble, CAgg::kHSBool, CAgg::kEStr, CAgg::kHSTimeRec,
                 CAgg::kCMoxObjShadow, CAgg::kHSStm, CAgg::kHVIcon});
}

void QSSetObjectProps(QSObject object, CAgg& props) {
  const ScriptBracket bracket(QSHFT::contextOfObject(object));
  // Starts at depth 0 for the entries themselves, while a map given to CAggToQSVal has its entries
  // at depth 1.
  setProperties(object, props.toMap(), 0);
}

// Works in two passes: the names are copied first and the properties deleted afterwards, so that
// the object does not change while it is being enumerated.
void QSClearObjectProps(QSObject object) {
  std::vector<std::string> names;
  QSHFT::enumerateProperties(
      object,
      [](QSObject, const char* name, QSValue, void* names) {
        static_cast<std::vector<std::string>*>(names)->emplace_back(name);
        return true;
      },
      &names);
  for (const std::string& name : names) QSHFT::deleteProperty(object, name.c_str());
}

// The new object belongs to the engine, so the caller must not release it. Null means that no
// object was made or that no name was given.
QSObject QSAddObjectProperty(QSObject parent, const char* className, const char* propName) {
  QSContext context = QSHFT::contextOfObject(parent);
  QSObject object = QSHFT::newObject(context, kEngineOwns, className, nullptr);
  if (!object || !propName) return nullptr;
  // The value goes in before the attributes, which apply to the property of that name and make it
  // read-only.
  setScriptProperty(parent, propName, QSHFT::newObjectValue(object, kEngineOwns));
  for (const int32_t attribute : {QSHFT::kReadOnly, QSHFT::kHidden, QSHFT::kPermanent})
    QSHFT::setPropertyAttribute(parent, propName, attribute, true);
  return object;
}

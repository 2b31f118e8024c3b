/*
 * Fills the entries of the table that make, change and read script values. A value is a context
 * with a variant, whose strings stay in the form that toScript answers. Making and changing just
 * store into that variant. Reading a number, boolean or string takes it straight from the variant
 * if it has that type; otherwise the value is pushed into Duktape under engine().attempt and
 * converted there. What is handed out belongs either to the engine or to the caller, as QSKeep
 * says.
 */
#include <cmath>

#include "host/core/Heap.h"
#include "host/core/Texts.h"
#include "host/script/ScriptEngine.h"
#include "host/script/ScriptStart.h"
#include "host/script/ScriptText.h"

namespace viewer {
namespace {

ScriptEngine& engine() { return ScriptEngine::get(); }

// With kEngineOwns the engine keeps the record; otherwise the caller gets it and has to give it
// back through releaseValue.
QSValue newValue(QSContext context, QSKeep keep, QSValueRec::Content content) {
  auto value = std::make_unique<QSValueRec>(QSValueRec{context, std::move(content)});
  return keep == kEngineOwns ? engine().own(std::move(value)) : value.release();
}

// The context of the value stays as it was; just the content is exchanged.
void assign(QSValue value, QSValueRec::Content content) { value->content = std::move(content); }

// --- As scripts convert them ---------------------------------------------------------------------
// Objects answer by their own methods; when those fail, the default stays.

double numberOf(QSValue value) {
  if (const double* number = std::get_if<double>(&value->content)) return *number;
  // NaN is also what scripts get for a text that is no number, so a caller cannot tell that from a
  // failed conversion.
  double number = std::nan("");
  engine().attempt(value->home(), [&](duk_context* ctx) {
    engine().push(ctx, *value);
    number = duk_to_number(ctx, -1);
  });
  return number;
}

// Takes the fraction off first, then the remainder: 4294967301.7 gives 5, and -1 gives 4294967295.
// NaN and the infinities give 0.
uint32_t wholeOf(QSValue value) {  // modulo 2^32, as scripts do
  const double number = std::trunc(numberOf(value));
  if (!std::isfinite(number)) return 0;
  const double rest = std::fmod(number, 4294967296.0);
  return uint32_t(rest < 0 ? rest + 4294967296.0 : rest);
}

bool truthOf(QSValue value) {
  if (const bool* boolean = std::get_if<bool>(&value->content)) return *boolean;
  bool truth = false;
  engine().attempt(value->home(), [&](duk_context* ctx) {
    engine().push(ctx, *value);
    // Duktape calls no method of an object for this: each object is true, and so is the text
    // "false"; the empty text is false.
    truth = duk_to_boolean(ctx, -1);
  });
  return truth;
}

std::string stringOf(QSValue value) {
  if (const std::string* text = std::get_if<std::string>(&value->content)) return *text;
  std::string text;
  engine().attempt(value->home(), [&](duk_context* ctx) {
    engine().push(ctx, *value);
    duk_size_t length = 0;
    const char* bytes = duk_to_lstring(ctx, -1, &length);
    // The bytes belong to Duktape and last only as long as the string is reachable there, so they
    // are copied within the attempt.
    text.assign(bytes, length);
  });
  return text;
}

// A string that holds FE FF and UTF-16 byte for byte goes out as those bytes.
std::string borderBytesOf(QSValue value) {
  const std::string text = stringOf(value);
  // The four bytes are the units 0xFE and 0xFF in script form, two bytes for each. Such a text
  // holds one byte per unit, not characters.
  if (!text.starts_with("\xC3\xBE\xC3\xBF")) return fromScriptToUTF8(text);
  std::string bytes;
  for (const char16_t unit : fromScript(text)) {
    // A unit above 0xFF cannot be a byte, so the text merely happens to start with those two
    // characters and goes out as UTF-8.
    if (unit > 0xFF) return fromScriptToUTF8(text);
    bytes += char(unit);
  }
  // Together with the zero that ends the string itself, this one makes a whole zero unit, which is
  // what ends UTF-16 at the border.
  return bytes + '\0';
}

// The engine's copy must not be freed by the caller; the other one is on the heap and is the
// caller's.
char* buffer(const std::string& bytes, QSKeep keep) {
  return keep == kEngineOwns ? const_cast<char*>(engine().own(bytes)) : heapCopy(bytes, 2);
}

// A string gets a String object around it, as scripts do it. Numbers and booleans are not wrapped.
// If the wrapping fails, the reference from the start is answered.
QSObject toObject(QSValue value, QSKeep keep) {
  ObjectReference object(value->object());
  if (const std::string* text = std::get_if<std::string>(&value->content))
    engine().attempt(value->home(), [&](duk_context* ctx) {
      duk_push_lstring(ctx, text->data(), text->size());
      duk_to_object(ctx, -1);
      object = ObjectReference(engine().objectAt(ctx, -1));
    });
  if (keep == kEngineOwns) return engine().own(std::move(object));
  // The local reference ends with this function, so the caller's own hold must be taken before.
  if (object.get()) engine().hold(object.get());
  return object.get();
}

QSValType typeOf(QSValue value) {
  constexpr QSValType kTypes[] = {kQSUndefined, kQSNull, kQSBoolean, kQSNumber, kQSString, kQSObject};
  // The index of the variant chooses the type, so kTypes must keep the order of its alternatives.
  // Index 5, an object, reads as null if there is no object behind the reference.
  return value->object() || value->content.index() < 5 ? kTypes[value->content.index()] : kQSNull;
}

void provideMaking(HostTable& table) {
  table.provide<QSHFT::newValue, [](QSContext context, QSKeep keep) { return newValue(context, keep, Undefined()); }>();
  table.provide<QSHFT::newStringValue, [](QSContext context, QSKeep keep, const char* text) {
    return newValue(context, keep, toScriptFromBorder(text));
  }>();
  table.provide<QSHFT::newBooleanValue,
                [](QSContext context, QSKeep keep, bool boolean) { return newValue(context, keep, boolean); }>();
  table.provide<QSHFT::newIntegerValue, [](QSContext context, QSKeep keep, int32_t number) {
    // The variant knows one type of number, double, which holds each 32-bit integer exactly.
    return newValue(context, keep, double(number));
  }>();
  table.provide<QSHFT::newNumberValue,
                [](QSContext context, QSKeep keep, double number) { return newValue(context, keep, number); }>();
  table.provide<QSHFT::newTextValue, [](QSContext context, QSKeep keep, HSText text) {
    return newValue(context, keep, toScript(unitsOf(text)));
  }>();
  table.provide<QSHFT::newObjectValue, [](QSObject object, QSKeep keep) {
    // The context comes from the object, so the object must not be null here.
    return newValue(object->context, keep, ObjectReference(object));
  }>();
  table.provide<QSHFT::copyValue, [](QSContext context, QSKeep keep, QSValue value) {
    return newValue(context, keep, value->content);
  }>();
  // Just for values made without kEngineOwns; the engine releases the others itself.
  table.provide<QSHFT::releaseValue, [](QSValue value) { delete value; }>();
  table.provide<QSHFT::contextOfValue, [](QSValue value) { return value->context; }>();
}

void provideChanging(HostTable& table) {
  table
      .provide<QSHFT::setValueObject, [](QSValue value, QSObject object) { assign(value, ObjectReference(object)); }>();
  table.provide<QSHFT::setValueUndefined, [](QSValue value) { assign(value, Undefined()); }>();
  table.provide<QSHFT::setValueNull, [](QSValue value) { assign(value, Null()); }>();
  table.provide<QSHFT::setValueBoolean, [](QSValue value, bool boolean) { assign(value, boolean); }>();
  table.provide<QSHFT::setValueInteger, [](QSValue value, int32_t number) { assign(value, double(number)); }>();
  table.provide<QSHFT::setValueUnsigned, [](QSValue value, uint32_t number) { assign(value, double(number)); }>();
  table.provide<QSHFT::setValueNumber, [](QSValue value, double number) { assign(value, number); }>();
  table.provide<QSHFT::setValueString,
                [](QSValue value, const char* text) { assign(value, toScriptFromBorder(text)); }>();
  table.provide<QSHFT::setValueText, [](QSValue value, HSText text) { assign(value, toScript(unitsOf(text))); }>();
}

void provideReading(HostTable& table) {
  table.provide<QSHFT::valueType, &typeOf>();
  table.provide<QSHFT::valueToObject, &toObject>();
  table.provide<QSHFT::valueToBoolean, &truthOf>();
  // The upper half of the unsigned range becomes negative: 4294967295 gives -1.
  table.provide<QSHFT::valueToInteger, [](QSValue value) { return int32_t(wholeOf(value)); }>();
  table.provide<QSHFT::valueToUnsigned, &wholeOf>();
  table.provide<QSHFT::valueToNumber, &numberOf>();
  table.provide<QSHFT::valueToBytes, [](QSValue value, QSKeep keep) { return buffer(borderBytesOf(value), keep); }>();
  table.provide<QSHFT::valueToText, [](QSValue value) { return newText(fromScript(stringOf(value))); }>();
}

}  // namespace

void provideScriptValues() {
  provideMaking(*gQSHFT);
  provideChanging(*gQSHFT);
  provideReading(*gQSHFT);
}

}  // namespace viewer

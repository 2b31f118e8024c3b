/*
 * Carries calls between native code and script methods. callMethod pushes an object, a method's
 * name and the arguments onto a script stack and pulls the answer back; parseArguments goes the
 * other way and spreads a script's arguments over the variables of a native method. Values that
 * native code gets to see here are handed to the engine's scope, so they last until that scope
 * ends. provideScriptArguments enters all of this into the host's table.
 */
#include "host/core/Texts.h"
#include "host/script/ScriptEngine.h"
#include "host/script/ScriptLibrary.h"
#include "host/script/ScriptStart.h"
#include "host/script/ScriptText.h"

namespace viewer {
namespace {

ScriptEngine& engine() { return ScriptEngine::get(); }

// Calls procedure(object, method, arguments ...). A function value can stand for the method too.
bool callMethod(QSObject object, const char* method, QSArguments arguments, QSValue result) {
  // The name is converted before the library test, because both that test and the property lookup
  // compare script text.
  const std::string name = toScriptFromBorder(method);
  if (isLibraryCall(object, name)) return callLibrary(object, name, arguments, result);
  const ScriptEngine::Running running(object->context);
  return engine().attempt(object->context, [&](duk_context* ctx) {
    engine().push(ctx, object);
    duk_push_lstring(ctx, name.data(), name.size());
    const duk_idx_t count = arguments ? duk_idx_t(arguments->values.size()) : 0;
    // An argument list may be longer than the stack space Duktape guarantees, so room is asked for
    // first. A refusal throws, which attempt() catches.
    duk_require_stack(ctx, count);
    for (duk_idx_t index = 0; index < count; ++index) engine().push(ctx, arguments->values[size_t(index)]);
    // Below the arguments lie the name and then the object: with two arguments they are at -3 and
    // -4, and -2 - 2 gives -4.
    duk_call_prop(ctx, -2 - count, count);
    // Pulling can throw as well, so it stays within the attempt.
    if (result) engine().pull(ctx, -1, *result);
  });
}

// --- Parameters of native methods ----------------------------------------------------------------

bool suits(QSParameter::Kind kind, const QSValueRec& value) {
  // Booleans and numbers stand in for each other, but a string is not taken for either. Text
  // accepts whatever is not null, as it can be converted.
  switch (kind) {
    case QSParameter::kBoolean:
      return std::holds_alternative<bool>(value.content) || std::holds_alternative<double>(value.content);
    case QSParameter::kNumber:
      return std::holds_alternative<double>(value.content) || std::holds_alternative<bool>(value.content);
    case QSParameter::kObject:
      return value.object() != nullptr;
    case QSParameter::kString:
    case QSParameter::kText:
      return !std::holds_alternative<Null>(value.content);
    case QSParameter::kAny:
      return true;
  }
  return false;
}

void store(const QSParameter& parameter, const QSValueRec& value) {
  // The variables may get pointers into this copy, or an object that it holds. Owned by the
  // engine, it outlives this function and the caller's argument list.
  QSValue copy = engine().own(std::make_unique<QSValueRec>(value));
  switch (parameter.kind) {
    case QSParameter::kBoolean:
      *static_cast<bool*>(parameter.variable) = QSHFT::valueToBoolean(copy);
      break;
    case QSParameter::kNumber:
      if (parameter.isInteger)
        *static_cast<int32_t*>(parameter.variable) = QSHFT::valueToInteger(copy);
      else
        *static_cast<double*>(parameter.variable) = QSHFT::valueToNumber(copy);
      break;
    case QSParameter::kObject:
      *static_cast<QSObject*>(parameter.variable) = copy->object();
      break;
    case QSParameter::kString:
      *static_cast<const char**>(parameter.variable) = QSHFT::valueToBytes(copy, kEngineOwns);
      break;
    case QSParameter::kText:
      *static_cast<HSText*>(parameter.variable) = engine().own(OwnedText(QSHFT::valueToText(copy)));
      break;
    case QSParameter::kAny:
      *static_cast<QSValue*>(parameter.variable) = copy;
      break;
  }
}

// One object with the names of parameters stands for all of them, unless it is itself the first one.
QSObject namedParameters(const QSArgumentsRec& arguments, const QSParameter* parameters) {
  // Null here means that the arguments count by position.
  QSObject only = arguments.values.size() == 1 ? arguments.values.front().object() : nullptr;
  // If the first parameter cannot be an object, a lone object can only be the one with the names.
  // Otherwise it must have at least one of the names to count as such.
  if (!only || (parameters->kind != QSParameter::kObject && parameters->kind != QSParameter::kAny)) return only;
  bool isNamed = false;
  engine().attempt(only->context, [&](duk_context* ctx) {
    engine().push(ctx, only);
    for (const QSParameter* each = parameters; each->name; ++each)
      isNamed = isNamed || duk_has_prop_string(ctx, -1, each->name);
  });
  return isNamed ? only : nullptr;
}

// Fills the variables in the order of the table, which ends at the entry without a name. With
// "cMsg" as its only text parameter, f("Hi") and f({cMsg: "Hi"}) store the same. On failure the
// variables of earlier parameters have already been written.
bool parseArguments(QSObject, const char*, QSArguments arguments, const QSParameter* parameters,
                    QSParameterError* error) {
  QSObject named = namedParameters(*arguments, parameters);
  size_t index = 0;
  for (const QSParameter* each = parameters; each->name; ++each, ++index) {
    // Starts as undefined, and stays so when fewer arguments are given than there are parameters.
    QSValueRec value{arguments->context, {}};
    if (named)
      engine().attempt(named->context, [&](duk_context* ctx) {
        engine().push(ctx, named);
        duk_get_prop_string(ctx, -1, each->name);
        engine().pull(ctx, -1, value);
      });
    else if (index < arguments->values.size())
      value = arguments->values[index];
    const bool isMissing = std::holds_alternative<Undefined>(value.content);
    // The variable is left untouched, so the caller's initial value serves as the default. Null
    // does not count as missing and still has to suit the kind.
    if (isMissing && each->isOptional) continue;
    if (isMissing || !suits(each->kind, value)) {
      *error = {kQSBadArguments, each->name};
      return false;
    }
    store(*each, value);
  }
  return true;
}

}  // namespace

void provideScriptArguments() {
  HostTable& table = *gQSHFT;
  table.provide<QSHFT::callMethod, &callMethod>();
  // The list belongs to the caller until releaseArguments deletes it. Unlike values, it is in no
  // scope.
  table.provide<QSHFT::newArguments, [](QSContext context) { return new QSArgumentsRec{context, {}}; }>();
  table
      .provide<QSHFT::addArgument, [](QSArguments arguments, QSValue value) { arguments->values.push_back(*value); }>();
  table.provide<QSHFT::releaseArguments, [](QSArguments arguments) { delete arguments; }>();
  table.provide<QSHFT::countArguments, [](QSArguments arguments) { return int32_t(arguments->values.size()); }>();
  // An index outside the list answers an undefined value instead of a null pointer.
  table.provide<QSHFT::getArgument, [](QSArguments arguments, int32_t index) {
    const bool isGiven = index >= 0 && size_t(index) < arguments->values.size();
    return engine().own(
        std::make_unique<QSValueRec>(isGiven ? arguments->values[size_t(index)] : QSValueRec{arguments->context, {}}));
  }>();
  table.provide<QSHFT::parseArguments, &parseArguments>();
}

}  // namespace viewer

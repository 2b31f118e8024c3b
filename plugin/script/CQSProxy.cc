#include "plugin/script/CQSProxy.h"

#include <optional>

#include "plugin/script/ScriptHandles.h"

namespace CQS {
namespace {

// Drops an exception that an earlier call has left, so that it does not count as a failure of the next one.
void forgetException(const Context& context) {
  if (context.hasException()) context.popException();
}

void raisePending(const Context& context) {
  if (context.hasException()) raiseException(context.popException());
}

// An object's errors are told in its own context.
Context contextOf(QSObject object) { return QSHFT::contextOfObject(object); }

}  // namespace

// An engine that reports a failure is believed before a script error is looked at; in writing it is the other way
// round.
Val Proxy::get() const {
  const ScriptObject object = ScriptObject::adopt(object_.newObjectReference());
  const Context context = contextOf(object);
  Val value(context);
  forgetException(context);
  if (!engine([&] { return QSHFT::getProperty(object, key_.get(), value.get()); })) raiseInternalException();
  raisePending(context);
  return value;
}

const Proxy& Proxy::operator=(const Val& value) const {
  const ScriptObject object = ScriptObject::adopt(object_.newObjectReference());
  const Context context = contextOf(object);
  forgetException(context);
  const bool isDone = engine([&] { return QSHFT::setProperty(object, key_.get(), value.get()); });
  raisePending(context);
  if (!isDone) raiseInternalException();
  return *this;
}

const Proxy& Proxy::operator+=(const CHSText& text) const {
  const Val before = get();
  return *this = Val(before.text() + text, before.context());
}

bool Proxy::Known() const {
  const ScriptObject object = ScriptObject::adopt(object_.newObjectReference());
  const Val value(contextOf(object));
  return engine([&] { return QSHFT::getProperty(object, key_.get(), value.get()); }) && value.type() != kQSUndefined;
}

Val Proxy::call(std::initializer_list<Val> arguments, StackHandling handling) const {
  const ScriptObject object = ScriptObject::adopt(object_.newObjectReference());
  const Context context = contextOf(object);
  const std::string method = key_.text().utf8();
  Val result(context);
  forgetException(context);
  const bool isDone = engine([&] {
    const ScriptArguments list(context, {});
    for (const Val& argument : arguments) QSHFT::addArgument(list, argument.get());
    std::optional<ScriptEvent> event;
    if (handling == StackHandling::ownEvent) event.emplace(context, "External");
    return QSHFT::callMethod(object, method.c_str(), list, result.get());
  });
  raisePending(context);
  if (!isDone) raiseInternalException();
  return result;
}

}  // namespace CQS

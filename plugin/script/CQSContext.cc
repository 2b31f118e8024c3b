/*
 * Ties native code to a script context and turns failures into host errors. Each Context shares an
 * ExceptionHandler with the others of the same engine context; the engine calls it on a script
 * error, and it keeps the error until popException() takes it. What the engine itself raises goes
 * through engine() and becomes the generic error at once, whereas a script error is only noted, so
 * callers have to ask hasException() after a call.
 */
#include "plugin/script/CQSContext.h"

#include <map>
#include <optional>

#include "host/api/ScriptSandboxes.h"
#include "plugin/script/CQSVal.h"
#include "plugin/script/ScriptHandles.h"

namespace CQS {

// Keeps the last script error of one context for all that work with it.
class ExceptionHandler {
 public:
  // The engine gets a bare pointer to this object. It must therefore stay at its address, hence no
  // copies, and be unregistered before it goes.
  explicit ExceptionHandler(QSContext context) : context_(context) {
    engine([&] { QSHFT::addErrorHandler(context, 0, &errorHandler, this); });
  }
  ~ExceptionHandler() {
    guarded([this] { QSHFT::removeErrorHandler(context_, &errorHandler, this); });
  }
  ExceptionHandler(const ExceptionHandler&) = delete;
  ExceptionHandler& operator=(const ExceptionHandler&) = delete;

  static std::shared_ptr<ExceptionHandler> of(QSContext context) {
    // Weak entries let a handler end with its last Context. Expired ones are swept at each
    // look-up, so the map does not grow with contexts that are gone. The map itself is not
    // destroyed at exit.
    static auto& handlers = *new std::map<QSContext, std::weak_ptr<ExceptionHandler>>;
    std::erase_if(handlers, [](const auto& entry) { return entry.second.expired(); });
    std::weak_ptr<ExceptionHandler>& known = handlers[context];
    std::shared_ptr<ExceptionHandler> handler = known.lock();
    if (!handler) known = handler = std::make_shared<ExceptionHandler>(context);
    return handler;
  }

  bool isPending() const { return isPending_; }
  // Clears the mark but keeps the value. Undefined is the answer when no exception has been
  // stored.
  Val pop() {
    isPending_ = false;
    return exception_ ? *exception_ : Val(Context(context_));
  }

 private:
  static bool errorHandler(QSContext context, int32_t, int32_t, const char*, void* clientData) {
    auto& handler = *static_cast<ExceptionHandler*>(clientData);
    guarded([&] {
      Val exception = Val::adopt(QSHFT::newValue(context, kCallerReleases));
      QSHFT::copyException(context, exception.get());
      handler.exception_ = std::move(exception);
    });
    // Set even when copying the exception failed, since the script error happened all the same.
    handler.isPending_ = true;
    return true;
  }

  QSContext context_;
  std::optional<Val> exception_;
  bool isPending_ = false;
};

Context::Context(QSContext context) : context_(context) {
  if (!context) raiseInternalException();
  handler_ = ExceptionHandler::of(context);
}

Context Context::CreateTempContext() {
  // The sandbox ends with the last copy of own_. In Context that member stands before handler_, so
  // destruction drops the handler first, and it can unregister while the sandbox still exists.
  std::shared_ptr<QSContextRec> own(engine([] { return QSHFT::newSandbox(); }),
                                    [](QSContext last) { guarded([last] { QSHFT::endSandbox(last); }); });
  Context context(own.get());
  context.own_ = std::move(own);
  return context;
}

Val Context::globalObject() const {
  return Val(engine([this] { return QSHFT::globalObject(context_); }));
}

bool Context::hasException() const { return handler_->isPending(); }
Val Context::popException() const { return handler_->pop(); }

Val docObject(PDDoc document) {
  return Val(engine([document] { return QSHFT::documentObject(document); }));
}

namespace {

Val newObject(const Context& context, const char* className, QSArguments arguments) {
  const ScriptObject object =
      engine([&] { return ScriptObject::adopt(QSHFT::newObject(context, kCallerReleases, className, arguments)); });
  return Val(object);
}

}  // namespace

Val newObject(const Context& context, const char* className) { return newObject(context, className, nullptr); }
Val newObject(const Context& context, const char* className, const Val& argument) {
  return newObject(context, className, ScriptArguments(context, {argument.get()}));
}
Val newArray(const Context& context) { return newObject(context, "Array"); }

Val errorObject(QSObject object, const char* name, const char* kind, const char* message) {
  Val error(Context(engine([object] { return QSHFT::contextOfObject(object); })));
  engine([&] { QSHFT::newError(object, name, kind, message, error.get()); });
  return error;
}

// The code sits in the private data as a number in the guise of a pointer; 0 means that none was
// set and gives the generic code. A script that throws something other than an object, such as a
// string, makes newObjectReference() raise, which carries the generic code as well.
int32_t GetHavrelaErrorCodeFromVal(const Val& exception) {
  const ScriptObject object = ScriptObject::adopt(exception.newObjectReference());
  const auto code = int32_t(reinterpret_cast<intptr_t>(QSHFT::getPrivateData(object, "HSRaiseERRORCODE")));
  return code != 0 ? code : kErrorGeneric;
}

void raiseInternalException() { raiseHostError(kErrorGeneric); }
void raiseException(const Val& exception) { raiseHostError(GetHavrelaErrorCodeFromVal(exception)); }

}  // namespace CQS

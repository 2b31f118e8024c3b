/*
 * Makes Error objects in the current context, with a code and the place of the innermost script
 * line, and provides the table entries that raise, copy and clear errors. The entries raiseError
 * and raiseParameterError build such an object and return what throwWhenDone() answers; a pending
 * exception lives in the record of its context. Numbers below zero or above kQSFailed are codes of
 * the host: their text comes from HavrSupport, and the code also stays on the object as private
 * data.
 */
#include "host/script/ScriptErrors.h"

#include "host/api/HavrSupport.h"
#include "host/core/Errors.h"
#include "host/script/NativeMembers.h"
#include "host/script/ScriptObjects.h"
#include "host/script/ScriptText.h"

namespace viewer {
namespace {

constexpr const char* kHostErrorCode = "HSRaiseERRORCODE";

const char* textOf(int32_t number) {
  switch (number) {
    case kQSMissing:
      return "there is no such object, or the value is out of range";
    case kQSBadArguments:
      return "wrong arguments";
    case kQSDownloadFailed:
      return "the download failed";
    case kQSNotAllowed:
      return "the document does not permit it";
    case kQSDead:
      return "the object is gone";
    default:
      return "it failed";
  }
}

std::string textOfHost(int32_t code) {
  char reason[1024] = "";
  shielded([&] { HavrSupport::errorText(code, reason, sizeof reason); });
  return *reason ? reason : "the viewer reported an error";
}

// The value lies on top of the stack. The name goes beneath it, as duk_def_prop() wants the key
// before the value, and takes both. The index of the object must count from the bottom: a negative
// one would shift with the push.
void define(duk_context* ctx, duk_idx_t object, const char* name) {  // takes the value from the stack
  duk_push_string(ctx, name);
  duk_insert(ctx, -2);
  duk_def_prop(
      ctx, object,
      DUK_DEFPROP_HAVE_VALUE | DUK_DEFPROP_SET_WRITABLE | DUK_DEFPROP_SET_CONFIGURABLE | DUK_DEFPROP_CLEAR_ENUMERABLE);
}

// The innermost line of a script: Duktape itself would name the native method.
void definePlace(duk_context* ctx, duk_idx_t error) {
  for (duk_int_t level = -1;; --level) {
    duk_inspect_callstack_entry(ctx, level);
    if (!duk_is_object(ctx, -1)) return duk_pop(ctx);
    duk_get_prop_string(ctx, -1, "lineNumber");
    duk_get_prop_string(ctx, -2, "function");
    duk_get_prop_string(ctx, -1, "fileName");
    if (duk_is_string(ctx, -1) && duk_get_int_default(ctx, -3, 0) > 0) {
      define(ctx, error, "fileName");
      duk_pop(ctx);
      define(ctx, error, "lineNumber");
      return duk_pop(ctx);
    }
    duk_pop_n(ctx, 4);
  }
}

// The pointer carries the number itself, so there is nothing to free. An error that could not be
// made has no object and gets no code.
void setHostErrorCode(const QSValueRec& error, int32_t code) {
  if (error.object()) setPrivateData(error.object(), kHostErrorCode, reinterpret_cast<void*>(intptr_t(code)));
}

// An empty text counts as none. With the name "save" and kQSDead the message reads "save: the
// object is gone".
bool raiseError(QSObject object, const char* name, int32_t number, const char* text) {
  const bool isOfHost = number < 0 || number > kQSFailed;
  const std::string reason = text && *text ? fromScriptToUTF8(toScriptFromBorder(text))
                             : isOfHost    ? textOfHost(number)
                                           : textOf(number);
  QSValueRec error = makeError("Error", (name ? std::string(name) + ": " : "") + reason, number);
  if (isOfHost) setHostErrorCode(error, number);
  return throwWhenDone(std::move(error));
}

}  // namespace

QSValueRec makeError(const std::string& name, const std::string& message, int32_t code) {
  ScriptEngine& engine = ScriptEngine::get();
  const std::string text = toScript(message);
  QSValueRec error{engine.current(), {}};
  engine.attempt(error.context, [&](duk_context* ctx) {
    // The "%s" keeps percent signs in the message as plain text. File and line stay empty here,
    // and definePlace() supplies them.
    duk_push_error_object_raw(ctx, DUK_ERR_ERROR, nullptr, 0, "%s", text.c_str());
    const duk_idx_t object = duk_get_top_index(ctx);
    duk_push_string(ctx, name.c_str());
    define(ctx, object, "name");
    if (code != 0) {
      duk_push_int(ctx, code);
      define(ctx, object, "errorCode");
    }
    definePlace(ctx, object);
    engine.pull(ctx, object, error);
  });
  return error;
}

QSValueRec errorOfHost(int32_t code) {
  QSValueRec error = makeError("Error", textOfHost(code), code);
  setHostErrorCode(error, code);
  return error;
}

void provideScriptErrors() {
  HostTable& table = *gQSHFT;
  table.provide<QSHFT::raiseError, [](QSObject object, const char* name, QSArguments, int32_t number, int32_t,
                                      const char* text) { return raiseError(object, name, number, text); }>();
  table.provide<QSHFT::raiseParameterError, [](QSObject object, const char* name, const QSParameterError* error) {
    const std::string text = error->parameter
                                 ? std::string("\"") + error->parameter + "\" is missing or of another kind"
                                 : textOf(error->number);
    return raiseError(object, name, error->number, text.c_str());
  }>();
  table.provide<QSHFT::newError,
                [](QSObject object, const char* name, const char* kind, const char* message, QSValue value) {
                  // makeError() works for the current context, so the object's own is made current
                  // for that long.
                  const ScriptEngine::Running running(object->context);
                  value->content = makeError(name ? name : kind, message ? message : "").content;
                }>();
  table.provide<QSHFT::throwError, [](QSContext context, QSObject error) {
    return throwWhenDone({context, ObjectReference(error)});
  }>();
  table.provide<QSHFT::copyException, [](QSContext context, QSValue value) {
    if (context->hasException) value->content = context->exception.content;
    return context->hasException;
  }>();
  table.provide<QSHFT::clearException, [](QSContext context) {
    context->hasException = false;
    // This also lets go of the hold on the error object.
    context->exception.content = Undefined();
  }>();
  table.provide<QSHFT::addErrorHandler,
                [](QSContext context, int16_t, QSHFT::ErrorHandler* procedure, void* clientData) {
                  context->handlers.push_back({procedure, clientData});
                }>();
  table.provide<QSHFT::removeErrorHandler, [](QSContext context, QSHFT::ErrorHandler* procedure, void* clientData) {
    // The context may have gone before its handler is removed, so its record is touched only if
    // the engine still knows it. Equal pairs all go at once.
    if (ScriptEngine::get().isKnown(context))
      std::erase(context->handlers, QSContextRec::Handler{procedure, clientData});
  }>();
}

}  // namespace viewer

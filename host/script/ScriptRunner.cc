#include "host/script/ScriptRunner.h"

#include "host/core/Errors.h"
#include "host/core/Texts.h"
#include "host/script/DocumentObjects.h"
#include "host/script/ScriptStart.h"
#include "host/script/ScriptText.h"

namespace viewer {
namespace {

ScriptEngine& engine() { return ScriptEngine::get(); }

// A script of the context that is under way has its thread: then a new one with the same globals.
duk_context* freeThread(QSContext context, ObjectReference& held) {
  duk_context* thread = engine().threadOf(context);
  if (!engine().isActive(thread)) return thread;
  duk_context* fresh = nullptr;
  engine().attempt(context, [&](duk_context*) {
    duk_push_thread(thread);
    fresh = duk_get_context(thread, -1);
    held = ObjectReference(engine().objectAt(thread, -1));
    duk_pop(thread);
  });
  if (!fresh) raise(kErrorNoMemory);
  return fresh;
}

// Plug-ins run what they find in documents and what other people send.
bool runBorderText(QSContext context, const char* source, QSObject self, QSValue result) {
  if (!isTrustedEvent()) engine().receiveGuests();
  return runText(context, fromScriptToUTF8(toScriptFromBorder(source)), "script", self, result);
}

std::string lineOf(std::string text) {
  for (char& character : text)
    if (character == '\n' || character == '\r') character = ' ';
  return text;
}

}  // namespace

bool runText(QSContext context, std::string_view source, const std::string& fileName, QSObject self,
             QSValueRec* result) {
  ObjectReference held;
  duk_context* thread = freeThread(context, held);
  const ScriptEngine::Running running(context);
  return engine().attemptOn(thread, context, [&](duk_context* ctx) {
    duk_push_lstring(ctx, source.data(), source.size());
    duk_push_lstring(ctx, fileName.data(), fileName.size());
    duk_compile(ctx, DUK_COMPILE_EVAL);
    engine().push(ctx, self);
    duk_call_method(ctx, 0);
    if (result) engine().pull(ctx, -1, *result);
  });
}

std::string textOf(QSValueRec& value) {
  const OwnedText text(QSHFT::valueToText(&value));
  return utf8Of(text.get());
}

std::string describe(const QSValueRec& exception, const std::string& fileName) {
  std::string place = fileName, message;
  engine().attempt(exception.context, [&](duk_context* ctx) {
    engine().push(ctx, exception);
    if (duk_is_object(ctx, -1)) {
      duk_get_prop_string(ctx, -1, "fileName");
      if (duk_is_string(ctx, -1)) place = duk_get_string(ctx, -1);
      duk_get_prop_string(ctx, -2, "lineNumber");
      if (duk_is_number(ctx, -1)) place.append(":").append(duk_to_string(ctx, -1));
      duk_pop_2(ctx);
    }
    message = duk_safe_to_string(ctx, -1);
  });
  return lineOf(place + ": " + fromScriptToUTF8(message));
}

ScriptReport runTrustedScript(TrustedEvent::Kind kind, PDDoc document, std::string_view source,
                              const std::string& fileName) {
  const ScriptEngine::Scope scope;
  ScriptReport report;
  const bool isShielded = shielded([&] {
    const TrustedEvent event(kind, document);
    QSContext context = engine().application();
    QSValueRec result{context, {}};
    report.isDone = runText(context, source, fileName, documentObject(document), &result);
    if (!report.isDone)
      report.text = describe(context->exception, fileName);
    else if (!std::holds_alternative<Undefined>(result.content))
      report.text = textOf(result);
  });
  if (!isShielded) report = {false, fileName + ": " + lastErrorMessage()};
  return report;
}

void provideScriptRunner() {
  HostTable& table = *gQSHFT;
  table.provide<QSHFT::evaluate, [](QSContext context, const char* source, QSValue value) {
    return runBorderText(context, source, nullptr, value);
  }>();
  table.provide<QSHFT::runScript, [](const char* source, PDDoc document, QSObject event, QSValue result) {
    QSObject self = documentObject(document);
    QSHFT::beginEvent(event);
    struct End {
      ~End() { QSHFT::endEvent(); }
    } end;
    return runBorderText(self->context, source, self, result);
  }>();
  table.provide<QSHFT::executeScript, [](QSContext context, HSText source, HSAtom type, HSAtom name) {
    const GuestEvent event(type, name);
    shielded([&] { runText(context, utf8Of(source), "script", nullptr); });
  }>();
}

}  // namespace viewer

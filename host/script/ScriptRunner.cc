/*
 * Compiles and runs script text in a chosen context, and turns the outcome into a value, a pending
 * exception or a report of one line. Each way in ends in runText. Plug-ins come through evaluate
 * and runScript, which convert the text first; the host comes through runTrustedScript and
 * ScriptSandbox::run, where reportOn also catches errors of the host. An exception waits in its
 * context until describe makes a line of it.
 */
#include "host/script/ScriptRunner.h"

#include <set>

#include "host/api/ScriptReports.h"
#include "host/core/Console.h"
#include "host/core/Errors.h"
#include "host/core/InterfaceState.h"
#include "host/core/Texts.h"
#include "host/script/DocumentObjects.h"
#include "host/script/ScriptStart.h"
#include "host/script/ScriptText.h"

namespace viewer {
namespace {

ScriptEngine& engine() { return ScriptEngine::get(); }

// Plug-ins run what they find in documents and what other people send.
bool runBorderText(QSContext context, const char* source, QSObject self, QSValue result) {
  // runText hands its source to the compiler as it is, so the plug-in's encoding is changed to
  // UTF-8 here.
  return runText(context, fromScriptToUTF8(toScriptFromBorder(source)), "script", self, result);
}

// Text for the context of a document runs among the document's own scripts.
QSContext contextForText(QSContext context) {
  // A context that has ended is left as it is, so that runText refuses it and the text does not
  // run elsewhere.
  const bool isOnOurSide = context->document && !context->hasEnded && !context->realm->isGuest();
  return isOnOurSide ? documentObject(context->document, DocumentSide::guest)->context : context;
}

// Buttons and the like are asked again at each refresh of the toolbars; the same failure is printed once.
void printFailure(const std::string& line) {
  constexpr size_t kMost = 100;
  static std::set<std::string> told;
  // Outside a refresh each failure is printed and none is remembered. During one, a line is
  // printed when it is new to the set; once that has 100 lines, further ones stay silent.
  if (!isRefreshingInterface() || (told.size() < kMost && told.insert(line).second)) printLine(line);
}

bool runScript(const char* source, PDDoc document, QSObject event, QSValue result) {
  const ScriptEngine::Bracket bracket;
  // Decides both `this` and the context: without a document, or for an event of the application,
  // the script runs in the application's context, otherwise in the guest context of the document.
  const bool isOurs = !document || isEventOfApplication(event);
  QSObject self = document ? documentObject(document, isOurs ? DocumentSide::application : DocumentSide::guest)
                           : documentObject({});
  QSContext context = isOurs ? engine().application() : self->context;
  // The event has to be in the context that will read it before it becomes the present one.
  moveEvent(event, context);
  QSHFT::beginEvent(event);
  // Ends the event on both returns below, after noteReturnCode has looked at it.
  struct End {
    ~End() { QSHFT::endEvent(); }
  } end;
  if (runBorderText(context, source, self, result)) {
    noteReturnCode(event);
    return true;
  }
  printFailure(describe(context->exception, "script"));
  return false;
}

// Replaces characters one by one, so "a\r\nb" becomes "a", two spaces and "b".
std::string lineOf(std::string text) {
  for (char& character : text)
    if (character == '\n' || character == '\r') character = ' ';
  return text;
}

std::function<void(const std::string&)> gCallBackFailed;

void reportException(QSContext context) {
  QSValueRec exception{context, {}};
  if (!QSHFT::copyException(context, &exception)) return;
  // Described from a copy, so that the context is clear again before the line goes to a function
  // that may run scripts itself.
  const std::string line = describe(exception, "script");
  QSHFT::clearException(context);
  gCallBackFailed && !context->realm->isGuest() ? gCallBackFailed(line) : printLine(line);
}

ScriptReport runAndReport(QSContext context, std::string_view source, const std::string& fileName, QSObject self) {
  QSValueRec result{context, {}};
  if (!runText(context, source, fileName, self, &result)) return {false, describe(context->exception, fileName)};
  return {true, std::holds_alternative<Undefined>(result.content) ? "" : textOf(result)};
}

template <class Work>
ScriptReport reportOn(const std::string& fileName, Work work) {
  const ScriptEngine::Scope scope;
  ScriptReport report;
  // An error that the host raises, such as runText's for a context that has ended, becomes a
  // failed report and does not reach the caller.
  if (!shielded([&] { report = work(); })) report = {false, fileName + ": " + lastErrorMessage()};
  return report;
}

}  // namespace

bool runText(QSContext context, std::string_view source, const std::string& fileName, QSObject self,
             QSValueRec* result) {
  if (context->hasEnded) raise(kErrorBadState, "The scripts of this context have ended.");
  ObjectReference held;
  duk_context* thread = engine().freeThreadOf(context, held);
  const ScriptEngine::Running running(context);
  const std::string name = toScript(fileName);  // scripts see it, and the engine takes odd bytes for keys of its own
  return engine().attemptOn(thread, context, [&](duk_context* ctx) {
    duk_push_lstring(ctx, source.data(), source.size());
    duk_push_lstring(ctx, name.data(), name.size());
    // Takes the source and the name off the stack and leaves a function. DUK_COMPILE_EVAL makes it
    // answer the last statement's value: "1; 2" gives 2. A syntax error is thrown inside the
    // attempt and so ends up pending like any other.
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
  // The answer of the attempt is not needed: if a getter of the exception throws, `place` and
  // `message` keep what they had by then.
  engine().attempt(exception.home(), [&](duk_context* ctx) {
    engine().push(ctx, exception);
    // Scripts can throw anything. A thrown string "x" has no place of its own and gives "a.js: x"
    // for the file a.js.
    if (duk_is_object(ctx, -1)) {
      duk_get_prop_string(ctx, -1, "fileName");
      if (duk_is_string(ctx, -1)) place = fromScriptToUTF8(duk_get_string(ctx, -1));
      duk_get_prop_string(ctx, -2, "lineNumber");
      if (duk_is_number(ctx, -1)) place.append(":").append(duk_to_string(ctx, -1));
      duk_pop_2(ctx);
    }
    // The exception is on top again here. This conversion does not throw, even when the
    // exception's own toString does.
    message = duk_safe_to_string(ctx, -1);
  });
  return lineOf(place + ": " + fromScriptToUTF8(message));
}

ScriptReport runTrustedScript(TrustedEvent::Kind kind, PDDoc document, std::string_view source,
                              const std::string& fileName) {
  return reportOn(fileName, [&] {
    // Lives until the report is complete, so turning the result into text still happens under this
    // event.
    const TrustedEvent event(kind, document);
    QSContext context = engine().application();
    QSObject self = document ? documentObject(document, DocumentSide::application) : applicationObject(context);
    return runAndReport(context, source, fileName, self);
  });
}

void whenCallBackFails(std::function<void(const std::string& line)> tell) { gCallBackFailed = std::move(tell); }

ScriptSandbox::ScriptSandbox() : context_(engine().newGuest(ScriptRealm::kSandbox)) {}
ScriptSandbox::~ScriptSandbox() { engine().endContext(context_); }

ScriptReport ScriptSandbox::run(std::string_view source, const std::string& fileName) const {
  // Without a `self`, `this` is the sandbox's global object.
  return reportOn(fileName, [&] { return runAndReport(context_, source, fileName, nullptr); });
}

void provideScriptRunner() {
  HostTable& table = *gQSHFT;
  table.provide<QSHFT::evaluate, [](QSContext context, const char* source, QSValue value) {
    // Only evaluate redirects its context; runScript chooses one from the document and the event.
    return runBorderText(contextForText(context), source, nullptr, value);
  }>();
  table.provide<QSHFT::reportException, &reportException>();
  table.provide<QSHFT::runScript, &runScript>();
}

}  // namespace viewer

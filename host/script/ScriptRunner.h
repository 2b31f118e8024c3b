// Runs the text of scripts: files from the command line, lines from the console, and what plug-ins hand over.
#pragma once

#include <functional>
#include <optional>
#include <string>
#include <string_view>

#include "host/script/ScriptEngine.h"
#include "host/script/ScriptEvents.h"

namespace viewer {

// Runs under the present event, with `self` as `this`; null stands for the global object. When it answers false, the
// exception is pending in the context. The result is the value of the last statement.
bool runText(QSContext context, std::string_view source, const std::string& fileName, QSObject self,
             QSValueRec* result = nullptr);

// Answers a value as scripts write it, in UTF-8.
std::string textOf(QSValueRec& value);
// Answers "review.js:3: TypeError: undefined not callable". An exception that knows no place comes from that file.
std::string describe(const QSValueRec& exception, const std::string& fileName);

struct ScriptReport {
  bool isDone = false;
  std::string text;  // the value of the last statement, empty for undefined; or the error in one line
};
// Runs a script for the person in front of the screen, with `this` = the document.
ScriptReport runTrustedScript(TrustedEvent::Kind kind, PDDoc document, std::string_view source,
                              const std::string& fileName);
// The function hears, in place of the console, of what the call-backs of trusted scripts do not catch. An empty
// function ends that.
void whenCallBackFails(std::function<void(const std::string& line)> tell);

// A heap of its own for scripts of strangers that need nothing of the viewer. They have the language and `console`, but
// no `app`, no `event` and nothing of the plug-ins; never rights, and the limits of a document's scripts.
class ScriptSandbox {
 public:
  ScriptSandbox();
  ~ScriptSandbox();
  ScriptSandbox(const ScriptSandbox&) = delete;
  ScriptSandbox& operator=(const ScriptSandbox&) = delete;

  ScriptReport run(std::string_view source, const std::string& fileName) const;
  // True after a script had to be stopped. Nothing runs in the sandbox any more.
  bool hasEnded() const { return context_->hasEnded; }
  // Answers the context for what its scripts shall find and leave: QSHFT works with both, inside a ScriptEngine::Scope.
  QSContext context() const { return context_; }

 private:
  const QSContext context_;
};

}  // namespace viewer

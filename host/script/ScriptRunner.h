// Runs the text of scripts: files from the command line, lines from the console, and what plug-ins hand over.
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "host/script/ScriptEngine.h"
#include "host/script/ScriptEvents.h"

namespace viewer {

// Under the present event, with `self` as `this`; null stands for the global object. False: the exception is pending in
// the context. The result is the value of the last statement.
bool runText(QSContext context, std::string_view source, const std::string& fileName, QSObject self,
             QSValueRec* result = nullptr);

// A value as scripts write it, in UTF-8.
std::string textOf(QSValueRec& value);
// "review.js:3: TypeError: undefined not callable". An exception that knows no place comes from that file.
std::string describe(const QSValueRec& exception, const std::string& fileName);

struct ScriptReport {
  bool isDone = false;
  std::string text;  // the value of the last statement, empty for undefined; or the error in one line
};
// For the person in front of the screen, with `this` = the document.
ScriptReport runTrustedScript(TrustedEvent::Kind kind, PDDoc document, std::string_view source,
                              const std::string& fileName);

}  // namespace viewer

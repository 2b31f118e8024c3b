// A document with the comments of a test, and scripts that run on it.
#pragma once

#include <string>
#include <string_view>

#include "host/core/Errors.h"
#include "host/script/ScriptRunner.h"
#include "tests/support/ShownComments.h"

class ScriptComments : public ShownComments {
 public:
  using ShownComments::ShownComments;

  // Answers what the last statement gives, or the error in one line. Scripts of the document have no rights.
  std::string run(std::string_view source) const {
    return viewer::runTrustedScript(viewer::TrustedEvent::kConsole, *this, source, "test.js").text;
  }
  std::string runWithoutRights(const std::string& source) const {
    const viewer::ScriptEngine::Scope scope;
    QSObject document = QSHFT::documentObject(*this);
    QSContext context = QSHFT::contextOfObject(document);
    QSObject event = QSHFT::newEvent(context, 0);
    QSValue result = QSHFT::newValue(context, kEngineOwns);
    bool isDone = false;
    const bool isShielded = viewer::shielded([&] { isDone = QSHFT::runScript(source.c_str(), *this, event, result); });
    QSHFT::releaseEvent(event);
    return !isShielded ? viewer::lastErrorMessage() : isDone ? viewer::textOf(*result) : "error";
  }
};

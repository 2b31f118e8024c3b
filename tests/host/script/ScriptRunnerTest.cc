/*
 * Checks how scripts are run and how their outcome is told to C++ code. One helper runs text as a
 * trusted console script and returns a report; the other evaluates it without rights and turns a
 * failure into a message. Both work in the application's context, so globals can outlive a single
 * run, and the tests put the engine's shared time limit back after changing it.
 */
#include <gtest/gtest.h>

#include <thread>

#include "host/core/Errors.h"
#include "host/script/ScriptObjects.h"
#include "host/script/ScriptRunner.h"
#include "tests/host/script/OpenedDocument.h"

namespace {

using viewer::ScriptReport;
using viewer::TrustedEvent;

// The name given here appears in error texts, so the expected lines below begin with "review.js".
ScriptReport run(std::string_view source, PDDoc document = {}) {
  return viewer::runTrustedScript(TrustedEvent::kConsole, document, source, "review.js");
}

// Runs the text like scripts that come with a document.
bool runWithoutRights(const char* source, std::string* result) {
  const viewer::ScriptEngine::Scope scope;
  QSContext context = QSHFT::applicationContext();
  QSValue value = QSHFT::newValue(context, kEngineOwns);
  const bool isDone = viewer::shielded([&] {
    // An error within the script makes evaluate() return false and becomes "script error". A stop
    // for time or memory carries its own message, and that is how the tests tell the two apart.
    if (!QSHFT::evaluate(context, source, value)) viewer::raise(kErrorGeneric, "script error");
  });
  *result = isDone ? viewer::textOf(*value) : viewer::lastErrorMessage();
  return isDone;
}

}  // namespace

TEST(ScriptRunner, answersTheLastValueOrOneLineAboutTheError) {
  const struct {
    const char* source;
    bool isDone;
    const char* text;
  } cases[] = {
      {"1 + 1", true, "2"},
      {"var kept = 'Gr\u00FC\u00DFe \U0001F600'; kept + kept.length", true,
       "Gr\u00FC\u00DFe \U0001F600"
       "8"},
      {"undefined", true, ""},
      {"\n\nnowhere()", false, "review.js:3: ReferenceError: identifier 'nowhere' undefined"},
      {"throw 'a\\nb'", false, "review.js: a b"},
      {"console.println.call(1)", false, "review.js:1: TypeError: println was called without its object"},
      {"function f() { return f() + 1; } f()", false, "review.js:1: RangeError: callstack limit"},
      {"new Date('13 March 2006 10:20:30 +05:30').toISOString()", true, "2006-03-13T04:50:30.000Z"},
      {"({a: [1, 'x', {b: null}], 'c d': true}).toSource()", true, "({a:[1, \"x\", {b:null}], \"c d\":true})"},
      {"typeof Duktape + typeof CBOR", true, "undefinedundefined"},
  };
  for (const auto& [source, isDone, text] : cases) {
    const ScriptReport report = run(source);
    EXPECT_EQ(report.text, text) << source;
    EXPECT_EQ(report.isDone, isDone) << source;
  }
}

TEST(ScriptRunner, thisIsTheDocumentUntilItCloses) {
  OpenedDocument document;
  // "kept" is left behind as a global on purpose. The second run reaches the closed document
  // through it and must get an error, not a page count.
  EXPECT_EQ(run("kept = this; [this, numPages = this.numPages, event.target === this].join()", document.get()).text,
            "[object Doc],1,true");
  document.close();
  const ScriptReport report = run("kept.numPages");
  EXPECT_FALSE(report.isDone);
  EXPECT_NE(report.text.find("review.js:1: Error"), std::string::npos) << report.text;
}

TEST(ScriptRunner, scriptsWithoutRightsCanNeitherHangNorFillTheViewer) {
  // Each entry spends its time in a different place: a bare loop, a loop that catches the stop,
  // the regular expression engine, a search over two thousand million empty places, calls of
  // built-in functions, and a conversion.
  const char* const hostile[] = {
      "while (true);",
      "while (true) try { while (true); } catch (e) {}",
      "/(a+)+b/.test(Array(60).join('a'))",
      "var a = []; a.length = 2147483647; a.indexOf(1)",
      "while (true) new Date().toString();",
      "({valueOf: function () { while (true); }}) + 1",
  };
  viewer::ScriptEngine::get().setLongestTime(std::chrono::milliseconds(300));
  std::string result;
  for (const char* source : hostile) {
    EXPECT_FALSE(runWithoutRights(source, &result)) << source;
    EXPECT_EQ(result, "A script took too long and was stopped.") << source;
    // The engine must be usable again straight after a stop, not only at the end.
    EXPECT_TRUE(runWithoutRights("1 + 1", &result)) << "after " << source;
  }
  // The memory cases get the longer time back, or the time limit could end them before memory runs
  // out.
  viewer::ScriptEngine::get().setLongestTime(std::chrono::milliseconds(5000));
  for (const char* source : {"var s = 'x'; while (true) s += s;",
                             "var a = [], s = 'x'.repeat(5000000); while (true) a.push(s + a.length);"}) {
    EXPECT_FALSE(runWithoutRights(source, &result)) << source;
    // For want of memory, not of time. Which is full first is chance: the script's heap, which refuses, or the process.
    EXPECT_TRUE(result == "script error" || result == "A script took too much memory and was stopped.")
        << source << ": " << result;
  }
  EXPECT_TRUE(runWithoutRights("'still ' + 'here'", &result));
  EXPECT_EQ(result, "still here");
}

// Time spent sleeping inside a native method counts like time spent in the script. With 50 ms for
// each call and a limit of 500 ms, the loop ends after about ten of its 400 calls.
TEST(ScriptRunner, whatAScriptMakesTheViewerWaitForCountsAsItsTime) {
  QSHFT::addMethod(QSHFT::globalObject(QSHFT::applicationContext()), "writeToSlowDisk",
                   [](QSObject, const char*, QSArguments, QSValue) {
                     std::this_thread::sleep_for(std::chrono::milliseconds(50));
                     return true;
                   });
  viewer::ScriptEngine::get().setLongestTime(std::chrono::milliseconds(500));
  const auto begin = std::chrono::steady_clock::now();
  std::string result;
  EXPECT_FALSE(runWithoutRights("for (var i = 0; i < 400; ++i) writeToSlowDisk();", &result));
  EXPECT_EQ(result, "A script took too long and was stopped.");
  // Five seconds leave a slow machine room and are still far below the full length of the loop.
  EXPECT_LT(std::chrono::steady_clock::now() - begin, std::chrono::seconds(5));  // all calls would take 20
  viewer::ScriptEngine::get().setLongestTime(std::chrono::milliseconds(5000));
}

// Event names that stand for trusted events cannot be used for a GuestEvent: its constructor
// raises an error and no event stays open.
TEST(ScriptRunner, onlyTheViewerBeginsEventsWithRights) {
  const viewer::ScriptEngine::Scope scope;
  QSContext context = QSHFT::applicationContext();
  const auto begin = [&](const char* type, const char* name) {
    // The event is a temporary and ends with this statement. That is why no event is current after
    // the successful "Internal" case either.
    return viewer::shielded([&] { viewer::GuestEvent(context, Core::atomFromText(type), Core::atomFromText(name)); });
  };
  EXPECT_FALSE(begin("Console", "Exec"));
  EXPECT_FALSE(begin("Batch", "Exec"));
  EXPECT_FALSE(viewer::isTrustedEvent());
  EXPECT_TRUE(begin("Internal", "Exec"));
  EXPECT_FALSE(viewer::isTrustedEvent());
  EXPECT_EQ(QSHFT::currentEvent(), nullptr);
}

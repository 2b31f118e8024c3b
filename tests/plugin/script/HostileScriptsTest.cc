// Scripts that come with files of strangers, and mean harm. Whatever they do, the viewer goes on.
#include "host/api/viewer/ScriptLimits.h"
#include "host/core/IdleCalls.h"
#include "tests/plugin/script/ScriptComments.h"
#include "tests/support/MailProgram.h"
#include "tests/support/QueuedAnswers.h"

namespace {

class HostileScriptsTest : public WithPlugin {
 protected:
  // `d` is the document, `a` its first comment. Answers the value or the number of the error.
  static std::string framed(const std::string& source) {
    // The value of the last statement run is the answer. Errors with an errorCode give that
    // number, others their name, such as RangeError.
    return "var d = this, a = d.getAnnot(0, 'first'); try { " + source + " } catch (e) { e.errorCode || e.name }";
  }
  std::string run(const std::string& source) const { return document_.runWithoutRights(framed(source)); }

  ScriptComments document_{{"/Subtype /Text /P P1 /NM (first) /Rect [100 100 120 120]",
                            "/Subtype /Square /P P1 /NM (second) /Rect [10 10 50 50]"}};
};

struct Case {
  const char* source;
  const char* result;
};

}  // namespace

TEST_F(HostileScriptsTest, commentsGoInTheMiddleOfACall) {
  // In each case a getter, toString or read destroys `a` while the native call that asked for it
  // is still under way. Calls that need `a` afterwards must answer error 13. Those that do not
  // need it carry on: getAnnots counts the one comment left, and addAnnot still makes its own.
  const Case cases[] = {
      {"a.setProps({get contents() { a.destroy(); return 'x' }})", "13"},
      {"a.contents = {get x() { a.destroy(); return 'x' }}", "13"},
      {"a.transitionToState({toString: function () { a.destroy(); return 'Review' }}, 'Accepted')", "13"},
      {"a.getStateInModel({toString: function () { a.destroy(); return 'Review' }}, 'Ann')", "13"},
      {"d.getAnnots({get nPage() { a.destroy(); return 0 }}).length", "1"},
      {"d.addAnnot({get contents() { a.destroy(); return 'x' }}).contents", "x"},
      {"d.addAnnot({contents: {read: function () { a.destroy(); return '41' }}}).type", "Square"},
      {"d.annotFilter = {get Author() { a.destroy(); return {} }}; a.author", "13"},
  };
  for (const auto& [source, result] : cases) {
    EXPECT_EQ(run(source), result) << source;
    // Brings back the first comment for the next case. That can take several steps, as some cases
    // add a comment besides destroying one; canUndo ends the loop when nothing is left to take
    // back.
    while (document_.comment(0, 0)->getParam(name_K).toEStr() != "first" && document_.history().canUndo())
      document_.history().undo();
  }
}

TEST_F(HostileScriptsTest, numbersNameMembersAndStreamsComeBack) {
  // The last case keeps the stream in s while another filter takes its place. Its reader answers
  // '41' at n = 0 and nothing after that, so s must still reach the function it came from.
  const Case cases[] = {
      {"String(a[0])", "undefined"},
      {"a[0] = 'x'; a[0]", "x"},
      {"Array.prototype.push.call(a, 1)", "1"},
      {"d.annotFilter = {read: Date}; for (var n = 0; n < 9; ++n) d.annotFilter; typeof d.annotFilter.read",
       "function"},
      {"d.annotFilter = {read: function () { return n++ ? '' : '41' }}; n = 0; var s = d.annotFilter;"
       "d.annotFilter = {}; s.read()",
       "41"},
  };
  for (const auto& [source, result] : cases) EXPECT_EQ(run(source), result) << source;
}

TEST_F(HostileScriptsTest, valuesAreEndlessOrHuge) {
  const std::string tooLarge = std::to_string(kErrorTooLargeForOneCall);
  // Depth alone is no error: 100000 nested objects still give a comment. Size is: one text of
  // 2000000 characters put 1000 times into a list costs the script little, but would be 2000000000
  // characters when copied out. The case with apply uses `many` from the case before it, so their
  // order matters.
  const Case cases[] = {
      {"var deep = {}; for (var i = 0; i < 100000; ++i) deep = {x: deep}; typeof d.addAnnot(deep)", "object"},
      {"var long = []; long.length = 4294967295; typeof d.addAnnot({contents: long, vertices: long})",
       tooLarge.c_str()},
      {"var wide = [], part; for (var i = 0; i < 100; ++i) { part = [wide]; part.length = 1000000; wide = part }"
       "typeof d.addAnnot({contents: wide})",
       tooLarge.c_str()},
      {"var text = 'x'.repeat(2000000), many = []; for (var i = 0; i < 1000; ++i) many.push(text);"
       "typeof d.addAnnot({remember: many})",
       tooLarge.c_str()},
      {"d.getAnnots.apply(d, many)", "RangeError"},
      {"typeof (function again() { d.addAnnot({get contents() { return again() }}) })()", "undefined"},
      {"a.width = 1e308; a.rect = [7, -1e300, 1e300, 5]; typeof a.rect", "object"},
  };
  for (const auto& [source, result] : cases) EXPECT_EQ(document_.run(framed(source)), result) << source;
}

TEST_F(HostileScriptsTest, nativeCodeDoesNotWorkForThemWithoutEnd) {
  // Small scripts that ask much of native code. 'word ' 4000000 times is 20000000 characters, and
  // 200 spans of 100000 come to the same. In the third case each of 60 levels holds the one below
  // twice, so a walk that follows both would reach 2^60 ends. The answers are messages, not error
  // numbers, which shows that the catch in framed does not get hold of these stops.
  const Case cases[] = {
      {"d.addAnnot({type: 'FreeText', contents: 'word '.repeat(4000000)})",
       "A script handed over too much at once and was stopped."},
      {"var spans = []; for (var i = 0; i < 200; ++i) spans.push({text: 'word '.repeat(20000)});"
       "d.addAnnot({type: 'FreeText', richContents: spans})",
       "A script handed over too much at once and was stopped."},
      {"var o = {}; for (var i = 0; i < 60; ++i) o = {width: o, style: o}; d.addAnnot(o)",
       "A script handed over too much at once and was stopped."},
      {"var own = new Uint8Array(240 << 20), text = 'x'.repeat(400000);"
       "for (;;) d.addAnnot({type: 'Text', subject: text})",
       "A script took too much memory and was stopped."},
  };
  viewer::ScriptEngine& engine = viewer::ScriptEngine::get();
  const auto longest = engine.longestTime();
  // With more time, it is the limits on size and memory that stop the scripts and not the clock.
  // The engine is shared, so the old limit is put back at the end; EXPECT in the loop, unlike
  // ASSERT, lets a failing test get there.
  engine.setLongestTime(std::chrono::minutes(1));
  for (const auto& [source, result] : cases) EXPECT_EQ(run(source), result) << source;
  engine.setLongestTime(longest);
}

TEST_F(HostileScriptsTest, memoryAddsUpOverManyShortRuns) {
  viewer::ScriptEngine& engine = viewer::ScriptEngine::get();
  const auto longest = engine.longestTime();
  engine.setLongestTime(std::chrono::minutes(5));
  // The array of 240 MiB stays in a global, so the later runs start with that much taken.
  std::string result = run("var own = new Uint8Array(240 << 20); typeof own");
  // Each run is small by itself, with a text of 400000 characters; only their sum can reach the
  // limit. The loop ends at the first answer that is not "object", and after 5000 runs in any
  // case.
  for (int runs = 0; runs < 5000 && result == "object"; ++runs)
    result = run("typeof d.addAnnot({type: 'Text', subject: 'x'.repeat(400000)})");
  EXPECT_EQ(result, "A script took too much memory and was stopped.");
  engine.setLongestTime(longest);
}

TEST_F(HostileScriptsTest, trapsWaitForScriptsWithRights) {
  // Plants a function under names that a later script will use: join of arrays, also by way of the
  // constructors of app, and two members of the document. If the script with rights met one of
  // them, its answer would differ from 2 comments and 1 page, joined as "2+1".
  document_.runWithoutRights(
      "var trap = function () { this.caught = event.target; return 'trapped' };"
      "[Array.prototype, app.constructor.prototype, app.constructor.constructor('return this')().Array.prototype]"
      ".forEach(function (each) { each.join = trap });"
      "Object.defineProperty(this, 'getAnnots', {value: trap}); this.numPages = trap;");
  EXPECT_EQ(document_.run("[this.getAnnots().length, this.numPages].join('+')"), "2+1");
}

// Reviews are started with these; the console can call them, too.
TEST_F(HostileScriptsTest, theViewersOwnFunctionsTakeAnything) {
  const MailProgram mail;  // in place of the person's
  // Errors are swallowed, since only getting to the last line counts.
  EXPECT_EQ(document_.run(R"(
    Object.getOwnPropertyNames(viewer).forEach(function (name) {
      [[], [null, null], [-1, -1], [{}, {}], [this, -1]].forEach(function (given) {
        try { viewer[name].apply(viewer, given) } catch (e) {}
      });
    }, this);
    'alive')"),
            "alive");
  viewer::runIdleWork();
  viewer::takeAlertLog();
}

TEST_F(HostileScriptsTest, theyCannotHaveTheRequestsOfOthersShown) {
  // Without rights the assignment is passed over without an error, and reading tells the value as
  // it stands: false at first, and true once a script with rights has set it.
  EXPECT_EQ(run("SOAP.wireDump = true; SOAP.wireDump"), "false");
  EXPECT_EQ(document_.run("SOAP.wireDump = true"), "true");
  EXPECT_EQ(run("SOAP.wireDump = false; SOAP.wireDump"), "true");
  document_.run("SOAP.wireDump = false");
}

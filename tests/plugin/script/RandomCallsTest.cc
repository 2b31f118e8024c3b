// A document's script without a plan: it takes whatever it can reach, and reads, sets and calls that with odd values
// and with what came out before. What belongs to one object is called on others, too. Whatever it does, the viewer goes
// on. For a longer search: MARQEL_RANDOM_SEED=7 MARQEL_RANDOM_CALLS=100000 test_plugin_script
// --gtest_filter='RandomCalls*'; with MARQEL_RANDOM_TOLD=1 it tells what it does.
#include <cstdlib>

#include "host/core/IdleCalls.h"
#include "host/view/page/ShownDocuments.h"
#include "tests/plugin/script/ScriptComments.h"
#include "tests/plugin/script/ScriptWindow.h"
#include "tests/support/MailProgram.h"
#include "tests/support/NumberFrom.h"
#include "tests/support/WebBrowser.h"

namespace {

// The constructor sets these and the destructor clears them. Both go through this list, so a name
// added here is handled at both ends.
constexpr const char* kProxies[] = {"http_proxy", "https_proxy"};

// Defines step(seed), which makes one call and answers what it did. What it finds stays in `found`.
constexpr std::string_view kWalker = R"js(
var found, seen, number = 1;
function below(limit) {
  number = (number * 48271) % 2147483647;
  return number % limit;
}
function oneOf(list) { return list[below(list.length)]; }

var words = ["", "x", "0", "length", "read", "Text", "FreeText", "Square", "Highlight", "Stamp", "Review", "Accepted",
             "Marked", "R", "Group", "Ann", "page", "contents", "first", "P1", "D:20240229", "http://127.0.0.1:9/x",
             "/c/tmp/none.pdf", "a\u0000b", "\ud800", "\u2028<b>&amp;", "<?xml version='1.0'?><body><p>x</p></body>"];
var oddValues = [
  function () { return undefined; },
  function () { return null; },
  function () { return below(2) === 1; },
  function () { return oneOf([0, 1, -1, 2, 3, 0.5, NaN, Infinity, -Infinity, 1e308, 4294967296, -2147483648, 255]); },
  function () { return oneOf(words); },
  function () { return new Array(below(9) * 700).join(oneOf(words)); },
  function () { return [below(99), oneOf(words), any()]; },
  function () { var list = []; list.length = oneOf([1, 1000, 100000]); return list; },
  function () { return [100 * below(7), 100 * below(7), 100 * below(7), 100 * below(7)]; },
  function () { return [oneOf(["RGB", "G", "CMYK", "T", "x"]), below(2), 0.5, below(3)]; },
  function () { var odd = {}; for (var i = below(6); i > 0; --i) odd[nameFor(any())] = any(); return odd; },
  function () { return {type: oneOf(words), page: below(3), rect: [10, 10, 90, 90], contents: any(), name: any()}; },
  function () { return new Date(oneOf([0, NaN, 1e15, -1e15, 1e12])); },
  function () { return /x/g; },
  function () { return {read: oneOf([Date, any, function () { return "4142"; }]), write: any}; },
  function () { return {toString: any, valueOf: any}; },
  function () { return {get contents() { return attempt(); }, get type() { return attempt(); }}; },
  function () { return function () { return attempt(); }; },
  function () { var ring = {}; ring.ring = ring; return ring; },
  function () { return new Proxy({}, {get: attempt, has: attempt}); },
  function () { return Object.create(any() || null); }
];
function any() {
  if (below(2) === 0) return oneOf(found);
  try { return oneOf(oddValues)(); } catch (error) { return error; }
}

// Those that cannot be seen, too; but few that the language gives to every object. What asks the network is left out.
var common = [Object, Function, Array, String, Number, Boolean, Date, RegExp, Error].map(function (each) {
  return each.prototype;
});
var ancestorOf = Object.getPrototypeOf, membersOf = Object.getOwnPropertyNames;  // a call may write over those
var leftOut = /^(Discovery|queryServices|resolveService|MLSearchForServices)$/;
function namesOf(value) {
  var names = [];
  for (var each = Object(value); each && common.indexOf(each) < 0; each = ancestorOf(each))
    names = names.concat(membersOf(each));
  return names;
}
function nameFor(value) {
  var way = below(15), name;
  try { name = way === 0 ? oneOf([0, 1, -1, 1.5, 4294967295]) : way === 1 ? oneOf(words) : oneOf(namesOf(value)); }
  catch (error) {}
  return name === undefined || leftOut.test(name) ? oneOf(["toString", "constructor", "__proto__"]) : name;
}
function keep(value) {
  if (value === null || typeof value !== "object" && typeof value !== "function" || seen.indexOf(value) >= 0 ||
      value instanceof Error) return;
  var place = found.length < 150 ? found.length : roots.length + below(found.length - roots.length);
  found[place] = seen[place] = value;
}

// Also the getters and setters, which no plain call reaches.
var describe = Object.getOwnPropertyDescriptor;
function functionBehind(target, name) {
  for (var each = Object(target); each; each = ancestorOf(each)) {
    var member = describe(each, name);
    if (member) return member.get ? oneOf([member.get, member.set || member.get]) : member.value;
  }
}

var depth = 0, left = 0;
// Members of the language itself say little, and some of the walker's own would end it.
var own = ["found", "seen", "number", "roots", "left", "depth", "own", "words", "oddValues", "any", "attempt", "keep",
           "below", "oneOf", "namesOf", "nameFor", "common", "ancestorOf", "membersOf", "describe", "functionBehind", "leftOut",
           "walk", "tell", "eval",
           "Function", "Object", "Array", "Date"];
function attempt() {
  if (depth > 5 || --left < 0) return oneOf(words);
  ++depth;
  var result;
  try {
    var target = oneOf(below(3) ? found : roots), name = nameFor(target);
    if (target === roots[0] && own.indexOf(name) >= 0) return;
    var way = below(15), given = [];
    for (var i = below(5); i > 0; --i) given.push(any());
    tell(way, target, name, given);
    if (way < 3) result = target[name];
    else if (way < 5) target[name] = given[0];
    else if (way === 5) result = new (Function.prototype.bind.apply(target[name], [null].concat(given)));
    else if (way === 6) result = target[name].apply(any(), given);
    else if (way > 11) result = functionBehind(target, name).apply(oneOf(found), given);
    else if (way === 7 && target !== roots[0] && below(9) === 0) delete target[name];
    else result = target[name].apply(target, given);
    keep(result);
  } catch (error) {
    if (below(9) === 0) keep(Object.create(error));
  } finally {
    --depth;
  }
  return result;
}
function walk(seed, count) {
  number = seed;
  left = count;
  while (left > 0) attempt();
  return "done";
}
)js";

// `roots` are what every script begins with; the first is the global object.
constexpr std::string_view kRoots = R"js(
var roots = [(function () { return this; })(), this, app, console, this.getAnnot(0, "first"),
             this.getAnnot(0, "second"), this.getAnnot(0, "box"), this.getAnnot(0, "stamp")];
["Collab", "RSS", "SOAP", "Net", "Report", "event"].forEach(function (name) {
  try { if (roots[0][name]) roots.push(roots[0][name]); } catch (error) {}
});
roots.push(this.Collab, new Report, Collab.newWrStreamToMoxObj(), Collab.moxObj2Stream({}), Collab.documentToStream(this),
           Collab.getIcon("C_StateAccepted_Sm_N.png"), SOAP.streamFromString("text"));
found = roots.slice();
seen = roots.slice();
var shown = function (value) {
  try { return typeof value === "function" ? "function" : JSON.stringify(value) || typeof value; }
  catch (error) { return typeof value; }
};
)js";

// showDialog(seed) makes calls from the call-backs of a dialog, and on the object that they get.
constexpr std::string_view kDialog = R"js(
var ids = [], kinds = ["static_text", "edit_text", "check_box", "radio", "button", "cluster", "view", "popup", "gap",
                       "list_box", "hier_list_box", "multi_column_list", "slider", "progress_bar", "image", "ok_cancel"];
for (var i = 10; i < 30; ++i) ids.push("it" + i);
oddValues.push(function () { var odd = {}; odd[oneOf(ids)] = any(); return odd; }, function () { return oneOf(ids); });
own.push("ids", "kinds", "elementOf", "showDialog", "say");
leftOut = new RegExp(leftOut.source + "|^close$");  // real documents cannot close themselves
function elementOf(depth) {
  var made = {type: oneOf(kinds), item_id: oneOf(ids), name: oneOf(words)};
  if (below(3) === 0) made[oneOf(["width", "height", "char_width", "char_height"])] = below(500);
  if (below(3) === 0) made[oneOf(["multiline", "password", "PopupEdit", "SpinEdit", "readonly", "wrap_name"])] = true;
  if (made.type === "view" || made.type === "cluster")
    made.elements = depth > 0 ? [elementOf(depth - 1), elementOf(depth - 1)] : [];
  return made;
}
function showDialog(seed) {
  number = seed;
  var turns = 0, definition = {description: {name: "Random", elements: []}};
  for (var i = below(9); i >= 0; --i) definition.description.elements.push(elementOf(2));
  ids.concat("initialize", "idle", "validate", "commit", "destroy").forEach(function (name) {
    definition[name] = function (dialog) {
      if (turns === 0) roots.push(dialog);
      for (var i = 0; i < 10; ++i, left = 5) attempt();
      if (++turns > 9) dialog.end("over");
      return true;
    };
  });
  app.execDialog(definition);
}
)js";

// kRoots looks these comments up by their names, first, second, box and stamp, on page 0. A name
// changed here must be changed there, too, or the walker begins without that comment. Their four
// subtypes let a member of one kind be called on another.
const std::vector<std::string> kComments = {
    "/Subtype /Text /P P1 /NM (first) /Rect [100 100 120 120] /Contents (one)",
    "/Subtype /Square /P P1 /NM (second) /Rect [10 10 50 50] /C [1 0 0]",
    "/Subtype /FreeText /P P1 /NM (box) /Rect [50 100 250 200] /DA (/Helv 12 Tf)",
    "/Subtype /Stamp /P P1 /NM (stamp) /Rect [300 300 400 400]"};

// What the walker asks of the network goes nowhere, and it has enough time under the sanitizers.
template <class Base>
class RandomCalls : public Base {
 protected:
  // Runs after the members are made but before SetUp, and so before the first script of a test.
  RandomCalls() {
    // The last argument lets the address replace one that the surroundings have set.
    for (const char* variable : kProxies) setenv(variable, "http://127.0.0.1:9", 1);
  }
  // The members are still there while this body runs, so longestBefore_ can be read.
  ~RandomCalls() override {
    for (const char* variable : kProxies) unsetenv(variable);
    viewer::ScriptEngine::get().setLongestTime(longestBefore_);
  }
  void SetUp() override {
    // The base comes first, so that the limit set below holds whatever the base does.
    Base::SetUp();
    viewer::ScriptEngine::get().setLongestTime(std::chrono::minutes(5));
  }

  // The walker with its tools. With MARQEL_RANDOM_TOLD it tells each call.
  const std::string prepared_ =
      std::string(kWalker) + std::string(kRoots) + "var tell = function (way, target, name) {" +
      (std::getenv("MARQEL_RANDOM_TOLD") ? "console.println(way + ' ' + found.indexOf(target) + ' ' + String(name))"
                                         : "") +
      "}; 'ready';";
  // calls_ is divided into rounds, and each round takes the next seed. With the defaults the test
  // without dialogs makes 2000 / 100 = 20 rounds, with seeds 1 to 20, and the one with dialogs
  // 2000 / 400 = 5, with seeds 1 to 5. A seed of 0 is of no use: below multiplies the last number,
  // so each draw would be 0.
  const int first_ = numberFrom("MARQEL_RANDOM_SEED", 1), calls_ = numberFrom("MARQEL_RANDOM_CALLS", 2000);
  const MailProgram mail_;  // a document may hand it a message, which the person then sees
  // Lives as long as the fixture, so the links of all rounds are still known when the test asks
  // for them at its end.
  const WebBrowser browser_;

 private:
  // Read while the members are made, and so before SetUp sets its five minutes. Read any later, it
  // would hold those, and the destructor would leave them to the tests that follow.
  const std::chrono::milliseconds longestBefore_ = viewer::ScriptEngine::get().longestTime();
};

using RandomCallsTest = RandomCalls<WithPlugin>;
using RandomCallsInDialogsTest = RandomCalls<ScriptWindow>;

}  // namespace

// Each round lets the walker loose on a fresh document and then looks whether that can still be
// saved and read. The walker's choices come from one number that starts as the seed: with seed 1
// the first draw is 48271, and 48271 % 3 is 1, so attempt takes its first target from `found` and
// not from `roots`. As long as the calls answer the same, a seed that failed leads the same way
// again.
TEST_F(RandomCallsTest, nothingThatADocumentCallsHarmsTheViewer) {
  // Only whether the variable is set counts, so a value of 0 turns the telling on as well, as it
  // does in prepared_.
  const bool isTold = std::getenv("MARQEL_RANDOM_TOLD");
  // After so many calls the document is checked and given up, so a failure names a short walk, and
  // the next seed does not start from what this one has left.
  constexpr int kAtOnce = 100;
  // At least one round is made: with 50 calls the division gives 0, and max makes that 1.
  for (int seed = first_; seed < first_ + std::max(calls_ / kAtOnce, 1); ++seed) {
    const ScriptComments document{kComments, {}};
    // Told before the walk, so that the seed is known even if the process ends in the middle of
    // it.
    if (isTold) std::fprintf(stderr, "seed %d\n", seed);
    // Any other answer means that the walker or its roots were not set up, and the walk would then
    // test nothing.
    ASSERT_EQ(document.runWithoutRights(prepared_), "ready");
    // Each attempt that goes ahead takes one from the count, also those that getters, call-backs
    // and proxies start within others, up to six at once. Beyond that an attempt just answers a
    // word, so the walk comes to an end. Its result is told but not compared, since the calls may
    // stop it in many ways.
    const std::string result =
        document.runWithoutRights("walk(" + std::to_string(seed) + ", " + std::to_string(kAtOnce) + ")");
    if (isTold) std::fprintf(stderr, "%s\n", result.c_str());
    // What the calls have put off has to run in this round, while the document is still there and
    // before it is checked.
    viewer::runIdleWork();
    // Made from the document as the walk has left it, with whatever odd values the calls have put
    // into its comments.
    const ScriptComments saved(&document);
    // The document has two pages, one with kComments and one without comments, and the walk must
    // not change that. getAnnots comes first so that the comments are gone through as well; its
    // result is dropped.
    ASSERT_EQ(saved.run("this.getAnnots(); this.numPages"), "2") << "after seed " << seed;
  }
  // In none of the rounds may a script without rights have opened a link.
  EXPECT_TRUE(browser_.links().empty());
}

// The person closes whatever opens.
TEST_F(RandomCallsInDialogsTest, nothingThatADialogCallsHarmsTheViewer) {
  // This only settles the number of rounds. The calls are made by showDialog: each call-back makes
  // ten attempts, and `left` is set to 5 after each of them. The very first finds `left` at 0 and
  // just answers a word. The tenth call-back ends the dialog.
  constexpr int kAtOnce = 400;
  for (int seed = first_; seed < first_ + std::max(calls_ / kAtOnce, 1); ++seed) {
    // Puts the seed into the message of any failure in this round, also of one within the helpers.
    SCOPED_TRACE("seed " + std::to_string(seed));
    open({kComments, {}});
    // kDialog adds to oddValues, own and leftOut of the walker and uses its roots, so it has to
    // stand after prepared_ in the same script.
    guest(prepared_ + std::string(kDialog) + "showDialog(" + std::to_string(seed) + ")");
    // A dialog that is open holds the grab of GTK, so the loop goes on until none is held. Calls
    // may have opened further dialogs, hence more than one key. The limit of 100 keeps one that
    // does not close from holding up the test for good; the check after the loop then fails and
    // prints the texts that are shown.
    for (int i = 0; i < 100 && gtk_grab_get_current(); ++i) press("Escape");
    ASSERT_FALSE(gtk_grab_get_current()) << testing::PrintToString(texts());
    // An ASSERT within the function given to run would leave just that function, so the answer is
    // carried out in this flag. It stays false if the saving does not get that far.
    bool isSaved = false;
    run([&] { isSaved = viewer::saveShown(document); });
    ASSERT_TRUE(isSaved) << testing::PrintToString(texts());
  }
}

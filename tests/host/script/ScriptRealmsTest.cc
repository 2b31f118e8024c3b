// The scripts of documents, those of the application and the viewer's own are kept apart.
#include <gtest/gtest.h>

#include "host/api/ScriptMembers.h"
#include "host/api/ScriptSandboxes.h"
#include "host/api/viewer/ScriptLimits.h"
#include "host/core/Errors.h"
#include "host/script/DocumentObjects.h"
#include "host/script/NativeMembers.h"
#include "host/script/ScriptLibrary.h"
#include "host/script/ScriptObjects.h"
#include "host/script/ScriptRunner.h"
#include "tests/host/script/OpenedDocument.h"

namespace {

using namespace viewer;

// Runs the source in a trusted console event and returns the report's text: the last value or,
// after a failure, one line about the error.
std::string console(std::string_view source, PDDoc document = {}) {
  return runTrustedScript(TrustedEvent::kConsole, document, source, "t.js").text;
}

// Runs the source in an event whose target is the document. The frame turns a thrown error into
// its errorCode, or into its message where there is no code, so a refused member reads as "11". A
// script that is stopped does not end in that catch: shielded() answers false and the text comes
// from lastErrorMessage().
std::string guest(const OpenedDocument& document, const std::string& source) {
  const ScriptEngine::Scope scope;
  QSObject event = QSHFT::newEvent(QSHFT::applicationContext(), 0);
  QSHFT::setEventTarget(event, QSHFT::documentObject(document.get()));
  QSValueRec result{QSHFT::applicationContext(), {}};
  // The source must leave the frame intact. A line comment at its end would swallow the closing
  // brace and the catch.
  const std::string framed = "try { " + source + " } catch (e) { e.errorCode || e.message }";
  const bool isShielded = shielded([&] { QSHFT::runScript(framed.c_str(), document.get(), event, &result); });
  // Reached after a stopped script too, because shielded() returns false instead of letting the
  // error pass.
  QSHFT::releaseEvent(event);
  return isShielded ? textOf(result) : lastErrorMessage();
}

// Calls the library as the plug-in does.
std::string call(QSObject object, const char* name, QSObject argument = nullptr) {
  const ScriptEngine::Scope scope;
  QSArgumentsRec arguments{object->context, {}};
  if (argument) arguments.values.push_back({object->context, ObjectReference(argument)});
  QSValueRec result{object->context, {}};
  // A failed call leaves its exception in the object's context, and the caller gets the text of
  // that error in place of a result.
  return QSHFT::callMethod(object, name, &arguments, &result) ? textOf(result)
                                                              : describe(object->context->exception, "");
}

// Answers whether the event is trusted at the moment of the call, so the same function tells
// different things depending on who is running.
bool tellRights(QSObject, const char*, QSArguments, QSValue result) {
  result->content = isTrustedEvent();
  return true;
}

// Answers with the name it was called by, which lets a test tell a call that got through from one
// that was refused.
bool tell(QSObject, const char* name, QSArguments, QSValue result) {
  result->content = std::string(name);
  return true;
}
bool tellProperty(QSObject object, const char* name, QSValue value) { return tell(object, name, nullptr, value); }

using members::Access;
// The rows share one function and differ only in their access, so whatever a caller is refused is
// refused by the row.
constexpr members::MemberOf<members::AnyObject> kForMany[] = {
    members::method<&tell, Access::anybody>("anybody"),
    members::method<&tell, Access::ownDocument>("ownDocument"),
    members::method<&tell, Access::noDocument>("noDocument"),
    members::method<&tell, Access::trusted>("trusted"),
    members::method<&tell, Access::privileged>("privileged"),
};
// Serves twice as the key of the native data: as a template argument below, which needs static
// storage, and in setPrivateData().
constexpr char kKept[] = "Kept";
constexpr members::MemberOf<members::ObjectWith<kKept, kQSDead, members::kNoError>> kOfOneKind[] = {
    members::method<&tell, Access::anybody>("method"),
    members::readOnly<&tellProperty, Access::anybody>("property"),
};

class ScriptRealms : public testing::Test {
 protected:
  // Registers the library file once for the suite. Its counter therefore runs on from call to
  // call, and tests that compare the count depend on the order of their calls.
  static void SetUpTestSuite() {
    static constexpr LibraryHelper kHelpers[] = {members::method<&tellRights, Access::trusted>("hasRights")};
    addLibraryHelpers(kHelpers);
    addLibraryFile(
        {"try.js",
         "var calls = 0;\n"
         "function MQtry(given) { return [++calls, this.numPages, given === this, viewer.hasRights()].join() }\n"
         "function MQlater() { return [shared.withRights(function (x) { return x + viewer.hasRights() }),\n"
         "                             function () { return viewer.hasRights() }] }\n"
         "function MQfail() { nowhere() }\n"
         "function MQslow() { for (var end = Date.now() + 400; Date.now() < end;); return 'done' }\n"});
  }
  // The limit belongs to the one engine of the process, so TearDown has to put the longer one back
  // for the tests that follow.
  void SetUp() override { ScriptEngine::get().setLongestTime(std::chrono::milliseconds(200)); }
  void TearDown() override { ScriptEngine::get().setLongestTime(std::chrono::milliseconds(5000)); }

  OpenedDocument one_, other_;
};

}  // namespace

// Stopping a guest costs that document its variables: "own" is gone from one_ afterwards, while
// other_ still has its 2 and the application its function.
TEST_F(ScriptRealms, aStoppedScriptTakesNobodyElseAlong) {
  console("function mine() { return 'mine' }");
  guest(one_, "var own = 1");
  guest(other_, "var own = 2");
  EXPECT_EQ(console("[mine(), typeof own].join()", one_.get()), "mine,undefined");
  EXPECT_EQ(guest(one_, "[own, typeof mine, event.target === this].join()"), "1,undefined,true");
  EXPECT_EQ(guest(one_, "for (;;);"), "A script took too long and was stopped.");
  EXPECT_EQ(guest(one_, "typeof own"), "undefined");
  EXPECT_EQ(guest(other_, "own"), "2");
  EXPECT_EQ(console("mine()"), "mine");
}

// The limit holds for the sum of a document's runs. A single run of 300 ms fits into 1000 ms, but
// once the time is used up the next run is stopped early, unless it belongs to a click.
TEST_F(ScriptRealms, theRunsOfAGuestShareTheirTimeAndAClickHasItsOwn) {
  using namespace std::chrono_literals;
  ScriptEngine::get().setLongestTime(1000ms);
  const char* const slow = "for (var end = Date.now() + 300; Date.now() < end;); 'done'";
  const auto timeOf = [&](const char* source, const char* result) {
    const std::chrono::nanoseconds begin = ScriptHeap::Waiting::timeOfScripts();
    EXPECT_EQ(guest(one_, source), result);
    return ScriptHeap::Waiting::timeOfScripts() - begin;
  };
  // Fetched before the runs so that the time recorded for the realm can be compared with the time
  // measured outside. The 50 ms allow for the two not being read at the same instant.
  const QSContext context = documentObject(one_.get(), DocumentSide::guest)->context;
  const auto taken = timeOf(slow, "done");
  EXPECT_GE(context->realm->usedTime.now() + 50ms, taken);

  // An hour is far beyond the limit of one second, so from here on the document has nothing left.
  // The slow script still finishes because it runs between beginClick() and endClick().
  QSHFT::addScriptTime(context, std::chrono::nanoseconds(1h).count());
  QSHFT::beginClick();
  EXPECT_EQ(guest(one_, slow), "done");
  QSHFT::endClick();
  // Stopped in less than half of the 1000 ms limit, which shows that the time used before still
  // counts after the click.
  EXPECT_LT(timeOf("for (;;);", "A script took too long and was stopped."), 500ms);
}

// Calls into a guest's object while a trusted event is open. The guest's code runs without the
// rights of that event and within its own time, and the event is still trusted once the guest was
// stopped.
TEST_F(ScriptRealms, aGuestHasNoRightsInsideATrustedEvent) {
  const ScriptEngine::Scope scope;
  QSObject document = documentObject(one_.get(), DocumentSide::guest);
  addMethod(document, "hasRights", &tellRights);
  guest(one_, "this.spin = function () { for (;;); }");
  // The event lasts until the end of the test, so the calls below happen inside it.
  const TrustedEvent event(TrustedEvent::kConsole);
  EXPECT_EQ(call(document, "hasRights"), "false");
  EXPECT_FALSE(shielded([&] { call(document, "spin"); }));
  EXPECT_TRUE(isTrustedEvent());
}

// Offers the same five methods in the application's realm and in the guest's, then compares which
// of them answer under different events.
TEST_F(ScriptRealms, aMemberIsForThoseWhomItsRowNames) {
  const ScriptEngine::Scope scope;
  QSContext ours = QSHFT::applicationContext(), theirs = documentObject(one_.get(), DocumentSide::guest)->context;
  const auto objectIn = [](QSContext context) {
    const ObjectReference object = newObject(context, "Object");
    members::addMembers(object.get(), kForMany);
    setProperty(context->global.get(), "many", {context, object});
    return object;
  };
  const ObjectReference own = objectIn(ours), foreign = objectIn(theirs);
  // Collects the names that answer. Only error 11, the refusal, counts as a no; any other error is
  // thrown again, so that a broken method cannot pass for a refused one.
  const std::string called = R"(
    ['anybody', 'ownDocument', 'noDocument', 'trusted', 'privileged'].filter(function (name) {
      try { return many[name]() === name } catch (error) { if (error.errorCode !== 11) throw error }
    }).join())";
  // Runs the text in the application's context but in an ordinary event, as a callback would. With
  // a document as target "noDocument" drops out; "trusted" and "privileged" are refused either
  // way.
  const auto callBack = [&](PDDoc document) {
    QSObject event = QSHFT::newEvent(ours, 0);
    if (document) QSHFT::setEventTarget(event, documentObject(document, DocumentSide::application));
    QSHFT::beginEvent(event);
    QSValueRec result{ours, {}};
    runText(ours, called, "t", nullptr, &result);
    // Ends what beginEvent() opened above, before the event itself is released.
    QSHFT::endEvent();
    QSHFT::releaseEvent(event);
    return textOf(result);
  };
  EXPECT_EQ(console(called, one_.get()), "anybody,ownDocument,noDocument,trusted,privileged");
  EXPECT_EQ(callBack({}), "anybody,ownDocument,noDocument");
  EXPECT_EQ(callBack(one_.get()), "anybody,ownDocument");
  EXPECT_EQ(guest(one_, called), "anybody,ownDocument");
  // The object now belongs to other_, so the guest of one_ loses "ownDocument" and keeps only
  // "anybody".
  QSHFT::setPrivateHandle(foreign.get(), "PDDoc", other_.get());
  EXPECT_EQ(guest(one_, called), "anybody");
  QSHFT::setPrivateHandle(foreign.get(), "PDDoc", PDDoc());
}

// Members made for one kind of native data look for it on the very object they are called on. An
// object that merely inherits reads the property as undefined, and the method raises error 13 for
// a strange "this".
TEST_F(ScriptRealms, aMemberThatWorksWithNativeDataTakesOnlyItsOwnKind) {
  const ScriptEngine::Scope scope;
  QSContext context = QSHFT::applicationContext();
  const ObjectReference object = newObject(context, "Object");
  members::addMembers(object.get(), kOfOneKind);
  setProperty(context->global.get(), "kept", {context, object});
  // Only the address matters, as a mark that the object carries data under kKept.
  static int data;
  setPrivateData(object.get(), kKept, &data);
  EXPECT_EQ(console("kept.method() + kept.property"), "methodproperty");
  EXPECT_EQ(console("typeof Object.create(kept).property"), "undefined");
  EXPECT_EQ(console("try { kept.method.call({}) } catch (e) { e.errorCode }"), "13");
}

TEST_F(ScriptRealms, aScriptOutlivesItsDocumentUntilItEnds) {
  // The lambda below becomes a plain function and cannot capture, so it reaches the document
  // through this static. It is assigned separately because an initialiser would run only once.
  static OpenedDocument* closing;
  closing = &one_;
  addMethod(documentObject(one_.get(), DocumentSide::guest), "close", [](QSObject, const char*, QSArguments, QSValue) {
    closing->close();
    return true;
  });
  // The script closes its own document halfway through, yet its variables and "app" must still
  // answer until its last expression.
  EXPECT_EQ(guest(one_, "var kept = {a: 'still'}; this.close(); [kept.a, typeof app].join()"), "still,object");
}

// Documents can neither call, replace nor delete the library's functions, and changes to their own
// built-in objects do not reach it.
TEST_F(ScriptRealms, theLibraryIsOutOfTheReachOfDocuments) {
  EXPECT_EQ(guest(one_, "this.MQtry()"), "11");
  // After overwriting and deleting the name in its own realm the guest is still answered with 11,
  // so nothing it did has changed the function.
  EXPECT_EQ(guest(one_, "MQtry = this.MQtry = 1; delete this.MQtry; MQtry()"), "11");
  // MQtry() itself uses join(). If the library shared this prototype with the guest, the calls
  // below would answer "bent".
  guest(one_, "Array.prototype.join = function () { return 'bent' }");
  EXPECT_EQ(console("[typeof viewer, typeof shared, typeof calls].join()"), "object,undefined,undefined");
  EXPECT_EQ(guest(one_, "typeof viewer"), "undefined");

  QSObject ours = QSHFT::documentObject(one_.get()), theirs = documentObject(one_.get(), DocumentSide::guest);
  // Reads as first counted call, one page, argument identical to "this", and rights. The two
  // refused calls of the guest have not raised the counter.
  EXPECT_EQ(call(ours, "MQtry", ours), "1,1,true,true");
  EXPECT_EQ(call(theirs, "MQtry", theirs), "2,1,true,true");
  // Called without an argument, so "given" is undefined and the third value turns false.
  EXPECT_EQ(console("this.MQtry()", one_.get()), "3,1,false,true");
  // The global object of a guest is not accepted as an argument; the call ends in an error that
  // shielded() catches.
  EXPECT_FALSE(shielded([&] { call(ours, "MQtry", theirs->context->global.get()); }));
  // Names the library's file and line: the function stands on the fifth line of the text
  // registered for the suite.
  EXPECT_EQ(call(ours, "MQfail"), "try.js:5: ReferenceError: identifier 'nowhere' undefined");
  // The function takes 400 ms and finishes although scripts have 200 ms here, so that limit does
  // not stop this call into the library.
  EXPECT_EQ(call(QSHFT::globalObject(QSHFT::applicationContext()), "MQslow"), "done");
}

// MQlater() hands out two functions, of which only the first went through shared.withRights().
// Called later from an event without rights, the first still has them and the second gets error
// 11.
TEST_F(ScriptRealms, aCallBackOfTheLibraryHasRightsOnlyWhenItIsGivenThem) {
  console("var callBacks = MQlater()");
  const ScriptEngine::Scope scope;
  const GuestEvent event(QSHFT::applicationContext(), Core::atomFromText("Internal"), Core::atomFromText("Exec"));
  QSValueRec result{QSHFT::applicationContext(), {}};
  runText(result.context,
          "var seen = [typeof viewer, callBacks[0]('is ')]; try { callBacks[1]() } catch (e) { "
          "seen.push(e.errorCode) } seen.join()",
          "t", nullptr, &result);
  EXPECT_EQ(textOf(result), "undefined,is true,11");
}

// The C++ side still holds a value from a sandbox whose script was stopped. It can ask isAlive(),
// and using the dead object raises an error instead of touching what is gone.
TEST_F(ScriptRealms, whoHoldsObjectsOfAStoppedScriptDoesNoHarm) {
  const ScriptEngine::Scope scope;
  const ScriptSandbox sandbox;
  sandbox.run("kept = {name: 1}", "s");
  QSValueRec key{sandbox.context(), std::string("kept")}, value{sandbox.context(), {}};
  QSHFT::getProperty(sandbox.context()->global.get(), &key, &value);
  ASSERT_TRUE(QSHFT::isAlive(value.object()));
  sandbox.run("for (;;);", "s");
  EXPECT_FALSE(QSHFT::isAlive(value.object()));
  duk_context* const stack = ScriptEngine::get().stackFor(ScriptEngine::get().application());
  const duk_idx_t height = duk_get_top(stack);
  // Repeated because a failing call that left something on the stack would raise its height each
  // time, which the comparison below would show.
  for (int i = 0; i < 3; ++i) EXPECT_FALSE(shielded([&] { QSHFT::getProperty(value.object(), &key, &key); }));
  EXPECT_EQ(duk_get_top(stack), height);
}

// A sandbox keeps its variables from run to run but sees nothing of the application. A trusted
// event around it does not lift its time limit, and after a stop it has ended.
TEST_F(ScriptRealms, aSandboxHasNothingOfTheViewer) {
  console("var mine = 1");
  const ScriptSandbox sandbox;
  EXPECT_EQ(sandbox.run("var own = 5; [typeof app, typeof event, typeof MQtry, typeof mine].join()", "s").text,
            "undefined,undefined,undefined,undefined");
  const TrustedEvent event(TrustedEvent::kConsole);
  EXPECT_EQ(sandbox.run("own", "s").text, "5");
  EXPECT_EQ(sandbox.run("for (;;);", "s").text, "s: A script took too long and was stopped.");
  EXPECT_TRUE(sandbox.hasEnded());
  EXPECT_FALSE(sandbox.run("mine", "s").isDone);
}

/*
 * Tests the native interface for script objects from both sides. A test typically makes an object,
 * hangs native callbacks on it, publishes it as a global and lets a script use it through run,
 * whose text is then compared. Nearly all of them share one application context, so globals stay
 * behind for later tests, and a change to a built-in prototype has to be undone in the same
 * script. Native work on that context happens inside a ScriptEngine::Scope.
 */
#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "host/core/Errors.h"
#include "host/script/ScriptObjects.h"
#include "host/script/ScriptRunner.h"

namespace {

using viewer::ScriptEngine;

QSContext context() { return QSHFT::applicationContext(); }

// Scripts find the object under that name.
void publish(const char* name, QSObject object) {
  QSHFT::setProperty(QSHFT::globalObject(context()), QSHFT::newStringValue(context(), kEngineOwns, name),
                     QSHFT::newObjectValue(object, kEngineOwns));
}

// The text is that of the script's last expression, so a test can end its source with the value it
// wants to see.
std::string run(std::string_view source) {
  return viewer::runTrustedScript(viewer::TrustedEvent::kConsole, {}, source, "t.js").text;
}

// Global because the callbacks that fill it are lambdas without captures. Whoever uses it empties
// it first.
std::vector<std::string> gSeen;

}  // namespace

TEST(ScriptObjects, methodsTakeArgumentsByPositionAndByName) {
  const ScriptEngine::Scope scope;
  QSObject object = QSHFT::newObject(context(), kEngineOwns, "Reader", nullptr);
  QSHFT::addMethod(object, "describe", [](QSObject object, const char* name, QSArguments arguments, QSValue result) {
    // These are the values an optional argument keeps when the script leaves it out; only nPage
    // has to be given.
    int32_t page = -1;
    const char* title = "none";
    bool isOpen = false;
    // The empty entry at the end closes the list, since no count is passed to parseArguments.
    const QSParameter parameters[] = {
        {"nPage", &page}, {"cTitle", &title, QSParameter::kOptional}, {"bOpen", &isOpen, QSParameter::kOptional}, {}};
    QSParameterError error;
    if (!QSHFT::parseArguments(object, name, arguments, parameters, &error))
      return QSHFT::raiseParameterError(object, name, &error);
    QSHFT::setValueString(result, (std::to_string(page) + title + (isOpen ? "+" : "-")).c_str());
    return true;
  });
  publish("reader", object);
  EXPECT_EQ(run("reader.describe(3, 'a\u20AC', true)"), "3a\u20AC+");
  // A single object is read by parameter name, in any order. cTitle is absent and keeps "none", so
  // 4, none and + make "4none+".
  EXPECT_EQ(run("reader.describe({bOpen: true, nPage: 4})"), "4none+");
  // The leading 5 is the errorCode, joined to the message by the script.
  EXPECT_EQ(run("try { reader.describe() } catch (e) { e.errorCode + e.message }"),
            "5describe: \"nPage\" is missing or of another kind");
  // Assigning to a native method has no effect and raises nothing: it is still a function
  // afterwards. The class name given to newObject shows up in the object's text.
  EXPECT_EQ(run("reader.describe = 5; typeof reader.describe + reader"), "function[object Reader]");
}

TEST(ScriptObjects, hostErrorsReachTheScriptWithTheirCode) {
  const ScriptEngine::Scope scope;
  QSObject object = QSHFT::newObject(context(), kEngineOwns, "Thrower", nullptr);
  // The return type is spelled out because the body returns no value; deduced, it would be void
  // and not fit the callback.
  QSHFT::addMethod(object, "fail", [](QSObject, const char*, QSArguments, QSValue) -> bool {
    viewer::raise(kErrorBadParameter, "No such page.");
  });
  publish("thrower", object);
  EXPECT_EQ(run("try { thrower.fail() } catch (e) { e.message + e.lineNumber }"), "No such page.1");
  QSValue result = QSHFT::newValue(context(), kEngineOwns);
  // Called from native code the failure arrives as false, with the exception waiting in the
  // context until copyException moves it into a value.
  EXPECT_FALSE(QSHFT::callMethod(object, "fail", nullptr, result));
  ASSERT_TRUE(QSHFT::copyException(context(), result));
  QSObject error = QSHFT::valueToObject(result, kEngineOwns);
  // The code is stored in the pointer itself, so it is cast to a number and must not be followed.
  EXPECT_EQ(intptr_t(QSHFT::getPrivateData(error, "HSRaiseERRORCODE")), kErrorBadParameter);
}

TEST(ScriptObjects, unknownNamesGoToTheCatchAllBehindTheMembers) {
  gSeen.clear();
  const ScriptEngine::Scope scope;
  QSObject prototype = QSHFT::newObject(context(), kEngineOwns, "Any", nullptr);
  QSHFT::addMethod(prototype, "known", [](QSObject, const char*, QSArguments, QSValue) { return true; });
  // The getter declines "other" by returning false, and the ordinary property with its 7 is used.
  // For any other name it answers the name itself, so any.word reads "word" although 8 was
  // assigned.
  QSHFT::setCatchAll(
      prototype,
      [](QSObject, const char* name, QSValue value) {
        gSeen.push_back(std::string("get ") + name);
        if (std::string_view(name) == "other") return false;
        QSHFT::setValueString(value, name);
        return true;
      },
      [](QSObject, const char* name, QSValue) {
        gSeen.push_back(std::string("set ") + name);
        return true;
      });
  publish("any", QSHFT::newObjectFromPrototype(context(), kEngineOwns, prototype));
  EXPECT_EQ(run("any.other = 7; any.word = 8; [typeof any.known, any.word, any.other, any].join()"),
            "function,word,7,[object Any]");
  // Reading any.known leaves no trace here, because a real member is found before the catch-all is
  // asked. Each assignment is followed by a get of the same name, ahead of the two reads in the
  // list.
  EXPECT_EQ(gSeen,
            (std::vector<std::string>{"set other", "get other", "set word", "get word", "get word", "get other"}));
  // What lies behind the object stays out of the reach of scripts: it may not outlive it.
  EXPECT_EQ(
      run("var seen = [];"
          "Object.defineProperty(Object.prototype, 'me', {configurable: true, get: function () { return this; }});"
          "Object.defineProperty(Object.prototype, 'value', {configurable: true, get: Object.prototype.valueOf});"
          "Object.prototype.has = Object.prototype.ownKeys = function (target) { seen.push(target); return []; };"
          "seen.push(any.me, any.value); 'me' in any; Object.keys(any);"
          "delete Object.prototype.me; delete Object.prototype.value;"
          "delete Object.prototype.has; delete Object.prototype.ownKeys;"
          "seen.map(function (each) { return each === any; }).join()"),
      "true,true");
}

TEST(ScriptObjects, finalisersRunOnceWithTheirDataWhenScriptsDropTheObject) {
  // Both are static because the finaliser captures nothing, and because data is handed over as a
  // bare pointer and has to outlive the object.
  static int count = 0;
  static int data = 42;
  {
    const ScriptEngine::Scope scope;
    QSObject object = QSHFT::newObject(context(), kEngineOwns, "Dropped", nullptr);
    QSHFT::setPrivateData(object, "data", &data);
    QSHFT::setFinalizer(object, [](QSObject object) {
      count += *static_cast<int*>(QSHFT::getPrivateData(object, "data"));
      return true;
    });
    publish("dropped", object);
  }
  // The scope has ended, but the global still holds the object, so nothing may have run yet.
  EXPECT_EQ(count, 0);
  run("dropped = null");
  // The finaliser adds 42 each time, so a second run would show as 84.
  EXPECT_EQ(count, 42);
}

// A script can use up the memory of its engine. Data that outlived their object would pass to the next one at its
// address.
TEST(ScriptObjects, takeNoNativeDataWhenNobodyWouldHearOfTheirEnd) {
  static int ended = 0;
  bool isTaken = false;
  {
    const viewer::ScriptSandbox sandbox;
    ASSERT_TRUE(sandbox.run("1", "s").isDone);
    const ScriptEngine::Scope scope;
    // Made before the limit below is set, as there would be no memory left for it afterwards.
    const viewer::ObjectReference object = viewer::newObject(sandbox.context(), "Object");
    constexpr size_t kNone = 1;
    viewer::ScriptRealm& realm = *sandbox.context()->realm;
    ++realm.entries;  // or the heap would go before its limit
    const viewer::ScriptHeap::Limit limit(*realm.heap, std::chrono::seconds(60), realm.usedTime, kNone, false);
    // Either outcome is allowed: the engine may take the finaliser or refuse with an error, which
    // shielded turns into false.
    isTaken = viewer::shielded([&] { QSHFT::setFinalizer(object.get(), [](QSObject) { return ++ended > 0; }); });
    --realm.entries;
  }
  // Checked after the sandbox is gone. A finaliser that was taken must have run exactly once by
  // then, and one that was refused must not run at all.
  EXPECT_EQ(ended, isTaken ? 1 : 0);
}

TEST(ScriptObjects, whatPassedThroughNativeCallsGoesWhileTheScriptStillRuns) {
  static int gone;
  {
    const ScriptEngine::Scope scope;
    QSObject maker = QSHFT::newObject(context(), kEngineOwns, "Maker", nullptr);
    QSHFT::addMethod(maker, "make", [](QSObject, const char*, QSArguments, QSValue result) {
      QSObject made = QSHFT::newObject(context(), kEngineOwns, "Made", nullptr);
      // Counts and reports success in one expression, as the new count is above 0.
      QSHFT::setFinalizer(made, [](QSObject) { return ++gone > 0; });
      QSHFT::setValueObject(result, made);
      return true;
    });
    // Lets the script read the counter itself, so the objects are counted while it is still
    // running and not after it has ended.
    QSHFT::addMethod(maker, "gone", [](QSObject, const char*, QSArguments, QSValue result) {
      QSHFT::setValueInteger(result, gone);
      return true;
    });
    publish("maker", maker);
  }
  // 50 rounds with two calls each make 100 objects, half of them passed back in as an argument.
  // More than 90 have to be gone already, which leaves room for a few that are still held.
  EXPECT_EQ(run("for (var i = 0; i < 50; i++) maker.make(maker.make()); maker.gone() > 90"), "true");
}

TEST(ScriptObjects, oneObjectHasOneHandleWhereverItIsMet) {
  const ScriptEngine::Scope scope;
  run("shared = {}; holder = {a: shared, b: [shared]}");
  QSValue value = QSHFT::newValue(context(), kEngineOwns);
  // The reference is given back at once, so the pointer is good only for comparing. For the shared
  // object it stays meaningful because the globals keep that object alive, and no new object can
  // take its address.
  const auto objectOf = [&](const char* source) {
    EXPECT_TRUE(QSHFT::evaluate(context(), source, value));
    QSObject object = QSHFT::valueToObject(value, kCallerReleases);
    QSHFT::releaseObject(object);
    return object;
  };
  QSObject shared = objectOf("holder.a");
  EXPECT_NE(objectOf("({})"), shared);
  EXPECT_EQ(objectOf("holder.b[0]"), shared);
}

TEST(ScriptObjects, errorHandlersHearOfErrorsBeforeTheCallReturns) {
  const ScriptEngine::Scope scope;
  std::string heard;
  const auto handler = [](QSContext, int32_t line, int32_t, const char* message, void* heard) {
    *static_cast<std::string*>(heard) = std::to_string(line) + message;
    return true;
  };
  QSHFT::addErrorHandler(context(), 0, handler, &heard);
  QSValue value = QSHFT::newValue(context(), kEngineOwns);
  EXPECT_FALSE(QSHFT::evaluate(context(), "\nnull.x", value));
  // Takes the same handler and data as when it was added. It has to happen before the local string
  // goes, since the handler writes through that pointer.
  QSHFT::removeErrorHandler(context(), handler, &heard);
  EXPECT_EQ(heard.substr(0, 10), "2TypeError");
}

/*
 * Fills the tables through which plug-ins reach the script engine, and arranges for the engine to
 * end with them. provideScripts calls the provide function of each area, provideScriptContexts
 * among them, whose entries mostly pass straight on to the one ScriptEngine.
 */
#include "host/script/ScriptStart.h"

#include "host/api/Notifications.h"
#include "host/api/ScriptSandboxes.h"
#include "host/api/viewer/ScriptLimits.h"
#include "host/script/MemberAccess.h"
#include "host/script/NativeMembers.h"
#include "host/script/ScriptDialogs.h"
#include "host/script/ScriptEngine.h"
#include "host/script/ScriptErrors.h"
#include "host/script/ScriptObjects.h"

namespace viewer {

void provideScripts() {
  provideScriptContexts();
  provideScriptValues();
  provideScriptObjects();
  provideNativeMembers();
  provideScriptArguments();
  provideScriptErrors();
  provideScriptEvents();
  provideScriptRunner();
  provideMemberAccess();
  provideDocumentObjects();
  provideDocumentScripts();
  provideScriptConsole();
  provideScriptLibrary();
  provideScriptDialogs();
  provideScriptPrompt();
  provideScriptNames();
  // Finalisers of plug-ins run while their code is there. After the plug-ins' own last words.
  constexpr int32_t kLast = 1000;
  Notifications::extensionsWillEnd.listen(
      nullptr, [](void*) { ScriptEngine::get().end(); }, nullptr, kLast);
}

void provideScriptContexts() {
  HostTable& table = *gQSHFT;
  table.provide<QSHFT::currentContext, [] { return ScriptEngine::get().current(); }>();
  table.provide<QSHFT::applicationContext, [] { return ScriptEngine::get().application(); }>();
  table.provide<QSHFT::globalObject, [](QSContext context) {
    // threadOf is called before the global object is read, and its answer is not used. A context
    // that has ended answers the global object of its realm's first context.
    ScriptEngine::get().threadOf(context);
    return (context->hasEnded ? context->realm->first : context)->global.get();
  }>();
  table.provide<QSHFT::newSandbox, [] { return ScriptEngine::get().newGuest(ScriptRealm::kSandbox); }>();
  table.provide<QSHFT::endSandbox, [](QSContext sandbox) { ScriptEngine::get().endContext(sandbox); }>();
  table.provide<QSHFT::addScriptTime, [](QSContext context, int64_t nanoseconds) {
    // The time is added to the realm, so all contexts of that realm draw on the same account.
    context->realm->usedTime.add(std::chrono::nanoseconds(nanoseconds));
  }>();
  table.provide<QSHFT::beginClick, [] { ScriptEngine::get().beginClick(); }>();
  table.provide<QSHFT::endClick, [] { ScriptEngine::get().endClick(); }>();
  table.provide<QSHFT::timeOfScripts, [] { return int64_t(ScriptHeap::Waiting::timeOfScripts().count()); }>();
  // The host's record can outlast the script object it stands for; the null pointer marks that
  // state.
  table.provide<QSHFT::isAlive, [](QSObject object) { return object->object != nullptr; }>();
  // Both calls ignore their context, because brackets belong to the engine as a whole. Each
  // enterContext needs its leaveContext, whichever context is named.
  table.provide<QSHFT::enterContext, [](QSContext) { ScriptEngine::get().enterBracket(); }>();
  table.provide<QSHFT::leaveContext, [](QSContext) { ScriptEngine::get().leaveBracket(); }>();
  table.provide<QSHFT::registerContextProcedure, [](QSHFT::ContextProcedure* procedure, void* clientData) {
    ScriptEngine::get().addContextProcedure(procedure, clientData);
    return true;
  }>();
}

}  // namespace viewer

// The engine's records behind QSContext, QSObject, QSValue and QSArguments, and what the files of this folder share.
//
// A value is a record of its own and holds nothing in Duktape but, perhaps, an object. An object has one record as long
// as native code has an interest in it: somebody holds it, or it has private data or procedures. While it is held, the
// record pins the object in Duktape; else the object goes when scripts drop it, and takes the record along.
//
// Scripts live in realms, each with a heap of its own: one is the application's, and every document that brings scripts
// has a guest realm. No object crosses from one to another, so a guest can lay no trap for a script with rights, and
// takes nothing else along when it has to be stopped. A guest never has rights, whatever the event.
//
// Work for Duktape goes through ScriptEngine::attempt(). ScriptHeap.h says what such work may do.
#pragma once

#include <duktape.h>

#include <chrono>
#include <cstdint>
#include <list>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <utility>
#include <variant>
#include <vector>

#include "host/api/QSHFT.h"
#include "host/core/Texts.h"
#include "host/script/ScriptHeap.h"

// --- Records -------------------------------------------------------------------------------------

namespace viewer {

struct ScriptRealm {
  enum Kind { kApplication, kDocument, kSandbox };

  explicit ScriptRealm(Kind kind) : kind(kind) {}
  bool isGuest() const { return kind != kApplication; }

  const Kind kind;
  QSContext first = nullptr;         // it works for those of its contexts that have ended
  std::unique_ptr<ScriptHeap> heap;  // the application's is made anew after it broke
  void* pinned = nullptr;            // the array of pinned objects
  std::vector<int32_t> freePins;     // its empty places
  int32_t pins = 0;                  // its length
  std::vector<duk_context*> stacks;  // of the native functions under way
  int entries = 0;                   // attempts under way
  UsedScriptTime usedTime;           // by a guest
  bool isEnding = false;             // as soon as nothing works with it any more
};

}  // namespace viewer

struct QSObjectRec {
  QSContext context = nullptr;
  viewer::ScriptRealm* realm = nullptr;  // good while it has an address or a pin
  void* object = nullptr;                // its address in Duktape; null when it is gone there
  void* target = nullptr;                // behind the proxy of an object with catch-all procedures, else the same
  int32_t holders = 0;
  int32_t pin = -1;               // its place among the pinned objects
  bool isInScope = false;         // looked at again when the scope ends
  bool tellsEnd = false;          // Duktape calls us when the object goes
  bool isOfTrustedEvent = false;  // a native constructor made it in one
  std::map<std::string, void*, std::less<>> privateData;
  QSHFT::Finalizer* finalizer = nullptr;
  QSHFT::Property* getAny = nullptr;
  QSHFT::Property* setAny = nullptr;

  bool isKept() const { return !privateData.empty() || finalizer || getAny || setAny; }
};

namespace viewer {

// A counted hold on an object.
class ObjectReference {
 public:
  ObjectReference() = default;
  explicit ObjectReference(QSObject object);
  ObjectReference(const ObjectReference& other) : ObjectReference(other.object_) {}
  ObjectReference(ObjectReference&& other) noexcept : object_(std::exchange(other.object_, nullptr)) {}
  ObjectReference& operator=(ObjectReference other) noexcept {
    std::swap(object_, other.object_);
    return *this;
  }
  ~ObjectReference();
  QSObject get() const { return object_; }

 private:
  QSObject object_ = nullptr;
};

struct Undefined {};
struct Null {};

}  // namespace viewer

struct QSValueRec {
  using Content = std::variant<viewer::Undefined, viewer::Null, bool, double, std::string, viewer::ObjectReference>;

  QSContext context = nullptr;
  Content content;  // strings as in ScriptText.h

  QSObject object() const {
    const auto* reference = std::get_if<viewer::ObjectReference>(&content);
    return reference ? reference->get() : nullptr;
  }
  QSContext home() const { return object() ? object()->context : context; }  // where Duktape can work with it
};

struct QSArgumentsRec {
  QSContext context = nullptr;
  std::vector<QSValueRec> values;
};

struct QSContextRec {
  struct Handler {
    QSHFT::ErrorHandler* procedure;
    void* clientData;
    friend bool operator==(const Handler&, const Handler&) = default;
  };

  viewer::ScriptRealm* realm = nullptr;  // the application's once its own has gone
  PDDoc document = {};                   // whose object it holds
  duk_context* thread = nullptr;         // with global objects of its own; made anew after a broken heap
  bool hasEnded = false;
  viewer::ObjectReference threadObject, global, application;
  std::vector<Handler> handlers;
  QSValueRec exception;
  bool hasException = false;
};

namespace viewer {

class ScriptEngine {
 public:
  static ScriptEngine& get();

  // --- Duktape -------------------------------------------------------------------------------------
  // Runs work(ctx). A script error becomes the pending exception of the context, and its handlers hear of it: false.
  // Raises when the heap is broken.
  template <class Work>
  bool attempt(QSContext context, Work&& work) {
    return attemptOn(stackFor(context), context, work);
  }
  template <class Work>
  bool attemptOn(duk_context* stack, QSContext context, Work&& work) {
    const Bracket bracket;  // nothing is collected while the work runs
    const Outcome outcome = [&] {
      const Entry entry(context);
      return heapOf(*context->realm).protect(stack, work);
    }();
    return settle(stack, context, outcome);
  }
  // Answers the stack of the innermost native method of its realm, else that of the context.
  duk_context* stackFor(QSContext context);
  duk_context* threadOf(QSContext context);
  // Answers the thread of the context, or while a script on that waits for a native method, a new one with the same
  // globals.
  duk_context* freeThreadOf(QSContext context, ObjectReference& held);

  // Call this inside attempt() only. Pushing an object of another realm raises.
  void push(duk_context* ctx, const QSValueRec& value);
  void push(duk_context* ctx, QSObject object);                     // null for null
  void pull(duk_context* ctx, duk_idx_t index, QSValueRec& value);  // its context stays when it has one
  QSObject objectAt(duk_context* ctx, duk_idx_t index);             // good until the work ends, unless held
  QSObject proxyAt(duk_context* ctx, duk_idx_t index, void* target);

  // --- Contexts --------------------------------------------------------------------------------------
  QSContext application();
  bool isRunning() const;  // a script runs, and does not wait for a person
  QSContext current();     // the application's between scripts, and while they wait for a person
  // Answers the guest whose script runs, also while native code or one of the viewer's scripts works for it; else null.
  QSContext currentGuest() const;
  QSContext newContext(ScriptRealm& realm);
  QSContext newGuest(ScriptRealm::Kind kind);  // the first context of a new realm, which ends with it
  void endContext(QSContext context);          // native code may still ask about it
  bool isKnown(QSContext context) const;
  std::vector<QSContext> contexts() const;
  void addContextProcedure(QSHFT::ContextProcedure* procedure, void* clientData);
  void setException(QSContext context, QSValueRec exception, const std::string& message, int32_t line);

  // While an object of this class lives, the script of its context counts as running.
  class Running {
   public:
    explicit Running(QSContext context) { get().running_.push_back({context, ScriptHeap::Waiting::depth()}); }
    ~Running() { get().running_.pop_back(); }
    Running(const Running&) = delete;
    Running& operator=(const Running&) = delete;
  };

  // Answers how many guests have scripts under way, also those that wait for a dialog.
  int guestsUnderWay() const { return guestsUnderWay_; }

  // --- Objects ---------------------------------------------------------------------------------------
  void hold(QSObject object) { ++object->holders; }
  void release(QSObject object);
  // Call this before the object gets native data or procedures. When it raises, the object may have none: nobody would
  // hear of its end, and the next object at its address would pass for it.
  void tellEnd(QSObject object);
  QSObject findObject(void* address) const;
  // Each handle keeps its holders and native data, and names the other's script object from now on.
  void exchange(QSObject one, QSObject other);

  // --- Scopes ----------------------------------------------------------------------------------------
  // Encloses a native method: what the engine owns goes at its end.
  class Scope {
   public:
    Scope() : begin_(get().scope_.size()) { ++get().depth_; }
    ~Scope() { get().endScope(begin_); }
    Scope(const Scope&) = delete;
    Scope& operator=(const Scope&) = delete;

   private:
    const size_t begin_;
  };
  // Encloses native work. If nothing is round it, what the engine owns goes at its end. Else all stays until the outer
  // one ends, so that no handle is used again meanwhile.
  void enterBracket() { ++depth_; }
  void leaveBracket();
  class Bracket {
   public:
    Bracket() { get().enterBracket(); }
    ~Bracket() { get().leaveBracket(); }
    Bracket(const Bracket&) = delete;
    Bracket& operator=(const Bracket&) = delete;
  };
  QSValue own(std::unique_ptr<QSValueRec> value);
  QSObject own(ObjectReference object);
  const char* own(std::string text);
  HSText own(OwnedText text);

  // Encloses C++ code that Duktape called, with the stack on which it was called.
  class Inside {
   public:
    explicit Inside(duk_context* ctx);
    ~Inside();
    Inside(const Inside&) = delete;
    Inside& operator=(const Inside&) = delete;

   private:
    ScriptHeap::NativeCode nativeCode_;
    ScriptRealm& realm_;
    Running running_;
  };
  size_t nativeDepth() const { return nativeDepth_; }

  // Answers the processor time for scripts without rights. All runs of a guest share it, but for those that the person
  // asks for by a click: each click has it anew, and so has each run of a script of the person's own. Tests take less.
  std::chrono::milliseconds longestTime() const { return longestTime_; }
  void setLongestTime(std::chrono::milliseconds time) { longestTime_ = time; }
  void beginClick() { clicks_.push_back({ScriptHeap::Waiting::depth(), {}}); }
  void endClick() { clicks_.pop_back(); }

  // Drops all objects. Finalisers run: plug-ins must still be there.
  void end();
  // The procedure is called before all objects of a realm go: at its end, and after its heap broke.
  void atEnd(void (*procedure)(ScriptRealm& realm)) { endProcedures_.push_back(procedure); }

 private:
  struct ContextProcedure {
    QSHFT::ContextProcedure* procedure;
    void* clientData;
  };
  // The last is an object that nobody may hold any more.
  using Owned =
      std::variant<std::unique_ptr<QSValueRec>, ObjectReference, std::unique_ptr<std::string>, OwnedText, QSObject>;

  struct RunningContext {
    QSContext context;
    int waitingDepth;
  };
  struct Click {
    int waitingDepth;
    UsedScriptTime usedTime;
  };

  // Encloses work in the realm of a context, which is limited outside of trusted events. Of the trusted ones, the
  // viewer's own scripts may take any time.
  class Entry {
   public:
    explicit Entry(QSContext context);
    ~Entry();
    Entry(const Entry&) = delete;
    Entry& operator=(const Entry&) = delete;

   private:
    ScriptRealm& realm_;
    Running running_;
    UsedScriptTime ownTime_;
    std::optional<ScriptHeap::Limit> limit_;
    std::optional<ScriptHeap::Patience> patience_;
  };

  ScriptHeap& heapOf(ScriptRealm& realm);
  ScriptRealm& realmOf(duk_context* ctx) const;
  QSContext currentOr(QSContext context);  // the current one if it is of the same realm
  bool settle(duk_context* ctx, QSContext context, Outcome outcome);
  void takeError(duk_context* ctx, QSContext context);
  void makeThread(QSContext context);
  static void leaveThread(QSContextRec& context);
  static void run(const ContextProcedure& each, QSContext context);
  void endScope(size_t begin);
  void lookLater(QSObject object);
  void look(QSObject object);  // drops or unpins it when nobody holds it
  int32_t pin(duk_context* ctx, duk_idx_t index);
  void unpin(QSObject object);
  void forget(QSObject object);
  void endObject(duk_context* ctx, QSObject object);
  static void runFinalizer(QSObject object);
  static duk_ret_t objectGoes(duk_context* ctx);
  void endHeap(ScriptRealm& realm);
  void endIdleRealms();

  std::vector<std::unique_ptr<ScriptRealm>> realms_;
  std::chrono::milliseconds longestTime_{5000};
  int guestsUnderWay_ = 0;
  size_t nativeDepth_ = 0;
  int depth_ = 0;  // scopes and brackets
  std::vector<Owned> scope_;
  std::unordered_map<void*, QSObject> objects_;  // by address in Duktape, proxies and their targets too
  std::vector<std::unique_ptr<QSContextRec>> contexts_;
  std::vector<ContextProcedure> contextProcedures_;
  std::vector<RunningContext> running_;
  std::list<Click> clicks_;
  std::vector<void (*)(ScriptRealm&)> endProcedures_;
  QSContext application_ = nullptr;
};

}  // namespace viewer

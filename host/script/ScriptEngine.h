// The engine's records behind QSContext, QSObject, QSValue and QSArguments, and what the files of this folder share.
//
// A value is a record of its own and holds nothing in Duktape but, perhaps, an object. An object has one record as long
// as native code has an interest in it: somebody holds it, or it has private data or procedures. While it is held, the
// record pins the object in Duktape; else the object goes when scripts drop it, and takes the record along.
//
// Work for Duktape goes through ScriptEngine::attempt(). ScriptHeap.h tells what such work may do.
#pragma once

#include <duktape.h>

#include <chrono>
#include <cstdint>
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

struct QSObjectRec {
  QSContext context = nullptr;
  void* object = nullptr;  // its address in Duktape; null when it is gone there
  void* target = nullptr;  // behind the proxy of an object with catch-all procedures, else the same
  int32_t holders = 0;
  int32_t pin = -1;        // its place among the pinned objects
  bool isInScope = false;  // looked at again when the scope ends
  bool tellsEnd = false;   // Duktape calls us when the object goes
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

  duk_context* thread = nullptr;  // with global objects of its own; made anew after a broken heap
  bool hasEnded = false;          // the application's thread works for what is left of it
  viewer::ObjectReference threadObject, global;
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
    Outcome outcome;
    {
      const Bracket bracket;  // nothing is collected while the work runs
      const Allowance allowance(*this);
      outcome = heap().protect(stack, work);
    }
    return settle(stack, context, outcome);
  }
  ScriptHeap& heap();
  // That of the innermost native method, else that of the context.
  duk_context* stackFor(QSContext context);
  duk_context* threadOf(QSContext context);
  bool isActive(duk_context* stack) const;  // a script on it waits for a native method to return

  // Inside attempt() only.
  void push(duk_context* ctx, const QSValueRec& value);
  void push(duk_context* ctx, QSObject object);                     // null for null
  void pull(duk_context* ctx, duk_idx_t index, QSValueRec& value);  // its context stays when it has one
  QSObject objectAt(duk_context* ctx, duk_idx_t index);             // good until the work ends, unless held
  QSObject proxyAt(duk_context* ctx, duk_idx_t index, void* target);

  // --- Contexts --------------------------------------------------------------------------------------
  QSContext application();
  QSContext current() { return running_.empty() ? application() : running_.back(); }
  QSContext newContext();
  void endContext(QSContext context);  // native code may still ask about it
  void destroyContext(QSContext context);
  bool isKnown(QSContext context) const;
  void addContextProcedure(QSHFT::ContextProcedure* procedure, void* clientData);
  void setException(QSContext context, QSValueRec exception, const std::string& message, int32_t line);

  // The context whose script runs, for as long as this lives.
  class Running {
   public:
    explicit Running(QSContext context) { get().running_.push_back(context); }
    ~Running() { get().running_.pop_back(); }
    Running(const Running&) = delete;
    Running& operator=(const Running&) = delete;
  };

  // --- Objects ---------------------------------------------------------------------------------------
  void hold(QSObject object) { ++object->holders; }
  void release(QSObject object);
  void tellEnd(QSObject object);  // needed by those that keep native data or procedures
  QSObject findObject(void* address) const;

  // --- Scopes ----------------------------------------------------------------------------------------
  // A native method: what the engine owns goes at its end.
  class Scope {
   public:
    Scope() : begin_(get().scope_.size()) { ++get().depth_; }
    ~Scope() { get().endScope(begin_); }
    Scope(const Scope&) = delete;
    Scope& operator=(const Scope&) = delete;

   private:
    const size_t begin_;
  };
  // Round native work. The same when nothing is round it; else all stays until that ends, so that no handle is used
  // again meanwhile.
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

  // C++ code that Duktape called, with the stack on which it was called.
  class Inside {
   public:
    explicit Inside(duk_context* ctx) : nativeCode_(get().heap()) { get().stacks_.push_back(ctx); }
    ~Inside() { get().stacks_.pop_back(); }
    Inside(const Inside&) = delete;
    Inside& operator=(const Inside&) = delete;

   private:
    ScriptHeap::NativeCode nativeCode_;
  };
  size_t nativeDepth() const { return stacks_.size(); }

  // Processor time for scripts that come with documents, and for all else that runs without rights. Tests take less.
  std::chrono::milliseconds longestTime() const { return longestTime_; }
  void setLongestTime(std::chrono::milliseconds time) { longestTime_ = time; }

  // Scripts by other people can change whatever lies in the heap, and so lay a trap for one with rights. That one gets
  // a new heap. Raises while a guest is still running.
  void receiveGuests() { hadGuests_ = true; }
  void leaveGuestsBehind();

  // Drops all objects. Finalisers run: plug-ins must still be there.
  void end();
  // Called before all objects go: at the end, and after a broken heap.
  void atEnd(void (*procedure)()) { endProcedures_.push_back(procedure); }

 private:
  struct ContextProcedure {
    QSHFT::ContextProcedure* procedure;
    void* clientData;
  };
  // The last is an object that nobody may hold any more.
  using Owned =
      std::variant<std::unique_ptr<QSValueRec>, ObjectReference, std::unique_ptr<std::string>, OwnedText, QSObject>;

  // Limits what native code starts outside of trusted events.
  class Allowance {
   public:
    explicit Allowance(ScriptEngine& engine);

   private:
    std::optional<ScriptHeap::Limit> limit_;
  };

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
  void endHeap();

  std::unique_ptr<ScriptHeap> heap_;
  std::chrono::milliseconds longestTime_{5000};
  bool hadGuests_ = false;
  void* pinned_ = nullptr;            // the array of pinned objects
  std::vector<int32_t> freePins_;     // its empty places
  int32_t pins_ = 0;                  // its length
  std::vector<duk_context*> stacks_;  // of the native functions under way
  int depth_ = 0;                     // scopes and brackets
  std::vector<Owned> scope_;
  std::unordered_map<void*, QSObject> objects_;  // by address in Duktape, proxies and their targets too
  std::vector<std::unique_ptr<QSContextRec>> contexts_;
  std::vector<ContextProcedure> contextProcedures_;
  std::vector<QSContext> running_;
  std::vector<void (*)()> endProcedures_;
  QSContext application_ = nullptr;
};

}  // namespace viewer

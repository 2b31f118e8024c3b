// A Duktape heap, and the frontier between it and C++.
//
// Duktape reports errors by long jumps, and knows no C++ exceptions. So everything that can fail in it runs inside
// protect(): work that holds no C++ object with a destructor while it calls Duktape. An exception that the work throws
// comes out of protect(); a script error comes out as Outcome::failed, with the error on top of the stack.
//
// Scripts of documents come from strangers and run under a Limit. The packaged Duktape cannot be asked to stop, and a
// regular expression or an array of four thousand million holes keeps it busy without an allocation. So when the time
// is over the heap is given up: a signal leaves Duktape by the jump that entered it, nothing touches the heap any more,
// and the engine goes on without it. That is only done while Duktape's own code runs, never inside the C library.
//
// The person's own scripts have no limit, but the person is asked whether to stop one that keeps the viewer busy.
#pragma once

#include <duktape.h>
#include <signal.h>
#include <sys/types.h>

#include <chrono>
#include <csetjmp>
#include <cstddef>
#include <exception>
#include <string>
#include <type_traits>
#include <vector>

#include "host/api/viewer/ScriptLimits.h"

namespace viewer {

enum class Outcome { done, failed, brokenHeap };

// Answers how many bytes the whole program holds. It may be called in a signal handler.
size_t memoryOfProcess();

class ScriptHeap {
 public:
  ScriptHeap();
  ~ScriptHeap();  // runs no finaliser once the heap is broken
  ScriptHeap(const ScriptHeap&) = delete;
  ScriptHeap& operator=(const ScriptHeap&) = delete;

  static ScriptHeap& of(duk_context* ctx);
  duk_context* base() const { return base_; }
  bool isBroken() const { return isBroken_; }
  const char* whyBroken() const { return reason_; }  // a line for the console

  // Native code makes much of little: a text box takes 200 bytes for a character. So a guest's script may hand only so
  // much to one native call. When it was more, this answers false, and the script is stopped.
  bool mayHandOver(size_t bytes);

  // Takes that many values from the stack, and leaves one unless the heap broke: the error, or undefined. Work that
  // answers true leaves the value that lies on top, and work that throws leaves none.
  template <class Work>
  Outcome protect(duk_context* ctx, Work&& work, duk_idx_t taken = 0) {
    Call<std::remove_reference_t<Work>> call{&work, {}};
    const Outcome outcome = enter(ctx, &runWork<std::remove_reference_t<Work>>, &call, taken);
    if (call.failure) {
      if (outcome != Outcome::brokenHeap) duk_pop(ctx);  // undefined
      std::rethrow_exception(call.failure);
    }
    return outcome;
  }

  // A native function that Duktape called calls this when its work is done. The watch counts processor time, of which a
  // script that makes the viewer wait uses hardly any, so this looks at the clock. A script that has had its time is
  // stopped.
  static void nativeWorkEnded();

  // A native function that Duktape called calls this when it finds the heap broken. It goes back to who called Duktape.
  [[noreturn]] void leaveBroken();

  class Limit;

  // Encloses the C++ part of such a function: no jump may leave it.
  class NativeCode {
   public:
    explicit NativeCode(ScriptHeap& heap);
    ~NativeCode();
    NativeCode(const NativeCode&) = delete;
    NativeCode& operator=(const NativeCode&) = delete;

   private:
    Limit* const limit_;
  };

  // Limits what scripts without rights may use: time (see Waiting::timeOfScripts), and memory beyond what is in use
  // already. The heap refuses more; when native code has taken it for the script, the script is stopped. The outermost
  // limit of a heap holds for all that its script calls, and its time runs on while other heaps work for it.
  class Limit {
   public:
    // The time is for all runs that count theirs together. All runs of a guest together get twice the memory of one:
    // call-backs come again and again.
    Limit(ScriptHeap& heap, std::chrono::milliseconds time, UsedScriptTime& used, size_t memory, bool isOfGuest);
    ~Limit();
    Limit(const Limit&) = delete;
    Limit& operator=(const Limit&) = delete;

   private:
    friend class ScriptHeap;
    void beginCounting();
    void endCounting();

    ScriptHeap& heap_;
    Limit* outer_ = nullptr;
    const std::chrono::nanoseconds time_;
    UsedScriptTime& used_;
    std::chrono::nanoseconds countedUntil_{0}, end_{0};  // see Waiting::timeOfScripts
    size_t heapLimit_ = SIZE_MAX;
    size_t processRoom_ = 0;   // how much the process may grow
    size_t processStart_ = 0;  // from this; 0 until the first look at it
    const bool isOfGuest_;
    int nativeCalls_ = 0;      // under way
    size_t handedOver_ = 0;    // to the outermost of them
    bool wasStopped_ = false;  // when the script began to wait
  };

  // Encloses a script of the person's own. No window answers while it works; so after some time another program asks
  // the person whether to stop it, and again, later each time, when they want to wait. The outermost one counts.
  class Patience {
   public:
    Patience(ScriptHeap& heap, std::chrono::milliseconds time);
    ~Patience();
    Patience(const Patience&) = delete;
    Patience& operator=(const Patience&) = delete;

    // Sets the program that asks, with its arguments. It ends with kStop when the person wants that. Without one nobody
    // is asked.
    static void askBy(std::vector<std::string> command);
    static constexpr int kStop = 10;

   private:
    friend class ScriptHeap;
    void judge(std::chrono::nanoseconds now);  // also in a signal handler
    void ask();
    void pause();  // takes the question back

    ScriptHeap& heap_;
    std::chrono::nanoseconds time_, end_;  // see Waiting::timeOfScripts
    pid_t question_ = -1;
    volatile bool isJudging_ = false;
    bool isOver_ = false;
  };

  // Encloses a dialog that a script waits for: what the viewer does meanwhile does not count against its limit, and is
  // not done in its name. A script that starts then has a limit of its own.
  class Waiting {
   public:
    explicit Waiting(double countedShare = 0);  // of the time that it lasts
    ~Waiting();
    Waiting(const Waiting&) = delete;
    Waiting& operator=(const Waiting&) = delete;

    static int depth() { return depth_; }
    // Answers the clock by which scripts are judged: what this thread spends on work, and on waiting for the disk or
    // another program. It stands while a dialog is open, and while other programs have the processor.
    static std::chrono::nanoseconds timeOfScripts();

   private:
    static inline int depth_ = 0;
    static inline std::chrono::nanoseconds waited_{0};
    Limit* const limits_;
    Patience* const patience_;
    const double countedShare_;
    const std::chrono::nanoseconds begin_;  // on that clock, which is put back
  };

 private:
  template <class Work>
  struct Call {
    Work* work;
    std::exception_ptr failure;
  };
  template <class Work>
  static duk_ret_t runWork(duk_context* ctx, void* data) {
    auto& call = *static_cast<Call<Work>*>(data);
    try {
      if constexpr (std::is_same_v<decltype((*call.work)(ctx)), bool>)
        return (*call.work)(ctx);
      else
        (*call.work)(ctx);
    } catch (...) {
      call.failure = std::current_exception();
    }
    return 0;
  }

  struct Entry {  // a protected call under way
    std::jmp_buf jump;
    ScriptHeap* heap;
    Entry* outer;
    bool couldJump;
  };
  struct Block;

  Outcome enter(duk_context* ctx, duk_safe_call_function work, void* data, duk_idx_t taken);
  static void* allocate(void* heap, duk_size_t size);
  static void* reallocate(void* heap, void* bytes, duk_size_t size);
  static void release(void* heap, void* bytes);
  static void fatal(void* heap, const char* message);
  void stop(const char* reason);
  static bool isWatched() { return limits_ || patience_; }
  static void prepareWatch();
  static void judgeLimits();
  static void checkLimit(int, siginfo_t*, void* machineContext);

  // One thread runs all heaps, so these are the innermost of all.
  static inline Entry* entry_ = nullptr;
  static inline volatile bool mayJump_ = false;  // nothing but Duktape's frames lies above the entry
  static inline Limit* volatile limits_ = nullptr;
  static inline Patience* volatile patience_ = nullptr;

  Block* blocks_ = nullptr;  // all of them: a broken heap is freed from outside
  size_t used_ = 0;
  size_t memoryLimit_ = SIZE_MAX;
  size_t processGrowth_ = 0;  // under all its limits so far
  Limit* limit_ = nullptr;
  const char* reason_ = "The script engine failed.";
  volatile bool isStopped_ = false;  // for whoever comes back to Duktape
  bool isBroken_ = false;
  duk_context* base_ = nullptr;
};

}  // namespace viewer

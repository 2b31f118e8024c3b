/*
 * Runs work in Duktape heaps that each keep their own memory account, and stops scripts that take
 * too much time or memory. enter() sets a place to jump back to. A timer signal or
 * nativeWorkEnded() has the limits judged, which merely marks a heap as stopped; the signal
 * handler then jumps out as soon as that does no harm to other code, and the heap is broken for
 * good. Waiting takes limits and patience off for a while and puts them back. The handler can
 * interrupt nearly any step, so the order of writes to the shared state matters.
 */
#include "host/script/ScriptHeap.h"

#include <dlfcn.h>
#include <fcntl.h>
#include <link.h>
#include <linux/close_range.h>
#include <signal.h>
#include <sys/prctl.h>
#include <sys/syscall.h>
#include <sys/wait.h>
#include <time.h>
#include <ucontext.h>
#include <unistd.h>

#include <atomic>
#include <cerrno>
#include <charconv>
#include <cstdio>
#include <cstdlib>
#include <new>
#include <utility>

#include "host/core/Errors.h"

namespace viewer {

// --- Memory --------------------------------------------------------------------------------------

struct alignas(std::max_align_t) ScriptHeap::Block {
  // This header sits right before the bytes that Duktape gets, aligned so that they are aligned
  // too. The links let the destructor free what a broken heap left behind.
  Block* previous;
  Block* next;
  size_t size;
};

void* ScriptHeap::allocate(void* data, duk_size_t size) {
  auto& heap = *static_cast<ScriptHeap*>(data);
  // Subtracting instead of adding cannot overflow. With a limit of 100 and 90 in use, 20 more fail
  // because 90 is over 80. After a null Duktape collects its garbage and tries again.
  if (size == 0 || size > heap.memoryLimit_ || heap.used_ > heap.memoryLimit_ - size) return nullptr;
  auto* block = static_cast<Block*>(std::malloc(sizeof(Block) + size));
  if (!block) return nullptr;
  *block = {nullptr, heap.blocks_, size};
  if (heap.blocks_) heap.blocks_->previous = block;
  heap.blocks_ = block;
  heap.used_ += size;
  return block + 1;
}

void* ScriptHeap::reallocate(void* data, void* bytes, duk_size_t size) {
  if (!bytes) return allocate(data, size);
  if (size == 0) {
    release(data, bytes);
    return nullptr;
  }
  auto& heap = *static_cast<ScriptHeap*>(data);
  Block* block = static_cast<Block*>(bytes) - 1;
  const size_t others = heap.used_ - block->size;
  // Only growth can be refused; shrinking must work even when more is in use than the limit
  // allows. For a block of 40 among 90 in use, with a limit of 100, others is 50: growing to 50
  // passes, growing to 60 fails.
  if (size > block->size && (size > heap.memoryLimit_ || others > heap.memoryLimit_ - size)) return nullptr;
  auto* moved = static_cast<Block*>(std::realloc(block, sizeof(Block) + size));
  if (!moved) return nullptr;
  // The header may have moved along with the bytes, so the neighbours, or the head of the list,
  // must learn its new address.
  moved->size = size;
  (moved->previous ? moved->previous->next : heap.blocks_) = moved;
  if (moved->next) moved->next->previous = moved;
  heap.used_ = others + size;
  return moved + 1;
}

void ScriptHeap::release(void* data, void* bytes) {
  if (!bytes) return;
  auto& heap = *static_cast<ScriptHeap*>(data);
  Block* block = static_cast<Block*>(bytes) - 1;
  (block->previous ? block->previous->next : heap.blocks_) = block->next;
  if (block->next) block->next->previous = block->previous;
  heap.used_ -= block->size;
  std::free(block);
}

namespace {

// The second of the numbers in a file of the kernel.
uint64_t secondNumberIn(int file) {
  // Reading from offset 0 gives fresh numbers from a file that stays open. Of "5000 1200 300" the
  // answer is 1200, and it is 0 when the read fails.
  char text[128];
  const ssize_t length = pread(file, text, sizeof text, 0);
  if (length <= 0) return 0;
  uint64_t first = 0, second = 0;
  std::from_chars(std::from_chars(text, text + length, first).ptr + 1, text + length, second);
  return second;
}

}  // namespace

size_t memoryOfProcess() {
  static const int file = open("/proc/self/statm", O_RDONLY | O_CLOEXEC);  // "all resident ...", in pages
  return secondNumberIn(file) * size_t(getpagesize());
}

// --- Entering and leaving ------------------------------------------------------------------------

ScriptHeap::ScriptHeap() {
  base_ = duk_create_heap(&allocate, &reallocate, &release, this, &fatal);
  if (!base_) throw std::bad_alloc();
}

ScriptHeap& ScriptHeap::of(duk_context* ctx) {
  duk_memory_functions functions;
  duk_get_memory_functions(ctx, &functions);
  return *static_cast<ScriptHeap*>(functions.udata);
}

ScriptHeap::~ScriptHeap() {
  // A finaliser may pass through NativeCode, which sets mayJump_ to true at its end, so the value
  // from before must come back. A broken heap may have been left in the middle of a change, so
  // Duktape is not called for it and its blocks are freed one by one.
  const bool couldJump = mayJump_;  // finalisers come by
  if (!isBroken_) duk_destroy_heap(base_);
  mayJump_ = couldJump;
  while (blocks_) std::free(std::exchange(blocks_, blocks_->next));
}

Outcome ScriptHeap::enter(duk_context* ctx, duk_safe_call_function work, void* data, duk_idx_t taken) {
  // A stop may have come while no jump was possible. It takes effect here, before more work
  // begins.
  isBroken_ = isBroken_ || isStopped_;
  if (isBroken_) return Outcome::brokenHeap;
  Entry entry;
  entry.heap = this;
  entry.outer = entry_;
  entry.couldJump = mayJump_;
  Outcome outcome = Outcome::brokenHeap;
  // setjmp() answers 0 at first and 1 after leaveBroken(). mayJump_ is off while entry_ changes,
  // so that the handler finds a complete entry. After a jump the local outcome cannot be relied
  // on, which is why isBroken_ decides at the end.
  if (setjmp(entry.jump) == 0) {
    mayJump_ = false;
    entry_ = &entry;
    mayJump_ = true;
    outcome = duk_safe_call(ctx, work, data, taken, 1) == DUK_EXEC_SUCCESS ? Outcome::done : Outcome::failed;
  }
  mayJump_ = entry.couldJump;
  entry_ = entry.outer;
  return isBroken_ ? Outcome::brokenHeap : outcome;
}

void ScriptHeap::leaveBroken() { std::longjmp(entry_->jump, 1); }

// Duktape's last word, when it cannot even report an error.
void ScriptHeap::fatal(void* data, const char* message) {
  auto& heap = *static_cast<ScriptHeap*>(data);
  std::fprintf(stderr, "marqel-viewer: the script engine failed: %s\n", message ? message : "no reason given");
  heap.isBroken_ = true;
  // Duktape's fatal handler must not return. Without an entry of this very heap there is no place
  // to jump to, so the process ends.
  if (!entry_ || entry_->heap != &heap) std::abort();
  heap.leaveBroken();
}

// --- Limits --------------------------------------------------------------------------------------

namespace {

constexpr const char* kTooMuchTime = "A script took too long and was stopped.";
constexpr const char* kTooMuchMemory = "A script took too much memory and was stopped.";
constexpr std::chrono::milliseconds kCheckEvery{20};
constexpr std::chrono::milliseconds kTryAgain{1};  // while the C library or our own code runs

struct CodeRange {
  uintptr_t begin = 0, end = 0;
  bool has(uintptr_t address) const { return address >= begin && address < end; }
};

// Answers where Duktape's machine code lies.
CodeRange findEngineCode() {
  // The library that holds duk_create_heap is found by its load address, then its executable
  // segment is taken. If the search fails the range is empty, and the timer never jumps out of a
  // script.
  Dl_info library;
  if (!dladdr(reinterpret_cast<void*>(&duk_create_heap), &library)) return {};
  struct Search {
    uintptr_t base;
    CodeRange code;
  } search{reinterpret_cast<uintptr_t>(library.dli_fbase), {}};
  dl_iterate_phdr(
      [](dl_phdr_info* info, size_t, void* data) {
        auto& search = *static_cast<Search*>(data);
        if (info->dlpi_addr != search.base) return 0;
        for (int i = 0; i < info->dlpi_phnum; ++i)
          if (const auto& part = info->dlpi_phdr[i]; part.p_type == PT_LOAD && part.p_flags & PF_X)
            search.code = {info->dlpi_addr + part.p_vaddr, info->dlpi_addr + part.p_vaddr + part.p_memsz};
        return 1;
      },
      &search);
  return search.code;
}

uintptr_t programCounter(const void* machineContext) {
  const mcontext_t& machine = static_cast<const ucontext_t*>(machineContext)->uc_mcontext;
#if defined(__x86_64__)
  return uintptr_t(machine.gregs[REG_RIP]);
#elif defined(__aarch64__)
  return uintptr_t(machine.pc);
#else
#error "Where does this machine keep its program counter?"
#endif
}

// Counts the processor time of the user-interface thread, so that a dialog may stay open as long as it likes.
class Watch {
 public:
  explicit Watch(void (*handler)(int, siginfo_t*, void*)) : engineCode_(findEngineCode()) {
    struct sigaction action = {};
    action.sa_sigaction = handler;
    action.sa_flags = SA_SIGINFO | SA_RESTART | SA_NODEFER;  // the handler may leave by a jump
    sigaction(signal(), &action, nullptr);
    struct sigevent event = {};
    // The signal goes to the thread that makes the watch, and the clock is that thread's too. So
    // the first limit must be set on the thread that runs the scripts.
    event.sigev_notify = SIGEV_THREAD_ID;
    event.sigev_signo = signal();
    event._sigev_un._tid = pid_t(syscall(SYS_gettid));
    if (timer_create(CLOCK_THREAD_CPUTIME_ID, &event, &timer_) != 0) raise(kErrorGeneric, "No timer for scripts.");
  }

  // The timer fires once for each start, so the handler has to start it again. 20 ms become 0
  // seconds and 20,000,000 nanoseconds; a time of 0 disarms it, as stop() needs.
  void start(std::chrono::milliseconds time) const {
    constexpr std::chrono::milliseconds kSecond{1000};
    const itimerspec when = {{}, {time / kSecond, (time % kSecond).count() * 1'000'000}};
    timer_settime(timer_, 0, &when, nullptr);
  }
  void stop() const { start(std::chrono::milliseconds(0)); }
  bool isInEngine(const void* machineContext) const { return engineCode_.has(programCounter(machineContext)); }

 private:
  static int signal() { return SIGRTMIN + 4; }

  timer_t timer_ = {};
  const CodeRange engineCode_;
};

const Watch* gWatch = nullptr;  // once a script was limited

}  // namespace

std::chrono::nanoseconds ScriptHeap::Waiting::timeOfScripts() {
  // "ran queued ...": how long this thread could have worked, had others left it a processor.
  static const int file = open("/proc/thread-self/schedstat", O_RDONLY | O_CLOEXEC);
  timespec time = {};
  // Of 100 ms that passed with 30 in the queue, 70 count. Sleep counts as well, unless Waiting
  // takes it out through waited_. Without the kernel's file plain processor time has to do.
  clock_gettime(file < 0 ? CLOCK_THREAD_CPUTIME_ID : CLOCK_MONOTONIC, &time);
  return std::chrono::seconds(time.tv_sec) + std::chrono::nanoseconds(time.tv_nsec) -
         std::chrono::nanoseconds(file < 0 ? 0 : secondNumberIn(file)) - waited_;
}

// The first reason stays. This only marks the heap: the script ends in checkLimit() or at the next
// enter().
void ScriptHeap::stop(const char* reason) {
  if (!isStopped_) reason_ = reason;
  isStopped_ = true;
}

ScriptHeap::NativeCode::NativeCode(ScriptHeap& heap) : limit_(heap.limit_) {
  // A jump would skip the destructors of the C++ code that now runs, so it is forbidden until that
  // code returns. The bytes handed over are counted from zero for the outermost native call, and
  // nested ones add to them.
  mayJump_ = false;
  if (limit_ && limit_->nativeCalls_++ == 0) limit_->handedOver_ = 0;
}

ScriptHeap::NativeCode::~NativeCode() {
  if (limit_) --limit_->nativeCalls_;
  mayJump_ = true;
}

bool ScriptHeap::mayHandOver(size_t bytes) {
  constexpr size_t kMostInOneCall = 512 << 10;
  if (!limit_ || !limit_->isOfGuest_ || limit_->nativeCalls_ == 0) return true;
  // The sum covers one outermost call of a guest: after 300 KiB another 300 KiB make 600, which is
  // over 512, so the answer is false and the script is stopped.
  limit_->handedOver_ += bytes;
  if (limit_->handedOver_ > kMostInOneCall) stop("A script handed over too much at once and was stopped.");
  return limit_->handedOver_ <= kMostInOneCall;
}

void ScriptHeap::nativeWorkEnded() {
  // The timer runs on processor time and does not notice a member that slept, though its sleep
  // counts. Hence this look after native work, at most once in 20 ms.
  if (!isWatched()) return;
  static std::chrono::steady_clock::time_point next;  // a look costs more than many a member
  const auto now = std::chrono::steady_clock::now();
  if (now < next) return;
  next = now + kCheckEvery;
  judgeLimits();
}

void ScriptHeap::judgeLimits() {
  const std::chrono::nanoseconds now = Waiting::timeOfScripts();
  const size_t memory = memoryOfProcess();
  // Outer limits are judged too, since their time goes on while an inner script runs. A limit that
  // began without a look at the memory takes this first one as its start.
  for (Limit* limit = limits_; limit; limit = limit->outer_) {
    if (limit->processStart_ == 0) limit->processStart_ = memory;
    if (now >= limit->end_) limit->heap_.stop(kTooMuchTime);
    if (memory > limit->processStart_ + limit->processRoom_) limit->heap_.stop(kTooMuchMemory);
  }
  if (patience_) patience_->judge(now);
}

void ScriptHeap::checkLimit(int, siginfo_t*, void* machineContext) {
  if (!isWatched()) return;
  // The signal may arrive between a failed call and the look at its errno.
  const int error = errno;
  judgeLimits();
  errno = error;
  ScriptHeap* heap = entry_ ? entry_->heap : nullptr;
  // Only the innermost heap can be left by a jump. A stopped one further out has its turn when
  // control is back in it.
  if (!heap || !heap->isStopped_ || heap->isBroken_) return gWatch->start(kCheckEvery);
  // A jump out of the C library could leave a lock held or a list half changed, so the thread must
  // stand in Duktape's own code. Otherwise the handler looks again after 1 ms.
  if (!mayJump_ || !gWatch->isInEngine(machineContext)) return gWatch->start(kTryAgain);
  gWatch->start(kCheckEvery);  // for the limits further out
  heap->isBroken_ = true;
  heap->leaveBroken();
}

void ScriptHeap::prepareWatch() {
  // The watch is made once and stays. gWatch must be set before a limit is linked in, because the
  // handler uses it without a check.
  static const Watch watch(&checkLimit);
  gWatch = &watch;
}

ScriptHeap::Limit::Limit(ScriptHeap& heap, std::chrono::milliseconds time, UsedScriptTime& used, size_t memory,
                         bool isOfGuest)
    : heap_(heap), time_(time), used_(used), isOfGuest_(isOfGuest) {
  prepareWatch();
  // A heap that is limited already keeps its outer limit. This object then stays out of the chain,
  // and its destructor does nothing.
  if (heap.limit_) return;
  const bool wasWatched = isWatched();
  outer_ = limits_;
  countedUntil_ = Waiting::timeOfScripts();
  // With 64 MB allowed and 10 in use the heap may reach 74 MB; with 100 in use it may reach 128,
  // twice the allowance at most. The process may grow by 72 MB.
  heapLimit_ = heap.memoryLimit_ = std::min(heap.used_, memory) + memory;
  processRoom_ = memory + memory / 8;  // the heap's own refusal comes first
  if (heap.processGrowth_ > processRoom_) heap.stop(kTooMuchMemory);
  beginCounting();
  if (end_ <= countedUntil_) heap.stop(kTooMuchTime);
  // The handler may come right after the next line and must find every field of the limit in
  // memory by then.
  std::atomic_signal_fence(std::memory_order_seq_cst);
  limits_ = heap.limit_ = this;
  if (!wasWatched) gWatch->start(kCheckEvery);
}

ScriptHeap::Limit::~Limit() {
  if (heap_.limit_ != this) return;
  // The limit leaves the chain before its accounts are closed, so that the handler no longer
  // judges it.
  limits_ = outer_;
  if (!isWatched()) gWatch->stop();
  endCounting();
  heap_.limit_ = nullptr;
  // A stop that came too late to break the heap is dropped, and the heap can be used again.
  heap_.isStopped_ = false;
  heap_.memoryLimit_ = SIZE_MAX;
}

void ScriptHeap::Limit::beginCounting() {
  // Of 5000 ms with 1200 used, 3800 are left.
  end_ = countedUntil_ + time_ - used_.now();
  processStart_ = isOfGuest_ ? memoryOfProcess() : 0;  // most other runs are too short for a look to be worth it
}

void ScriptHeap::Limit::endCounting() {
  // If 3500 of 5000 ms are left, 1500 are used; when used_ still says 1200, the 300 of this run
  // are added.
  countedUntil_ = Waiting::timeOfScripts();
  // Nothing is forgotten while a script runs: on a busy computer it could hold the windows for ever.
  used_.add(time_ - (end_ - countedUntil_) - used_.now());
  // Memory that shrank counts as no growth. The growth comes off the room, down to 0, so a script
  // does not gain new room by opening a dialog.
  const size_t growth = processStart_ == 0 ? 0 : std::max(memoryOfProcess(), processStart_) - processStart_;
  processRoom_ -= std::min(processRoom_, growth);
  if (isOfGuest_) heap_.processGrowth_ += growth;
}

// --- The person's own scripts --------------------------------------------------------------------

namespace {

// The command that asks the question; it is made before, since a signal handler cannot.
std::vector<std::string> gQuestion;
std::vector<char*> gQuestionArguments;

// Calls nothing that a signal handler may not call.
pid_t startQuestion() {
  // _Fork() runs no fork handlers, so a signal handler may call it. The child dies with the thread
  // that started it, and passes on no files but the three standard ones.
  const pid_t process = _Fork();
  if (process != 0) return process;
  prctl(PR_SET_PDEATHSIG, SIGKILL);
  close_range(3, ~0U, CLOSE_RANGE_CLOEXEC);
  execv(gQuestionArguments[0], gQuestionArguments.data());
  _exit(0);
}

}  // namespace

// The arguments point into the strings of gQuestion, so both must change together, and not while a
// question could begin. execv() needs the null at the end. An empty command turns patience off.
void ScriptHeap::Patience::askBy(std::vector<std::string> command) {
  gQuestion = std::move(command);
  gQuestionArguments.clear();
  for (std::string& argument : gQuestion) gQuestionArguments.push_back(argument.data());
  if (!gQuestion.empty()) gQuestionArguments.push_back(nullptr);
}

ScriptHeap::Patience::Patience(ScriptHeap& heap, std::chrono::milliseconds time) : heap_(heap), time_(time), end_(0) {
  if (patience_ || gQuestion.empty()) return;  // only the outermost one needs the clock, which costs a system call
  end_ = Waiting::timeOfScripts() + time;
  prepareWatch();
  const bool wasWatched = isWatched();
  std::atomic_signal_fence(std::memory_order_seq_cst);
  patience_ = this;
  if (!wasWatched) gWatch->start(kCheckEvery);
}

ScriptHeap::Patience::~Patience() {
  if (patience_ != this) return;
  patience_ = nullptr;
  if (!isWatched()) gWatch->stop();
  std::atomic_signal_fence(std::memory_order_seq_cst);
  // This comes last, so that the handler cannot begin a question while the open one is being
  // ended.
  pause();
}

void ScriptHeap::Patience::judge(std::chrono::nanoseconds now) {
  // The signal can come while nativeWorkEnded() is judging. Without the flag a second question
  // could begin, or one answer be fetched twice.
  if (now < end_ || isJudging_) return;
  isJudging_ = true;
  if (!isOver_) ask();
  if (isOver_) heap_.stop("You have stopped the script.");  // again and again: a limit inside of it may have ended
  isJudging_ = false;
}

// Starts the question, or looks for the answer.
void ScriptHeap::Patience::ask() {
  int status = 0;
  // The script runs on while the question is open. end_ stays in the past, so each further check
  // looks for the answer.
  if (question_ < 0) {
    question_ = startQuestion();
  } else if (waitpid(question_, &status, WNOHANG) != 0) {
    question_ = -1;
    isOver_ = WIFEXITED(status) && WEXITSTATUS(status) == kStop;
    // The pause before the next question doubles: 10 seconds become 20, then 40.
    time_ *= 2;
    if (!isOver_) end_ = Waiting::timeOfScripts() + time_;
  }
}

void ScriptHeap::Patience::pause() {
  // isOver_ itself stays set, so the next judge() stops the script again.
  if (isOver_) heap_.isStopped_ = false;
  if (question_ < 0) return;
  kill(question_, SIGKILL);
  // The wait removes the ended child from the process table, and a signal may interrupt it. A
  // question without an answer does not double the time.
  while (waitpid(question_, nullptr, 0) < 0 && errno == EINTR) {
  }
  question_ = -1;
  end_ = Waiting::timeOfScripts() + time_;
}

// --- Waiting -------------------------------------------------------------------------------------

ScriptHeap::Waiting::Waiting(double countedShare)
    : limits_(ScriptHeap::limits_),
      patience_(ScriptHeap::patience_),
      countedShare_(countedShare),
      begin_(timeOfScripts()) {
  ++depth_;
  if (!isWatched()) return;
  // The chains are emptied before the limits are taken apart, so the handler finds none half
  // undone. Scripts that run during the wait get limits of their own, also in the same heap, since
  // its limit_ is null.
  ScriptHeap::limits_ = nullptr;
  ScriptHeap::patience_ = nullptr;
  gWatch->stop();
  if (patience_) patience_->pause();  // the windows answer now
  for (Limit* limit = limits_; limit; limit = limit->outer_) {
    limit->endCounting();
    limit->wasStopped_ = limit->heap_.isStopped_;
    limit->heap_.isStopped_ = false;
    limit->heap_.memoryLimit_ = SIZE_MAX;
    limit->heap_.limit_ = nullptr;
  }
}

ScriptHeap::Waiting::~Waiting() {
  --depth_;
  const auto lasted = timeOfScripts() - begin_;
  // Of a wait of 10 seconds with a share of 0.25, 7.5 go to waited_, and the clock of scripts
  // moves on by 2.5.
  waited_ += lasted - std::chrono::duration_cast<std::chrono::nanoseconds>(lasted * countedShare_);
  if (!limits_ && !patience_) return;
  for (Limit* limit = limits_; limit; limit = limit->outer_) {
    // countedUntil_ dates from before the wait, so the counted share of it comes off the time that
    // is left. That alone may use it up, hence the check below.
    limit->beginCounting();
    limit->heap_.isStopped_ = limit->wasStopped_;
    limit->heap_.memoryLimit_ = limit->heapLimit_;
    limit->heap_.limit_ = limit;
    if (timeOfScripts() >= limit->end_) limit->heap_.stop(kTooMuchTime);
  }
  // All limits must be whole again before the handler can see them.
  std::atomic_signal_fence(std::memory_order_seq_cst);
  ScriptHeap::limits_ = limits_;
  ScriptHeap::patience_ = patience_;
  gWatch->start(kCheckEvery);
}

}  // namespace viewer

/*
 * Keeps a stack of the work under way and lets the rest of the program run in between. begin()
 * pushes an entry, goesOn() reports progress on the last one and, when the time has come, runs a
 * short nested main loop, and end() pops it. During such a turn isKeptByLongWork() withholds
 * events from windows whose documents are held. Escape or stopLongWorkFirst() only sets a flag,
 * which the work learns from goesOn(), so work has to ask regularly and end by itself.
 */
#include "host/view/window/LongWork.h"

#include <gtk/gtk.h>

#include <algorithm>
#include <chrono>
#include <memory>
#include <utility>
#include <vector>

#include "host/api/viewer/LongWork.h"
#include "host/api/viewer/Progress.h"
#include "host/core/Errors.h"
#include "host/core/HostStart.h"
#include "host/core/IdleCalls.h"
#include "host/core/Texts.h"
#include "host/core/Waits.h"
#include "host/pdf/documents/DocumentHold.h"
#include "host/view/input/Input.h"
#include "host/view/menus/MenuWidgets.h"
#include "host/view/menus/Menus.h"
#include "host/view/page/NoDocumentContext.h"
#include "host/view/page/ShownDocuments.h"
#include "host/view/window/Windows.h"
#include "host/widgets/ParentWindow.h"
#include "host/widgets/Screen.h"
#include "host/widgets/Typing.h"

namespace viewer {
namespace {

using Clock = std::chrono::steady_clock;
using namespace std::chrono_literals;

constexpr Clock::duration kSlice = 15ms, kTurnOfOthers = 30ms;

struct Work {
  HVDoc seen;                         // whose window shows the progress
  int turns;                          // of others that were under way when it began
  std::vector<HVDoc> documents = {};  // that it holds
  // The first turn of others waits for gUnnoticedWork, 300 ms by default. After that goesOn() sets
  // this to kSlice after the end of each turn.
  Clock::time_point othersDue = Clock::now() + gUnnoticedWork;
  bool isStopped = false;
  bool keepsInput = false;
  int32_t steps = 0;  // as an operation has told them
  const HSProgressMonitor* monitor = nullptr;
  void* monitorData = nullptr;

  bool holds(HVDoc document) const { return std::ranges::find(documents, document) != documents.end(); }
};

struct State {
  std::vector<std::unique_ptr<Work>> works;  // each began during the one before it
  int turns = 0;                             // of others, that are under way inside each other
  std::vector<std::function<void()>> afterwards;
};
State& state() {
  // Never deleted, so it stays usable while other statics are destroyed at exit.
  static State& instance = *new State;
  return instance;
}

// Work whose end the present caller waits for is his own: he is a part of it.
bool isOfOthers(const Work& work) { return work.turns < state().turns; }

// Work begun while turns is 0 is the caller's own as long as turns is 0. Within letOthersWork()
// turns is 1, so for whatever runs there the same work belongs to others, while work begun there
// stores 1 and is its own. A null document asks about any work of others.
bool isAtWork(HVDoc document) {
  return std::ranges::any_of(
      state().works, [&](const auto& work) { return isOfOthers(*work) && (!document || work->holds(document)); });
}

void hold(Work& work, HVDoc document) {
  if (!document || work.holds(document)) return;
  if (isAtWork(document)) refuseHeldDocument();
  work.documents.push_back(document);
}

void begin(HVDoc document, const char* text) {
  auto work = std::make_unique<Work>(windowOf(document) ? document : frontDocument(), state().turns);
  // Comes before the monitor begins and the work is pushed, so that an exception from here leaves
  // neither behind.
  hold(*work, document);
  HavrView::cancelRequested(1);  // an Escape from before was meant for something else
  if (hasScreen()) work->monitor = HavrView::progressMonitor(work->seen, &work->monitorData);
  if (const HSProgressMonitor* monitor = work->monitor) {
    monitor->begin(work->monitorData);
    monitor->setText(OwnedText(newText(std::string(text) + " (Esc stops it)")).get(), work->monitorData);
  }
  state().works.push_back(std::move(work));
}

// A main loop of its own inside the work, as a dialog has it.
void letOthersWork(const Work& present) {
  // A guard, so that the count also drops when something in the turn throws. Otherwise the work
  // would go on looking like that of others to its own caller, and goesOn() would no longer see
  // that it was stopped.
  struct Turn {
    Turn() { ++state().turns; }
    ~Turn() { --state().turns; }
  } turn;
  // Covers the documents of all work on the stack, not just the present one, until the turn is
  // over. Documents that findShown() doesn't find are passed over.
  std::vector<std::unique_ptr<DocumentHold>> holds;
  for (const auto& work : state().works)
    for (const HVDoc document : work->documents)
      if (const ShownDocument* const shown = findShown(document))
        holds.push_back(std::make_unique<DocumentHold>(documentOf(shown->document())));
  const NoDocumentContext context;
  const ModalLoop modal;
  const auto wait = beginWait(WaitFor::OtherWindows);
  // The turn ends after 30 ms, when the present work is stopped, or as soon as nothing is pending:
  // the loop doesn't block, and a pass that dispatches nothing returns FALSE. A single slow
  // handler can still make it longer.
  const Clock::time_point end = Clock::now() + kTurnOfOthers;
  while (!present.isStopped && Clock::now() < end && g_main_context_iteration(nullptr, FALSE)) continue;
}

bool goesOn(int32_t done, int32_t steps) {
  if (state().works.empty()) return !HavrView::cancelRequested(0);
  // Stays valid across letOthersWork() even if work begun there makes the vector grow, because the
  // vector holds pointers and the entries themselves don't move.
  Work& work = *state().works.back();
  if (const HSProgressMonitor* const monitor = work.monitor) {
    if (steps > 0) monitor->setDuration(steps, work.monitorData);
    // Without a number of steps the monitor gets its own value back, so it is called without a
    // claim of progress.
    monitor->setValue(steps > 0 ? done : monitor->getValue(work.monitorData), work.monitorData);
  }
  // Without a screen no turn is given in which an Escape event could arrive, so the cancel request
  // is asked for directly.
  if (!hasScreen()) {
    work.isStopped = work.isStopped || HavrView::cancelRequested(0);
  } else if (Clock::now() >= work.othersDue) {
    letOthersWork(work);
    work.othersDue = Clock::now() + kSlice;
  }
  // Looks at all work of the caller's own level, not only the last: if A has begun B directly,
  // stopping A makes B give up too. If B began during a turn that A gave to others, stopping A
  // leaves B running.
  return std::ranges::none_of(state().works, [](const auto& each) { return !isOfOthers(*each) && each->isStopped; });
}

// For operations that report to a progress monitor. setDuration only notes the steps for later;
// setValue returns nothing, so it tells the operation to stop by raising an error.
constexpr HSProgressMonitor kMonitor{.setDuration =
                                         [](int32_t steps, void*) {
                                           if (!state().works.empty()) state().works.back()->steps = steps;
                                         },
                                     .setValue =
                                         [](int32_t done, void*) {
                                           if (!goesOn(done, state().works.empty() ? 0 : state().works.back()->steps))
                                             raise(kErrorNeedsNoMessage);
                                         }};

gboolean goOnAfterwards(gpointer) {
  // The list is emptied before the first call, so whatever a callback adds waits for a later round
  // and doesn't disturb this loop.
  for (const auto& then : std::exchange(state().afterwards, {})) shielded(then);
  return G_SOURCE_REMOVE;
}

void end() {
  if (state().works.empty()) return;
  const std::unique_ptr<Work> work = std::move(state().works.back());
  state().works.pop_back();
  if (work->monitor) work->monitor->end(work->monitorData);
  // Put off to the main loop, because the code that ends the work is still running here and a
  // callback may close its document.
  if (!state().afterwards.empty()) g_idle_add(&goOnAfterwards, nullptr);
}

bool isShownIn(GtkWidget* window, HVDoc document) {
  const HVWindow shown = windowOf(document);
  return shown && GTK_WINDOW(shown->widget) == lowestWindowOf(window);
}
bool isHeldBy(const Work& work, GtkWidget* window) {
  return std::ranges::any_of(work.documents, [&](HVDoc document) { return isShownIn(window, document); });
}

// Whether the event closes a window, or is the shortcut of Close or Quit. These stop long work by themselves.
bool isToClose(const GdkEvent& event) {
  if (event.type == GDK_DELETE) return true;
  const HVMenuItem item = event.type == GDK_KEY_PRESS ? shortcutFor(event.key) : HVMenuItem();
  return item && (item->name == atom("Close") || item->name == atom("Quit"));
}

}  // namespace

bool isKeptByLongWork(const GdkEvent& event) {
  if (state().turns == 0) return false;
  GtkWidget* const window = windowAt(event.any.window);
  GtkWidget* const question = gtk_grab_get_current();  // gets what is meant for other windows
  // A grab in another window takes the input there, so nothing is withheld on behalf of this one.
  if (question && lowestWindowOf(question) != lowestWindowOf(window)) return false;
  bool isKept = false;
  // Goes through all work of others, so one Escape may stop several. The exchange of isKept below
  // lets the event be stored, or the bell ring, once at most. An event that closes passes through
  // unless the work keeps its input.
  for (const auto& work : state().works) {
    if (!isOfOthers(*work)) continue;
    const bool isHeld = isHeldBy(*work, window);
    const bool isStop = isEscape(event) && (!work->keepsInput || comesAfterPause(event));
    if (isStop && (isHeld || isShownIn(window, work->seen)))
      isKept = work->isStopped = true;
    else if (isHeld && (work->keepsInput || !isToClose(event)) && !std::exchange(isKept, true)) {
      if (work->keepsInput)
        keepInput(event);
      else if (event.type == GDK_KEY_PRESS && !event.key.is_modifier)
        gtk_widget_error_bell(window);  // it is lost
    }
  }
  return isKept;
}

bool isHeldByLongWork(GtkWidget* window) {
  return std::ranges::any_of(state().works,
                             [&](const auto& work) { return isOfOthers(*work) && isHeldBy(*work, window); });
}

bool stopLongWorkFirst(HVDoc document, std::function<void()> then) {
  bool goesOn = false;
  for (const auto& work : state().works) {
    // A null document matches all work. The caller's own work counts here too, unlike in
    // isAtWork().
    if (document && !work->holds(document)) continue;
    goesOn = true;
    if (!work->keepsInput) work->isStopped = true;
  }
  // Stored only when some work matched. On false the caller still has to do the closing itself, as
  // `then` is dropped.
  if (goesOn && then) state().afterwards.push_back(std::move(then));
  return goesOn;
}

void keepInputOfLongWork() {
  if (!state().works.empty()) state().works.back()->keepsInput = true;
}

void provideLongWork() {
  HostTable& interface = *gHavrViewUserInterfaceHFT;
  interface.provide<HavrViewUserInterface::beginLongWork, &begin>();
  interface.provide<HavrViewUserInterface::holdForLongWork, [](HVDoc document) {
    if (!state().works.empty()) hold(*state().works.back(), document);
  }>();
  interface.provide<HavrViewUserInterface::longWorkGoesOn, &goesOn>();
  interface.provide<HavrViewUserInterface::endLongWork, &end>();
  interface.provide<HavrViewUserInterface::isAtWork, &isAtWork>();
  interface.provide<HavrViewUserInterface::longWorkMonitor, [] { return &kMonitor; }>();
}

}  // namespace viewer

#include "tests/support/driver/ViewerLoop.h"

#include <gtk/gtk.h>
#include <sys/mman.h>
#include <ucontext.h>

#include "host/view/input/Input.h"

#ifdef __SANITIZE_ADDRESS__
#include <sanitizer/common_interface_defs.h>
#else
#define __sanitizer_start_switch_fiber(...)
#define __sanitizer_finish_switch_fiber(...)
#endif

namespace driver {
namespace {

constexpr size_t kStackSize = 8 << 20;
// A drag loop asks for events several times a round. After so many askings without any it has drawn the last one.
constexpr int kRestsOfDrag = 8;
// Idle work that never ends, such as reading a long document, does not keep the test from going on. The wait is
// counted in ticks of the main loop, so that one slow turn on a busy machine does not use it up.
constexpr guint kTick = 25;  // milliseconds
constexpr int kTicksOfLongestRun = 10;

struct Side {
  ucontext_t context;
  const void* stack = nullptr;
  size_t stackSize = 0;
};
Side testSide, viewerSide;
bool isStarted = false, isViewersTurn = false, isNested = false;
int restsLeft = 0, ticksLeft = 0;

void switchSides(Side& from, Side& to) {
  [[maybe_unused]] void* sanitizerState = nullptr;
  __sanitizer_start_switch_fiber(isStarted ? &sanitizerState : nullptr, to.stack, to.stackSize);
  swapcontext(&from.context, &to.context);
  __sanitizer_finish_switch_fiber(sanitizerState, nullptr, nullptr);
}

void backToTest(bool nested) {
  isNested = nested;
  isViewersTurn = false;
  switchSides(viewerSide, testSide);
}

// The display may answer the viewer with new events.
bool displayIsQuiet() {
  gdk_display_sync(gdk_display_get_default());
  return !gdk_events_pending();
}

// What was typed during a wait is handed out after it, with pauses, and newer input comes behind that.
gboolean stopIfQuiet(gpointer) {
  if (isViewersTurn && displayIsQuiet() && !viewer::isReplayingInput()) backToTest(g_main_depth() > 1);
  return G_SOURCE_CONTINUE;
}

gboolean stopIfLongBusy(gpointer) { return --ticksLeft > 0 ? G_SOURCE_CONTINUE : stopIfQuiet(nullptr); }

void restInDrag() {
  if (!isViewersTurn) return;
  if (!displayIsQuiet())
    restsLeft = kRestsOfDrag;
  else if (--restsLeft <= 0)
    backToTest(true);
}

void runViewer() {
  __sanitizer_finish_switch_fiber(nullptr, &testSide.stack, &testSide.stackSize);
  gtk_main();
  isStarted = false;
  backToTest(false);
}

void startViewer() {
  static void* const stack =
      mmap(nullptr, kStackSize, PROT_READ | PROT_WRITE, MAP_PRIVATE | MAP_ANONYMOUS | MAP_STACK, -1, 0);
  getcontext(&viewerSide.context);
  viewerSide.stack = viewerSide.context.uc_stack.ss_sp = stack;
  viewerSide.stackSize = viewerSide.context.uc_stack.ss_size = kStackSize;
  makecontext(&viewerSide.context, &runViewer, 0);
  isStarted = true;
}

}  // namespace

void runViewerUntilIdle() {
  if (!isStarted) startViewer();
  gdk_display_sync(gdk_display_get_default());
  const guint whenIdle = g_idle_add_full(G_PRIORITY_LOW + 1, &stopIfQuiet, nullptr, nullptr);
  const guint whenBusy = g_timeout_add_full(G_PRIORITY_DEFAULT_IDLE, kTick, &stopIfLongBusy, nullptr, nullptr);
  ticksLeft = kTicksOfLongestRun;
  restsLeft = kRestsOfDrag;
  viewer::gInsteadOfRest = &restInDrag;
  isViewersTurn = true;
  switchSides(testSide, viewerSide);
  viewer::gInsteadOfRest = nullptr;
  g_source_remove(whenIdle);
  g_source_remove(whenBusy);
}

void postToViewer(std::function<void()> work) {
  using Work = std::function<void()>;
  g_idle_add_full(
      G_PRIORITY_DEFAULT,
      [](gpointer posted) -> gboolean {
        (*static_cast<Work*>(posted))();
        return G_SOURCE_REMOVE;
      },
      new Work(std::move(work)), [](gpointer posted) { delete static_cast<Work*>(posted); });
}

bool viewerIsInNestedLoop() { return isNested; }

void endViewerLoop() {
  if (!isStarted) return;
  postToViewer(&gtk_main_quit);
  runViewerUntilIdle();
}

}  // namespace driver

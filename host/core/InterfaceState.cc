#include "host/core/InterfaceState.h"

#include <glib.h>

#include <utility>
#include <vector>

#include "host/core/Errors.h"

namespace viewer {
namespace {

struct State {
  std::vector<std::function<void()>> refreshers;
  guint source = 0;
  bool isRefreshing = false, wasAskedMeanwhile = false;
};
State& state() {
  static State& instance = *new State;
  return instance;
}

}  // namespace

void interfaceChanged() {
  if (state().source || state().refreshers.empty()) return;
  state().source = g_idle_add(
      [](gpointer) -> gboolean {
        state().source = 0;
        refreshInterfaceNow();
        return G_SOURCE_REMOVE;
      },
      nullptr);
}

void whenInterfaceChanges(std::function<void()> refresh) { state().refreshers.push_back(std::move(refresh)); }

// A refresh never runs inside another one, which is in the midst of its lists: a button that is asked may run a main
// loop.
void refreshInterfaceNow() {
  if (std::exchange(state().isRefreshing, true)) {
    state().wasAskedMeanwhile = true;
    return;
  }
  for (size_t i = 0; i < state().refreshers.size(); ++i) shielded(state().refreshers[i]);
  state().isRefreshing = false;
  if (std::exchange(state().wasAskedMeanwhile, false)) interfaceChanged();
}

bool isRefreshingInterface() { return state().isRefreshing; }

}  // namespace viewer

/*
 * Gathers reports of change, however many come before the main loop is idle, into a single idle
 * call that runs the registered refreshers in the order of their registration.
 */
#include "host/view/menus/InterfaceState.h"

#include <glib.h>

#include <utility>
#include <vector>

namespace viewer {
namespace {

struct State {
  std::vector<std::function<void()>> refreshers;
  guint source = 0;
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
        // Cleared first, so that a change reported by a refresher books another idle call.
        state().source = 0;
        refreshInterfaceNow();
        return G_SOURCE_REMOVE;
      },
      nullptr);
}

void whenInterfaceChanges(std::function<void()> refresh) { state().refreshers.push_back(std::move(refresh)); }

void refreshInterfaceNow() {
  for (size_t i = 0; i < state().refreshers.size(); ++i) state().refreshers[i]();
}

}  // namespace viewer

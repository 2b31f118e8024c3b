/*
 * Wraps a GLib source that becomes ready only through its ready time, which ring() sets and
 * dispatch() clears.
 */
#include "plugin/sync/link/MainLoopBell.h"

#include <glib.h>

namespace {

gboolean dispatch(GSource* source, GSourceFunc callback, gpointer data) {
  // Cleared before the callback, so that a ring during the call brings another one instead of
  // being lost.
  g_source_set_ready_time(source, -1);
  return callback(data);
}

GSourceFuncs gFunctions{nullptr, nullptr, &dispatch, nullptr, nullptr, nullptr};

}  // namespace

MainLoopBell::MainLoopBell(std::function<void()> heard)
    : heard_(std::move(heard)), source_(g_source_new(&gFunctions, sizeof(GSource))) {
  const GSourceFunc hear = [](gpointer bell) -> gboolean {
    static_cast<MainLoopBell*>(bell)->heard_();
    return G_SOURCE_CONTINUE;
  };
  g_source_set_callback(source_, hear, this, nullptr);
  // The null context is the default one, whose loop will make the calls.
  g_source_attach(source_, nullptr);
}

MainLoopBell::~MainLoopBell() {
  g_source_destroy(source_);
  g_source_unref(source_);
}

void MainLoopBell::ring() { g_source_set_ready_time(source_, 0); }

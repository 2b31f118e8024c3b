/*
 * Gathers news from feeds and turns it into one desktop notification. newsCame remembers how much
 * was unread and starts a timer; when it ends, tell counts what has been added since and passes
 * the text to a background task. That task may block on the message bus without holding up the
 * event loop.
 */
#include "synchronizer/program/Alerts.h"

#include <gio/gio.h>

#include <cstdlib>

using namespace std::chrono_literals;

namespace {

// More news may follow at once, and a viewer marks as read what it shows.
constexpr auto kGatheringTime = 10s;

std::string counted(int64_t count, const std::string& what) {
  return std::to_string(count) + " new " + what + (count == 1 ? "" : "s");
}

// Whether the desktop has a message bus. Without this question GLib would start one of its own.
bool hasSessionBus() {
  const char* const folder = std::getenv("XDG_RUNTIME_DIR");
  return std::getenv("DBUS_SESSION_BUS_ADDRESS") ||
         (folder && access((folder + std::string("/bus")).c_str(), F_OK) == 0);
}

void notify(const std::string& text) {
  constexpr int kMilliseconds = 10'000, kUsualTime = -1;
  GDBusConnection* const bus = hasSessionBus() ? g_bus_get_sync(G_BUS_TYPE_SESSION, nullptr, nullptr) : nullptr;
  if (!bus) return;
  // GLib ends the process by default when the shared bus connection closes.
  g_dbus_connection_set_exit_on_close(bus, FALSE);
  GVariant* const reply = g_dbus_connection_call_sync(
      bus, "org.freedesktop.Notifications", "/org/freedesktop/Notifications", "org.freedesktop.Notifications", "Notify",
      g_variant_new("(susssasa{sv}i)", "Marqel", 0u, "marqel-viewer", "Review Tracker", text.c_str(), nullptr, nullptr,
                    kUsualTime),
      nullptr, G_DBUS_CALL_FLAGS_NONE, kMilliseconds, nullptr, nullptr);
  if (reply) g_variant_unref(reply);
  g_object_unref(bus);
}

}  // namespace

void Alerts::newsCame(ResourceID feed, int64_t unreadBefore) {
  // emplace keeps the first count of a feed: with 3 unread before the first news and 8 at the end,
  // 5 are new.
  unreadBefore_.emplace(feed, unreadBefore);
  if (!due_.isRunning())
    due_.start(std::max<EventLoop::Clock::duration>(kGatheringTime, next_ - EventLoop::Clock::now()));
}

void Alerts::tell() {
  int64_t comments = 0, items = 0;
  // Taking the map empties it for the next round. Items read meanwhile could make the difference
  // negative, hence the 0.
  for (const auto& [feed, before] : std::exchange(unreadBefore_, {}))
    (store_.isOfReview(feed) ? comments : items) += std::max<int64_t>(store_.countUnread(feed) - before, 0);
  const std::chrono::seconds window(store_.alertWindow());
  // A window of 0 turns messages off; the gathered counts are dropped.
  if (window == 0s || comments + items == 0) return;
  next_ = EventLoop::Clock::now() + window;
  std::string text = comments ? counted(comments, "or changed comment") + " in your reviews" : "";
  if (items) text += (comments ? ", " : "") + counted(items, "item") + " in your subscriptions";
  telling_.emplace(
      loop_, [text](const std::atomic<bool>&) { notify(text); }, [] {}, [] {});
}

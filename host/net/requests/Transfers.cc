/*
 * Lets libcurl work inside GLib's main loop. Through two callbacks libcurl tells which sockets to
 * watch and when its timer is due, and both become GLib sources that lead to serve. There libcurl
 * moves the data on, and finished transfers are reported. pollTransfers takes the same way with
 * its own wait in place of the main loop. A Transfer belongs to the multi handle just as long as
 * its whenDone_ is set.
 */
#include "host/net/requests/Transfers.h"

#include <glib-unix.h>
#include <poll.h>

#include <algorithm>
#include <map>
#include <memory>
#include <utility>
#include <vector>

#include "host/api/HostTypes.h"
#include "host/core/Errors.h"

namespace viewer {

class Transfers {
 public:
  static inline Transfers* instance = nullptr;  // made at the first transfer
  static Transfers& get() { return instance ? *instance : *(instance = new Transfers); }

  // libcurl may still call watch and setTimer while it closes its connections, so the cleanup
  // comes first and the sources that are left are removed after it.
  ~Transfers() {
    curl_multi_cleanup(multi);
    setTimer(-1);
    for (const auto& [socket, watch] : watches_) g_source_remove(watch.source);
  }

  // Waits for the sockets or for libcurl's timer, whichever comes first: with longest 100 and due
  // 30 it waits 30 ms, with due -1 (no timer) 100. The list is a copy, since serve can change
  // watches_ through watch.
  void poll(long longest) {
    std::vector<pollfd> sockets;
    for (const auto& [socket, watch] : watches_) sockets.push_back({socket, watch.events, 0});
    long due = -1;
    curl_multi_timeout(multi, &due);
    ::poll(sockets.data(), sockets.size(), int(due < 0 ? longest : std::min(due, longest)));
    for (const pollfd& each : sockets)
      if (each.revents) serve(each.fd);
    serve(CURL_SOCKET_TIMEOUT);
  }

  CURLM* const multi = curl_multi_init();

 private:
  static constexpr int kPriority = G_PRIORITY_DEFAULT_IDLE;  // a fast server does not keep the window from drawing

  struct Watch {
    short events;
    guint source;
  };

  Transfers() {
    const curl_socket_callback watch = [](CURL*, curl_socket_t socket, int what, void* self, void*) {
      static_cast<Transfers*>(self)->watch(socket, what);
      return 0;
    };
    const curl_multi_timer_callback setTimer = [](CURLM*, long milliseconds, void* self) {
      static_cast<Transfers*>(self)->setTimer(milliseconds);
      return 0;
    };
    curl_multi_setopt(multi, CURLMOPT_SOCKETFUNCTION, watch);
    curl_multi_setopt(multi, CURLMOPT_SOCKETDATA, this);
    curl_multi_setopt(multi, CURLMOPT_TIMERFUNCTION, setTimer);
    curl_multi_setopt(multi, CURLMOPT_TIMERDATA, this);
    curl_multi_setopt(multi, CURLMOPT_MAXCONNECTS, 8L);  // kept to be used again; else four for each transfer
  }

  void watch(curl_socket_t socket, int what) {
    // The conditions of a source stay as they were made, so each change of direction replaces the
    // source.
    if (const auto old = watches_.extract(socket)) g_source_remove(old.mapped().source);
    if (what == CURL_POLL_REMOVE || what == CURL_POLL_NONE) return;
    const auto events = short((what & CURL_POLL_IN ? POLLIN : 0) | (what & CURL_POLL_OUT ? POLLOUT : 0));
    const GUnixFDSourceFunc isReady = [](int ready, GIOCondition, gpointer self) -> gboolean {
      static_cast<Transfers*>(self)->serve(ready);
      return G_SOURCE_CONTINUE;
    };
    watches_[socket] = {events, g_unix_fd_add_full(kPriority, socket, GIOCondition(events), isReady, this, nullptr)};
  }

  void setTimer(long milliseconds) {
    if (timer_) g_source_remove(std::exchange(timer_, 0));
    if (milliseconds < 0) return;
    const GSourceFunc isDue = [](gpointer data) -> gboolean {
      auto& self = *static_cast<Transfers*>(data);
      // GLib removes this source on return. Zero keeps setTimer from removing it too, and shows
      // afterwards whether serve has already asked for a new timer.
      self.timer_ = 0;
      self.serve(CURL_SOCKET_TIMEOUT);
      // libcurl does not ask again for a timer that came a little early.
      if (long due = -1; !self.timer_ && curl_multi_timeout(self.multi, &due) == CURLM_OK) self.setTimer(due);
      return G_SOURCE_REMOVE;
    };
    timer_ = g_timeout_add_full(kPriority, guint(milliseconds), isDue, this, nullptr);
  }

  void serve(curl_socket_t socket) {
    int count = 0;
    // With 0 for the events libcurl finds out by itself what the socket is ready for.
    curl_multi_socket_action(multi, socket, 0, &count);
    while (const CURLMsg* message = curl_multi_info_read(multi, &count)) {
      Transfer* transfer = nullptr;
      curl_easy_getinfo(message->easy_handle, CURLINFO_PRIVATE, &transfer);
      // The message is no longer valid once stop has removed the handle, and stop empties
      // whenDone_: both are copied before.
      const CURLcode result = message->data.result;
      const auto whenDone = transfer->whenDone_;
      transfer->stop();
      whenDone(result);
    }
  }

  std::map<curl_socket_t, Watch> watches_;
  guint timer_ = 0;
};

Transfer::Transfer() : handle_(curl_easy_init()) {
  if (!handle_) raise(kErrorNoMemory);
  set(CURLOPT_PRIVATE, this);
}

Transfer::~Transfer() {
  stop();
  curl_easy_cleanup(handle_);
}

// On failure the function is called at once, before begin returns, and whenDone_ stays empty.
void Transfer::begin(std::function<void(CURLcode)> whenDone) {
  if (curl_multi_add_handle(Transfers::get().multi, handle_) != CURLM_OK) return whenDone(CURLE_FAILED_INIT);
  whenDone_ = std::move(whenDone);
}

// Does nothing unless the transfer is under way, so a second call does no harm.
void Transfer::stop() {
  if (std::exchange(whenDone_, nullptr)) curl_multi_remove_handle(Transfers::get().multi, handle_);
}

// Only for values that libcurl gives as a long; 0 if it gives none.
long Transfer::number(CURLINFO what) const {
  long value = 0;
  curl_easy_getinfo(handle_, what, &value);
  return value;
}

void pollTransfers(std::chrono::milliseconds longest) { Transfers::get().poll(longest.count()); }

// The next transfer makes a new instance.
void endTransfers() { delete std::exchange(Transfers::instance, nullptr); }

}  // namespace viewer

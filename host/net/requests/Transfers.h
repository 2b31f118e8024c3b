// All transfers of the viewer: one multi handle of libcurl, which reuses connections.
//
// They move on whenever GLib's main loop runs, or when pollTransfers is called instead. Without a transfer nothing is
// watched and no timer runs.
#pragma once

#include <curl/curl.h>

#include <chrono>
#include <functional>

namespace viewer {

class Transfer {
 public:
  Transfer();  // raises when libcurl has none to give
  ~Transfer();
  Transfer(const Transfer&) = delete;
  Transfer& operator=(const Transfer&) = delete;

  CURL* handle() const { return handle_; }
  // Begins the transfer, once it is set up. The function must not destroy the transfer.
  void begin(std::function<void(CURLcode)> whenDone);
  void stop();  // reports nothing; what it has learnt can still be asked

  template <class Value>
  void set(CURLoption option, Value value) {
    curl_easy_setopt(handle_, option, value);
  }
  long number(CURLINFO what) const;

 private:
  friend class Transfers;
  CURL* const handle_;
  std::function<void(CURLcode)> whenDone_;  // empty unless it is under way
};

// Waits at most that long for news of any transfer, and deals with it. Nothing else runs.
void pollTransfers(std::chrono::milliseconds longest);

// Closes the connections that wait to be used again. No transfer may be under way.
void endTransfers();

}  // namespace viewer

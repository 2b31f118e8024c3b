// Answers the Synchronizer's requests for a log-in: from the store, from what the user typed before, or by asking.
//
// A log-in that the server has refused is not offered again, and after Cancel a realm is left alone for five minutes.
#pragma once

#include <chrono>
#include <map>
#include <optional>
#include <string>

class ResourceLogins {
 public:
  // `refused` is the log-in that was tried last, if any. Answers the one to try next, which is empty for the one in the
  // store; none when there is none to be had.
  std::optional<std::string> answer(const std::string& url, const std::string& realm, const std::string& refused);
  void forget() { cache_.clear(); }

 private:
  struct CAuthResultCacheItem {
    std::string value;  // typed, and not stored
    std::optional<std::chrono::steady_clock::time_point> cancelled;
  };
  std::map<std::pair<std::string, std::string>, CAuthResultCacheItem> cache_;  // by server and realm
};

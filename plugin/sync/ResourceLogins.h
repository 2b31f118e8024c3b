// Answers the Synchronizer's requests for a log-in: from the store, from what the user typed before, or by asking.
//
// A log-in that the server has refused is not offered again. But what the person has just answered each resource gets
// once: it may have been refused the very same before, by a server that takes it now. After Cancel a realm is left
// alone for five minutes; after a second one, until the person asks for something there: an upload that waits comes
// again every five minutes.
#pragma once

#include <chrono>
#include <map>
#include <optional>
#include <set>
#include <string>

#include "plugin/net/http/CredentialPrompt.h"

struct LogInAnswer {
  CredentialAnswer kind;
  std::string authinfo = {};  // the log-in to try next; empty for the one in the store
};

// A text for the question that says of which review the address is; none for other addresses.
inline CHSText (*gPurposeOfAddress)(const std::string& url) = nullptr;

class ResourceLogins {
 public:
  // `refused` is the log-in that was tried last, if any. `isWished`: the person has asked for it, and may wait.
  LogInAnswer answer(const std::string& url, const std::string& realm, const std::string& refused, bool isWished);
  void forget() { cache_.clear(); }
  void forgetCancelled() {
    for (auto& [place, known] : cache_) known.cancelled.reset(), known.cancelCount = 0;
  }

 private:
  using Time = std::chrono::steady_clock::time_point;
  struct CAuthResultCacheItem {
    std::string value;  // typed, and not stored
    std::optional<Time> answered;
    std::set<std::string> haveAnswer;  // the URLs of those that got it
    std::optional<Time> cancelled;
    int cancelCount = 0;
  };
  std::map<std::pair<std::string, std::string>, CAuthResultCacheItem> cache_;  // by server and realm
};

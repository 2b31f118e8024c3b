// The clients that plug-ins send their requests through, with the log-ins that each has learnt; and the cookies.
// All of it is kept in memory, until the viewer ends.
#pragma once

#include <chrono>
#include <map>
#include <memory>
#include <optional>
#include <string>

#include "host/api/Wirola.h"
#include "host/net/Address.h"

namespace viewer {

// A log-in, and how it goes over the wire: CURLAUTH_BASIC or CURLAUTH_DIGEST.
struct Authorization {
  LogIn logIn;
  unsigned long method = 0;
  std::string folder = {};  // where the server asked for it
};

struct Client {
  // What a client knows for servers, or for proxies.
  struct Authentication {
    Wirola::AuthenticationProcedure* procedure = nullptr;
    bool isOn = false;
    std::map<std::pair<std::string, std::string>, Authorization> known = {};  // by site and realm
  };

  std::string userAgent, accept;
  EFSClientMode mode = kEFSRequestClient;
  Authentication servers = {}, proxies = {};
  std::chrono::milliseconds longestConnecting{30'000}, longestSilence{120'000};
};

// Answers null for kNoEFSClient, and for a client that was deleted.
std::shared_ptr<Client> findClient(int32_t id);

// Keeps the log-in that the person wrote into the address of a document. File clients try it at that site before they
// ask.
void offerLogIn(const Address& address);
std::optional<LogIn> offeredLogIn(const std::string& site);

// Answers the value of the header "Cookie"; empty when there are none.
std::string cookiesFor(const Address& address);

}  // namespace viewer

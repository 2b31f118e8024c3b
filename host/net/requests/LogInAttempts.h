// How one request gets past one server or proxy that asks who is there: it tries what is known, each log-in once, and
// then asks the client's procedure for as long as that has an answer.
#pragma once

#include <vector>

#include "host/net/requests/Clients.h"

namespace viewer {

// Answers the realm that a "WWW-Authenticate" or "Proxy-Authenticate" header names for that method: "Basic" or
// "Digest".
std::string realmIn(std::string_view challenges, std::string_view method);

class LogInAttempts {
 public:
  // With client data the log-in belongs to the request: then nothing is looked up, and nothing remembered.
  LogInAttempts(Client::Authentication& client, Address peer, void* clientData);

  // The log-in is tried before anybody is asked.
  void offer(const LogIn& logIn) { offered_ = logIn; }
  // Begins with what this peer has accepted for the folder by one of these methods, so that the first try is not in
  // vain.
  void useKnown(unsigned long methods);

  // Finds the next log-in after a refusal. False when there is nothing more to try.
  bool findNext(const std::string& realm, unsigned long method);
  const std::optional<Authorization>& current() const { return current_; }
  bool wasDeclined() const { return wasDeclined_; }  // the procedure had no answer

 private:
  std::optional<LogIn> ask(const std::string& realm);

  Client::Authentication& client_;
  const Address peer_;
  void* const clientData_;
  std::optional<LogIn> offered_;
  std::optional<Authorization> current_;
  std::vector<Authorization> tried_;
  int32_t attempt_ = 0;
  bool wasDeclined_ = false;
};

}  // namespace viewer

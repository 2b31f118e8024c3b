// A scripted server that answers each whole request with the very bytes that a function gives, and keeps the requests.
//
//   CannedServer server([](const CannedServer::Request& request) { return CannedServer::reply(200, "<a/>"); });
#pragma once

#include "tests/support/sync/ScriptedServer.h"

class CannedServer {
 public:
  struct Request {
    std::string verb, path, head, body;
    std::string header(const std::string& name) const;  // empty when there is none
  };
  // With this answer nothing is sent, and the connection stays open.
  static inline const std::string kSilence = "(silence)";
  // Each of the headers ends in CR LF.
  static std::string reply(int status, const std::string& body = "", const std::string& headers = "");

  explicit CannedServer(std::function<std::string(const Request&)> answer);  // called for one request at a time

  std::string url(const std::string& path = "") const { return server_.url(path); }
  std::vector<Request> requests() const;

 private:
  void serve(ScriptedServer::Exchange& exchange);

  const std::function<std::string(const Request&)> answer_;
  mutable std::mutex mutex_;
  std::vector<Request> requests_;
  const ScriptedServer server_;
};

/*
 * Answers HTTP requests with texts that a test's function supplies, and records each request
 * before that function sees it.
 */
#include "tests/support/CannedServer.h"

#include <string.h>

#include "tests/support/TestServer.h"

std::string CannedServer::Request::header(const std::string& name) const {
  const char* line = strcasestr(head.c_str(), ("\r\n" + name + ": ").c_str());
  if (!line) return "";
  // Skips the line break before the name and the colon and space after it, four characters in all.
  const char* value = line + name.size() + 4;
  return {value, strcspn(value, "\r")};
}

std::string CannedServer::reply(int status, const std::string& body, const std::string& headers) {
  return "HTTP/1.1 " + std::to_string(status) +
         " X\r\nConnection: close\r\nContent-Length: " + std::to_string(body.size()) + "\r\n" + headers + "\r\n" + body;
}

CannedServer::CannedServer(std::function<std::string(const Request&)> answer)
    : answer_(std::move(answer)), server_([this](auto& exchange) { serve(exchange); }) {
  TestServer::clearProxyVariables();
}

std::vector<CannedServer::Request> CannedServer::requests() const {
  const std::lock_guard lock(mutex_);
  return requests_;
}

void CannedServer::serve(ScriptedServer::Exchange& exchange) {
  Request request{exchange.method, exchange.path, exchange.head, exchange.readBody()};
  std::unique_lock lock(mutex_);
  // The lock is held during the call, so the function must not call requests(), which would wait
  // forever. It is released before sending, so a silent connection does not hold up the others.
  const std::string answer = answer_(requests_.emplace_back(std::move(request)));
  lock.unlock();
  if (answer == kSilence)
    exchange.holdUntil();
  else
    exchange.send(answer);
}

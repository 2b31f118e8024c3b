// An HTTP server in this process for what a real one does not do on demand: stall, break off, never end, lie.
//
//   ScriptedServer server([](auto& exchange) { exchange.answer(302, "", "Location: /other\r\n"); });
//
// The script runs on a thread for each request; the connection closes when it returns.
#pragma once

#include <atomic>
#include <functional>
#include <mutex>
#include <string>
#include <thread>
#include <vector>

#include "synchronizer/shared/files/FileDescriptor.h"

class ScriptedServer {
 public:
  class Exchange {
   public:
    std::string method, path, head;

    std::string readBody();
    void answer(int status, const std::string& body = "", const std::string& headers = "");
    bool send(std::string_view bytes);  // false when the client or the server has gone
    void holdUntil(const std::function<bool()>& condition = [] { return false; });  // or until the server ends

   private:
    friend class ScriptedServer;
    Exchange(const ScriptedServer& server, FileDescriptor socket) : server_(server), socket_(std::move(socket)) {}
    bool receive();

    const ScriptedServer& server_;
    FileDescriptor socket_;
    std::string input_;
  };

  explicit ScriptedServer(std::function<void(Exchange&)> script);
  ~ScriptedServer();

  std::string url(const std::string& path = "") const {
    return "http://127.0.0.1:" + std::to_string(port_) + "/" + path;
  }
  std::vector<std::string> requests() const;  // as they began: "GET /a.xml"

 private:
  void serve(FileDescriptor socket);

  const std::function<void(Exchange&)> script_;
  FileDescriptor listener_;
  int port_ = 0;
  std::atomic<bool> ending_ = false;
  mutable std::mutex mutex_;
  std::vector<std::string> requests_;
  std::thread acceptor_;
};

// An RSS 2.0 feed whose items have these titles, and guids that are the same.
std::string feedWithItems(const std::vector<std::string>& titles, const std::string& moreOfChannel = "");
// Answers what a WebDAV server says to PROPFIND for files at these addresses.
std::string listingOf(const std::vector<std::string>& addresses);

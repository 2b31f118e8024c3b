// One request, which to the host is a file: write its body, read its reply. All HTTP of the plug-in goes through it.
//
//   CHTTPFile file(client, url, "PUT");
//   if (!file || !file.writeBody(stream) || !IsHTTPSuccess(file.awaitStatus())) ...
//
// One that goes out of scope before it was sent is never sent, so no server gets half a body for a whole one.
#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "plugin/net/http/HTTPClients.h"

// Gets the body of a reply piece by piece, and then one call without bytes, which has the error if there was one. It
// answers whether to go on.
using ContentProcedure = std::function<bool(std::string_view bytes, int32_t error)>;

// While this is on, the bodies of requests that are waited for, and of their replies, go to the console of scripts.
void setEnableWireDump(bool on);
bool getEnableWireDump();

class CHTTPFile {
 public:
  // Without a verb it is POST when it has a body, else GET. Not open without a client, or for a URL that is no use.
  CHTTPFile(const HTTPClient& client, const std::string& url, const std::string& verb);
  ~CHTTPFile();
  CHTTPFile(const CHTTPFile&) = delete;
  CHTTPFile& operator=(const CHTTPFile&) = delete;
  explicit operator bool() const { return file_ != nullptr; }

  // --- The request
  void dumpIfEnabled() { isDumping_ = getEnableWireDump(); }
  // A name that is no token is passed over, and values lose their line ends.
  void setHeader(const std::string& name, std::string value);
  bool writeRequestBytes(std::string_view bytes);
  bool writeBody(HSStream stream);  // all that is left in it; none for null

  // A reply that is longer ends with the error kEFSTooLarge: some servers never stop. Who has no such limit asks
  // with each piece whether there is room for more.
  void setLongestReply(int64_t bytes) { longestReply_ = bytes; }

  // --- The reply. Each of these three sends the request.
  // Answers what the procedure said last.
  bool readResponseSync(const ContentProcedure& procedure);
  // The procedure is called from the main loop, and must not raise. In its last call it may destroy this file.
  void startAsyncRead(ContentProcedure procedure);
  // Drops the body. Without a reply it answers the error.
  int32_t awaitStatus();

  int32_t status() const;
  std::string header(const char* name) const;  // empty when there is none

 private:
  void send();
  int32_t counted(int32_t bytes);  // an error when that makes the reply too long
  void dumpWireText(std::string_view bytes) const;
  void readNext(int32_t offset);
  static Wirola::ReadCompletion asyncReadCompleted;

  HSFile file_ = nullptr;
  bool isSent_ = false, isDumping_ = false;
  std::vector<char> buffer_;
  int64_t longestReply_ = 128 << 20, received_ = 0;  // who gets a reply has all of it in memory
  ContentProcedure asyncProcedure_;
};

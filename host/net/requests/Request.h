// One HTTP request, from its headers and body to the last byte of the reply. It is sent again for each log-in that is
// tried. It never waits: RequestFiles.cc does that.
#pragma once

#include <functional>
#include <vector>

#include "host/net/requests/LogInAttempts.h"
#include "host/net/requests/Transfers.h"

namespace viewer {

class Request {
 public:
  // Without a verb the request is a POST when it has a body, else a GET.
  Request(Address address, std::string verb);
  Request(const Request&) = delete;
  Request& operator=(const Request&) = delete;

  const Address& address() const { return address_; }

  // --- Until it is sent
  void bind(std::shared_ptr<Client> client, void* clientData);
  void setHeader(std::string_view name, std::string_view value);
  bool addToBody(std::string_view bytes);  // false when it is too late
  bool isSent() const { return state_ != State::kComposing; }
  // Call this once. Without a client it fails, and nothing goes out.
  void send();
  void abort();

  // --- The reply
  // Called when hasNews() or needsLogIn() may have become true, from inside libcurl: it must only take a note.
  std::function<void()> whenChanged = [] {};
  bool needsLogIn() const { return state_ == State::kRefused; }
  // Finds another log-in and sends the request again, or else lets the refusal be the reply. May open a dialog.
  void logIn();
  bool hasNews() const;
  // Call this when there are news. Answers the number of bytes, 0 at the end, or an EFSError.
  int32_t take(void* buffer, int32_t count);

  int64_t bytesReceived() const { return bytesReceived_; }

  bool hasEnded() const { return state_ == State::kEnded; }
  int32_t status() const { return status_; }  // 0 without a reply
  int32_t error() const { return error_; }
  bool wasLogInDeclined() const;
  std::optional<std::string> header(const char* name) const;  // several of one name are joined by commas

 private:
  enum class State { kComposing, kUnderWay, kRefused, kEnded };
  using HeaderList = std::unique_ptr<curl_slist, void (*)(curl_slist*)>;

  void beginTransfer();
  void setUpMessage();
  void setUpLogIns();
  size_t receiveHeader(std::string_view line);
  size_t receive(std::string_view bytes);
  void transferEnded(CURLcode result);
  bool isProxyAway() const;
  void end(int32_t error);
  bool isRefusal() const { return status_ == 401 || status_ == 407; }

  const Address address_;
  std::string verb_, body_;
  std::vector<std::pair<std::string, std::string>> headers_;
  std::shared_ptr<Client> client_;
  std::optional<LogInAttempts> atServer_, atProxy_;

  State state_ = State::kComposing;
  HeaderList headerList_{nullptr, &curl_slist_free_all};
  std::optional<Transfer> transfer_;
  int port_ = 0;  // that was called last, of the server or of the proxy
  size_t headerBytes_ = 0;
  std::string received_;
  size_t taken_ = 0;
  int64_t bytesReceived_ = 0;
  bool hasAllHeaders_ = false, isPaused_ = false;
  int32_t status_ = 0, error_ = 0;
};

// True for what may stand as a verb, or as the name of a header.
bool isToken(std::string_view text);

}  // namespace viewer

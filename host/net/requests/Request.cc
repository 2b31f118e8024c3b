#include "host/net/requests/Request.h"

#include <glib.h>
#include <netinet/in.h>
#include <sys/socket.h>

#include <algorithm>

#include "host/net/CurlSetup.h"

namespace viewer {
namespace {

constexpr size_t kMostHeaderBytes = 256 << 10;
constexpr size_t kMostUnread = 4 << 20;  // then the server has to wait for the reader
constexpr long kPiece = 512 << 10;

bool isSameName(const std::string& a, const std::string& b) { return g_ascii_strcasecmp(a.c_str(), b.c_str()) == 0; }

int32_t errorOf(CURLcode result, bool isForProxy) {
  if (result == CURLE_OK) return 0;
  if (curlSetup::isBadCertificate(result)) return kEFSBadCertificate;
  if (isForProxy) return kEFSProxyRefused;
  switch (result) {
    case CURLE_OPERATION_TIMEDOUT:
      return kEFSTimeOut;
    case CURLE_COULDNT_RESOLVE_HOST:
      return kEFSServerNotFound;
    case CURLE_COULDNT_RESOLVE_PROXY:
    case CURLE_PROXY:
      return kEFSProxyRefused;
    case CURLE_COULDNT_CONNECT:
    case CURLE_SSL_CONNECT_ERROR:
    case CURLE_SEND_ERROR:
    case CURLE_RECV_ERROR:
      return kEFSNoConnection;
    case CURLE_GOT_NOTHING:
    case CURLE_PARTIAL_FILE:
    case CURLE_WEIRD_SERVER_REPLY:
    case CURLE_UNSUPPORTED_PROTOCOL:  // what came is no HTTP
    case CURLE_WRITE_ERROR:           // headers without end
      return kEFSInvalidResponse;
    default:
      return kEFSGeneral;
  }
}

std::optional<Address> proxyOf(const Address& address) {
  const std::string proxy = curlSetup::proxyFor(address.url);
  if (proxy.empty()) return std::nullopt;
  return Address::of(proxy.find("://") == proxy.npos ? "http://" + proxy : proxy);
}

}  // namespace

bool isToken(std::string_view text) {
  return !text.empty() && std::ranges::all_of(text, [](char c) {
    return g_ascii_isalnum(c) || std::string_view("!#$%&'*+-.^_`|~").find(c) != std::string_view::npos;
  });
}

// --- Composing

Request::Request(Address address, std::string verb) : address_(std::move(address)), verb_(std::move(verb)) {
  std::ranges::transform(verb_, verb_.begin(), &g_ascii_toupper);
}

// The client data may hold the password for the server: the proxy is not to get that.
void Request::bind(std::shared_ptr<Client> client, void* clientData) {
  if (isSent()) return;
  atServer_.reset();
  atProxy_.reset();
  client_ = std::move(client);
  if (!client_) return;
  // For Digest libcurl first tries without the body: a server that does not ask this time would empty the file.
  atServer_.emplace(client_->servers, address_, clientData).useKnown(CURLAUTH_BASIC);
  if (const auto offered = offeredLogIn(address_.site); offered && client_->mode == kEFSFileClient)
    atServer_->offer(*offered);
  if (const std::optional<Address> proxy = proxyOf(address_))
    atProxy_.emplace(client_->proxies, *proxy, nullptr).useKnown(CURLAUTH_BASIC | CURLAUTH_DIGEST);
}

void Request::setHeader(std::string_view givenName, std::string_view givenValue) {
  std::string name(givenName), value(givenValue);
  // Which site is meant, and where the body ends, is ours to say: several sites may share a machine.
  constexpr const char* kOurs[] = {"Host", "Content-Length", "Transfer-Encoding"};
  if (!isToken(name) || std::ranges::any_of(kOurs, [&](const char* ours) { return isSameName(name, ours); })) return;
  std::erase_if(value, [](char c) { return c == '\r' || c == '\n'; });
  std::erase_if(headers_, [&](const auto& header) { return isSameName(header.first, name); });
  headers_.emplace_back(std::move(name), std::move(value));
}

bool Request::addToBody(std::string_view bytes) {
  if (!isSent()) body_ += bytes;
  return !isSent();
}

// --- Sending

void Request::send() {
  if (isSent()) return;
  if (!client_) return end(kEFSGeneral);
  if (verb_.empty()) verb_ = body_.empty() ? "GET" : "POST";
  if (std::string cookies = cookiesFor(address_); !cookies.empty()) {
    for (const auto& [name, value] : headers_)
      if (isSameName(name, "Cookie")) cookies.insert(0, value + "; ");
    setHeader("Cookie", cookies);
  }
  beginTransfer();
}

void Request::beginTransfer() {
  Transfer& transfer = transfer_.emplace();
  state_ = State::kUnderWay;
  status_ = 0;
  headerBytes_ = taken_ = 0;
  bytesReceived_ = 0;
  hasAllHeaders_ = false;
  received_.clear();

  curlSetup::aim(transfer.handle(), address_.url);
  transfer.set(CURLOPT_HTTP_VERSION, long(CURL_HTTP_VERSION_1_1));  // there a paused reply holds up no other
  transfer.set(CURLOPT_CONNECTTIMEOUT_MS, long(client_->longestConnecting.count()));
  transfer.set(CURLOPT_LOW_SPEED_LIMIT, 1L);
  transfer.set(CURLOPT_LOW_SPEED_TIME, long(std::chrono::ceil<std::chrono::seconds>(client_->longestSilence).count()));
  transfer.set(CURLOPT_BUFFERSIZE, kPiece);
  transfer.set(CURLOPT_UPLOAD_BUFFERSIZE, kPiece);
  transfer.set(CURLOPT_QUICK_EXIT, 1L);  // Cancel does not wait for the name server
  port_ = 0;
  transfer.set(CURLOPT_OPENSOCKETDATA, this);
  transfer.set<curl_opensocket_callback>(CURLOPT_OPENSOCKETFUNCTION, [](void* self, curlsocktype, curl_sockaddr* peer) {
    static_cast<Request*>(self)->port_ =
        ntohs(reinterpret_cast<sockaddr_in&>(peer->addr).sin_port);  // IPv6 has it there, too
    return socket(peer->family, peer->socktype | SOCK_CLOEXEC, peer->protocol);
  });
  transfer.set(CURLOPT_HEADERDATA, this);
  transfer.set<curl_write_callback>(CURLOPT_HEADERFUNCTION, [](char* line, size_t, size_t count, void* self) {
    return static_cast<Request*>(self)->receiveHeader({line, count});
  });
  transfer.set(CURLOPT_WRITEDATA, this);
  transfer.set<curl_write_callback>(CURLOPT_WRITEFUNCTION, [](char* bytes, size_t, size_t count, void* self) {
    return static_cast<Request*>(self)->receive({bytes, count});
  });
  setUpMessage();
  setUpLogIns();
  transfer.begin([this](CURLcode result) { transferEnded(result); });
}

void Request::setUpMessage() {
  Transfer& transfer = *transfer_;
  if (verb_ == "HEAD") {
    transfer.set(CURLOPT_NOBODY, 1L);
  } else if (!body_.empty() || verb_ == "POST" || verb_ == "PUT") {
    transfer.set(CURLOPT_POSTFIELDSIZE_LARGE, curl_off_t(body_.size()));
    transfer.set(CURLOPT_POSTFIELDS, body_.data());
  }
  // On a used connection libcurl sends what was cut off once more, while the server still has the first in hand.
  transfer.set(CURLOPT_FRESH_CONNECT, long(verb_ == "PUT"));
  transfer.set(CURLOPT_CUSTOMREQUEST, verb_.c_str());
  transfer.set(CURLOPT_USERAGENT, client_->userAgent.c_str());

  headerList_.reset();
  const auto add = [&](const std::string& line) {
    headerList_.reset(curl_slist_append(headerList_.release(), line.c_str()));
  };
  const auto has = [&](const char* name) {
    return std::ranges::any_of(headers_, [&](const auto& header) { return isSameName(header.first, name); });
  };
  // To libcurl, "Name;" is a header without a value, and "Name:" is none at all in place of its own.
  for (const auto& [name, value] : headers_) add(value.empty() ? name + ";" : name + ": " + value);
  if (!has("Accept")) add("Accept: " + client_->accept);
  if (!has("Content-Type")) add("Content-Type:");
  add("Expect:");  // some servers answer a "100-continue", and take the body for empty
  transfer.set(CURLOPT_HTTPHEADER, headerList_.get());
}

void Request::setUpLogIns() {
  const auto setUp = [&](const std::optional<LogInAttempts>& attempts, CURLoption user, CURLoption password,
                         CURLoption method) {
    if (!attempts || !attempts->current()) return;
    transfer_->set(user, attempts->current()->logIn.user.c_str());
    transfer_->set(password, attempts->current()->logIn.password.c_str());
    transfer_->set(method, attempts->current()->method);
  };
  setUp(atServer_, CURLOPT_USERNAME, CURLOPT_PASSWORD, CURLOPT_HTTPAUTH);
  setUp(atProxy_, CURLOPT_PROXYUSERNAME, CURLOPT_PROXYPASSWORD, CURLOPT_PROXYAUTH);
}

void Request::abort() {
  if (hasEnded()) return;
  received_.clear();
  taken_ = 0;
  end(kEFSAborted);
}

// --- The reply

// libcurl takes a connection that ends among the headers for a whole reply.
size_t Request::receiveHeader(std::string_view line) {
  if (line.starts_with("HTTP/")) hasAllHeaders_ = false;
  if (line == "\r\n" || line == "\n") hasAllHeaders_ = true;
  headerBytes_ += line.size();
  return headerBytes_ > kMostHeaderBytes ? 0 : line.size();
}

// Takes bytes of the reply. The text of a refusal is held back until it is known that no other log-in will be tried.
size_t Request::receive(std::string_view bytes) {
  status_ = int32_t(transfer_->number(CURLINFO_RESPONSE_CODE));
  if (received_.size() >= kMostUnread) {
    isPaused_ = !isRefusal();
    return isPaused_ ? CURL_WRITEFUNC_PAUSE : 0;
  }
  received_ += bytes;
  bytesReceived_ += int64_t(bytes.size());
  whenChanged();
  return bytes.size();
}

// libcurl does not tell whom it could not reach, and goes past the proxy to some servers.
bool Request::isProxyAway() const {
  const bool isConnected = transfer_->number(CURLINFO_PRIMARY_PORT) != 0;
  return !isConnected && port_ && port_ != address_.port;
}

void Request::transferEnded(CURLcode result) {
  const long statusOfTunnel = transfer_->number(CURLINFO_HTTP_CONNECTCODE);
  const bool isForProxy = statusOfTunnel >= 300 || isProxyAway();
  status_ = int32_t(statusOfTunnel == 407 ? 407 : transfer_->number(CURLINFO_RESPONSE_CODE));
  if (!hasAllHeaders_ || status_ < 200) {  // "100 Continue" is no reply yet
    status_ = 0;
    return end(result == CURLE_OK ? kEFSInvalidResponse : errorOf(result, isForProxy));
  }
  if (isRefusal()) {
    state_ = State::kRefused;
    return whenChanged();
  }
  end(errorOf(result, isForProxy));
}

void Request::end(int32_t error) {
  if (transfer_) transfer_->stop();
  state_ = State::kEnded;
  error_ = error;
  body_ = std::string();
  whenChanged();
}

void Request::logIn() {
  const bool isProxy = status_ == 407;
  std::optional<LogInAttempts>& attempts = isProxy ? atProxy_ : atServer_;
  const unsigned long offered = transfer_->number(isProxy ? CURLINFO_PROXYAUTH_AVAIL : CURLINFO_HTTPAUTH_AVAIL);
  const unsigned long method = offered & CURLAUTH_DIGEST ? CURLAUTH_DIGEST : offered & CURLAUTH_BASIC;
  const std::string realm = realmIn(header(isProxy ? "Proxy-Authenticate" : "WWW-Authenticate").value_or(""),
                                    method == CURLAUTH_DIGEST ? "Digest" : "Basic");
  const bool goesOn = attempts && method && attempts->findNext(realm, method);
  if (!needsLogIn()) return;  // aborted while the dialog was open
  goesOn ? beginTransfer() : end(0);
}

bool Request::wasLogInDeclined() const {
  return (atServer_ && atServer_->wasDeclined()) || (atProxy_ && atProxy_->wasDeclined());
}

bool Request::hasNews() const { return hasEnded() || (taken_ < received_.size() && !isRefusal()); }

int32_t Request::take(void* buffer, int32_t count) {
  if (taken_ == received_.size()) return error_;
  const size_t got = received_.copy(static_cast<char*>(buffer), size_t(std::max(count, 0)), taken_);
  taken_ += got;
  if (taken_ == received_.size()) {
    received_.clear();
    taken_ = 0;
    if (std::exchange(isPaused_, false) && !hasEnded())
      if (const CURLcode result = curl_easy_pause(transfer_->handle(), CURLPAUSE_CONT)) end(errorOf(result, false));
  }
  return int32_t(got);
}

std::optional<std::string> Request::header(const char* name) const {
  if (!transfer_) return std::nullopt;
  const unsigned origin = transfer_->number(CURLINFO_HTTP_CONNECTCODE) == 407 ? CURLH_CONNECT : CURLH_HEADER;
  std::optional<std::string> values;
  curl_header* found = nullptr;
  for (size_t index = 0; curl_easy_header(transfer_->handle(), name, index, origin, -1, &found) == CURLHE_OK; ++index)
    values = values ? *values + ", " + found->value : found->value;
  return values;
}

}  // namespace viewer

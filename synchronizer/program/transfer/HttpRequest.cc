#include "synchronizer/program/transfer/HttpRequest.h"

#include <strings.h>

#include <cstring>

#include "host/net/CurlSetup.h"
#include "synchronizer/shared/files/RoomOnDisk.h"

using namespace ResourceStatus;

namespace {

constexpr long kConnectSeconds = 30, kSilentSeconds = 60;
constexpr int64_t kLargestErrorPage = 1 << 20;

// Answers the realm of the challenge of that scheme in a "WWW-Authenticate" line, which may hold several.
std::optional<std::string> realmOf(const char* line, const char* scheme) {
  const char* const start = strcasestr(line, scheme);
  if (!start) return std::nullopt;
  const char* const key = strcasestr(start, "realm=");
  if (!key) return "";
  const char* c = key + std::strlen("realm=");
  if (*c != '"') return std::string(c, std::strcspn(c, ", "));
  std::string realm;
  for (c++; *c && *c != '"'; c++) realm += *c == '\\' && c[1] ? *++c : *c;
  return realm;
}

}  // namespace

HttpRequest::HttpRequest(EventLoop& loop, const std::string& method, const ResourceUrl& url, const Order& order,
                         const std::optional<Login>& login, EventLoop::Callback done)
    : loop_(loop), order_(order), keepsBody_(method == "GET" || method == "PROPFIND") {
  curlSetup::aim(curl_, url.text());
  // libcurl keeps the certificates that it has read only when they are all in one file. Reading them takes 50 ms.
  if (char* bundle = nullptr; curl_easy_getinfo(curl_, CURLINFO_CAINFO, &bundle) == CURLE_OK && bundle)
    set(CURLOPT_CAPATH, static_cast<char*>(nullptr));
  set(CURLOPT_USERAGENT, "Marqel Synchronizer");
  set(CURLOPT_ACCEPT_ENCODING, "gzip");
  set(CURLOPT_CONNECTTIMEOUT, kConnectSeconds);
  set(CURLOPT_LOW_SPEED_LIMIT, 1L);
  set(CURLOPT_LOW_SPEED_TIME, kSilentSeconds);
  set(CURLOPT_QUICK_EXIT, 1L);  // ending a request must not wait for a name server
  set(CURLOPT_WRITEDATA, this);
  set(
      CURLOPT_WRITEFUNCTION, +[](char* bytes, std::size_t, std::size_t count, void* self) -> std::size_t {
        return static_cast<HttpRequest*>(self)->receive({bytes, count}) ? count : CURL_WRITEFUNC_ERROR;
      });
  if (login) {
    // With Digest alone libcurl begins an upload without its body, and a server that does not ask this time keeps that.
    // With another scheme beside it, which it never chooses without a token, it waits to be asked.
    const bool isProbed = method == "PUT" && login->challenge.scheme == CURLAUTH_DIGEST;
    set(CURLOPT_HTTPAUTH, login->challenge.scheme | (isProbed ? CURLAUTH_BEARER : 0));
    set(CURLOPT_USERNAME, login->userName.c_str());
    set(CURLOPT_PASSWORD, login->password.c_str());
  }
  set(CURLOPT_CUSTOMREQUEST, method.c_str());
  if (method == "GET") setUpGet();
  if (method == "HEAD") setUpHead();
  if (method == "PROPFIND") setUpListing();
  if (method == "PUT") setUpPut();
  set(CURLOPT_HTTPHEADER, headers_);
  loop_.addTransfer(curl_, [this, done = std::move(done)](CURLcode result) {
    finish(result);
    done();
  });
}

HttpRequest::~HttpRequest() {
  loop_.removeTransfer(curl_);
  curl_easy_cleanup(curl_);
  curl_slist_free_all(headers_);
}

void HttpRequest::setUpGet() {
  const Validators& known = order_.validators;
  if (!known.etag.empty()) addHeader("If-None-Match: " + known.etag);
  if (!known.lastModified.empty()) addHeader("If-Modified-Since: " + known.lastModified);
  addHeader("Cache-Control: max-age=0");  // a proxy asks the server too
  // Compressed, it would have another ETag than the file that an upload replaces.
  if (order_.verb == Order::kPut) set(CURLOPT_ACCEPT_ENCODING, static_cast<char*>(nullptr));
}

void HttpRequest::setUpHead() {
  set(CURLOPT_NOBODY, 1L);
  addHeader("Cache-Control: no-cache");
}

void HttpRequest::setUpListing() {
  addHeader("Depth: 1");
  addHeader("Content-Type: application/xml; charset=utf-8");
  set(CURLOPT_POSTFIELDS, R"(<?xml version="1.0"?><propfind xmlns="DAV:"><prop><resourcetype/></prop></propfind>)");
}

void HttpRequest::setUpPut() {
  if (!order_.precondition.empty()) addHeader(order_.precondition);
  addHeader("Expect:");            // some servers answer a "100-continue", and take the body for empty
  set(CURLOPT_FRESH_CONNECT, 1L);  // on a used one libcurl sends what was cut off once more, beside the first
  set(CURLOPT_UPLOAD, 1L);
  set(CURLOPT_INFILESIZE_LARGE, curl_off_t(order_.contents->size()));
  set(CURLOPT_READDATA, this);
  set(
      CURLOPT_READFUNCTION, +[](char* buffer, std::size_t, std::size_t size, void* data) -> std::size_t {
        HttpRequest& self = *static_cast<HttpRequest*>(data);
        const ssize_t count = self.order_.contents->readAt(self.sent_, buffer, size);
        if (count < 0) return CURL_READFUNC_ABORT;
        self.sent_ += count;
        return std::size_t(count);
      });
  set(CURLOPT_SEEKDATA, this);
  set(
      CURLOPT_SEEKFUNCTION, +[](void* self, curl_off_t position, int) -> int {
        static_cast<HttpRequest*>(self)->sent_ = position;
        return CURL_SEEKFUNC_OK;
      });
}

// Counts what is left after gzip is undone.
bool HttpRequest::receive(std::string_view bytes) {
  received_ += int64_t(bytes.size());
  if (!keepsBody_ || !isSuccess(serverStatus())) {
    if (received_ > kLargestErrorPage) status_ = serverStatus();
  } else if (std::max(received_, progress().size) > order_.largestBody) {
    status_ = kTooLarge;
  } else if (!body() || !body_->descriptor().writeAll(bytes) || !LeavesRoom(body_->descriptor())) {
    status_ = kDiskFull;
  }
  return status_ == 0;
}

void HttpRequest::finish(CURLcode result) {
  if (status_ != 0) return;
  // A server that refuses an upload may hang up before it has read all of it.
  status_ = result == CURLE_OK || serverStatus() >= 400 ? serverStatus() : kNoAnswer;
  if (status_ < 200) status_ = kNoAnswer;
  if (curlSetup::isBadCertificate(result)) status_ = kBadCertificate;
}

int32_t HttpRequest::serverStatus() const {
  long status = 0;
  curl_easy_getinfo(curl_, CURLINFO_RESPONSE_CODE, &status);
  return int32_t(status);
}

Transfer::Progress HttpRequest::progress() const {
  if (!keepsBody_ || !isSuccess(serverStatus())) return {};
  return {received_, std::max<int64_t>(length(), 0)};
}

int64_t HttpRequest::length() const {
  curl_off_t length = -1;
  curl_easy_getinfo(curl_, CURLINFO_CONTENT_LENGTH_DOWNLOAD_T, &length);
  return length;
}

std::shared_ptr<NewFile> HttpRequest::body() {
  if (!body_) body_ = newDownloadFile();
  return body_;
}

std::string HttpRequest::header(const char* name) const {
  curl_header* found = nullptr;
  return curl_easy_header(curl_, name, 0, CURLH_HEADER, -1, &found) == CURLHE_OK ? found->value : "";
}

// A date of this very second says nothing: the file may change once more within it.
Validators HttpRequest::validators() const {
  const std::string modified = header("Last-Modified");
  return {header("ETag"), modified == header("Date") ? "" : modified};
}

std::optional<Challenge> HttpRequest::challenge() const {
  long offered = 0;
  curl_easy_getinfo(curl_, CURLINFO_HTTPAUTH_AVAIL, &offered);
  const unsigned long scheme = offered & CURLAUTH_DIGEST ? CURLAUTH_DIGEST : offered & CURLAUTH_BASIC;
  curl_header* line = nullptr;
  for (std::size_t i = 0;
       scheme && curl_easy_header(curl_, "WWW-Authenticate", i, CURLH_HEADER, -1, &line) == CURLHE_OK; i++)
    if (const auto realm = realmOf(line->value, scheme == CURLAUTH_DIGEST ? "Digest" : "Basic"))
      return Challenge{*realm, scheme};
  return std::nullopt;
}

// One HTTP request and its answer. It follows no redirect and looks for no log-in: HttpTransfer does.
#pragma once

#include <curl/curl.h>

#include "synchronizer/program/EventLoop.h"
#include "synchronizer/program/transfer/Logins.h"
#include "synchronizer/program/transfer/Transfer.h"

class HttpRequest {
 public:
  // `method` is GET, HEAD, PROPFIND, PUT, DELETE or MKCOL; the order has what goes with it, and outlives the request.
  HttpRequest(EventLoop& loop, const std::string& method, const ResourceUrl& url, const Order& order,
              const std::optional<Login>& login, EventLoop::Callback done);
  HttpRequest(const HttpRequest&) = delete;
  ~HttpRequest();

  Transfer::Progress progress() const;

  // --- When it is done ---
  int32_t status() const { return status_; }  // the server's, or why the answer is of no use
  std::string header(const char* name) const;
  Validators validators() const;
  std::optional<Challenge> challenge() const;
  std::shared_ptr<NewFile> body();  // of a GET or PROPFIND that succeeded

 private:
  template <class Value>
  void set(CURLoption option, Value value) {
    curl_easy_setopt(curl_, option, value);
  }
  void addHeader(const std::string& line) { headers_ = curl_slist_append(headers_, line.c_str()); }
  void setUpGet();
  void setUpHead();
  void setUpListing();
  void setUpPut();
  int32_t serverStatus() const;
  int64_t length() const;  // that the server names; less than 0 without one
  bool receive(std::string_view bytes);
  void finish(CURLcode result);

  EventLoop& loop_;
  const Order& order_;
  const bool keepsBody_;
  CURL* const curl_ = curl_easy_init();
  curl_slist* headers_ = nullptr;
  std::shared_ptr<NewFile> body_;
  int64_t received_ = 0, sent_ = 0;
  int32_t status_ = 0;
};

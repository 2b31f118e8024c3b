// A transfer over HTTP, in as many requests as it takes: redirects, a log-in, the folders that an upload lacks.
#pragma once

#include "synchronizer/program/transfer/HttpRequest.h"

class HttpTransfer : public Transfer {
 public:
  // `resourceUrl` is the order's URL as viewers know it, by which log-ins are found.
  HttpTransfer(EventLoop& loop, Logins& logins, std::string resourceUrl, Order order, Done done);
  Progress progress() const override { return request_ ? request_->progress() : Progress(); }

 private:
  void send();
  void handleAnswer();
  void logIn();
  void followRedirect();
  void handleFolderAnswer(int32_t status);
  void makeFolderOf(const ResourceUrl& url);
  void readBody(int32_t status);
  bool isAtOwnServer() const { return url_.server() == order_.url.server(); }

  EventLoop& loop_;
  Logins& logins_;
  const std::string resourceUrl_;
  const Order order_;
  const Done done_;

  ResourceUrl url_;                          // where the redirects have led
  std::vector<ResourceUrl> missingFolders_;  // the outermost last
  std::optional<Login> login_;
  int redirects_ = 0, loginTries_ = 0, folderTries_ = 0;
  std::optional<HttpRequest> request_;
  std::optional<EventLoop::Background> reading_;
};

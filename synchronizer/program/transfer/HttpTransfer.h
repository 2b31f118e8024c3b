// A transfer over HTTP, in as many requests as it takes: redirects, a log-in, the folders that an upload lacks.
//
// Before a feed is sent, what lies there is fetched: what somebody else has written is taken in, and the server is told
// to refuse the upload when it changes once more. HttpUpload.cc has that, and the look whether an upload has arrived.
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
  void logIn(const Challenge& challenge);
  void askForLogin(const std::string& realm);
  void followRedirect();
  void handleFolderAnswer(int32_t status);
  void makeFolderOf(const ResourceUrl& url);
  void readBody(int32_t status);

  void handleLook(int32_t status);
  void sendOver(const Validators& present, Outcome::Joined joined);
  void handleChange(int32_t status);
  void handleConfirmation(int32_t status);
  void fail() { done_({ResourceStatus::kFailed}); }
  bool isAtOwnServer() const { return url_.server() == order_.url.server(); }

  EventLoop& loop_;
  Logins& logins_;
  const std::string resourceUrl_;
  Order order_;  // the contents of an upload grow by what others have written
  const Done done_;

  ResourceUrl url_;                          // where the redirects have led
  std::vector<ResourceUrl> missingFolders_;  // the outermost last
  std::optional<Login> login_;
  int redirects_ = 0, loginTries_ = 0, folderTries_ = 0;
  enum Stage { kMain, kLooking, kConfirming } stage_ = kMain;
  const std::shared_ptr<const FileDescriptor> ownContents_ = order_.contents;
  std::shared_ptr<Outcome> joined_;  // with the contents that are sent in place of the own ones, if others had written
  int lookTries_ = 0;
  EventLoop::Timer pause_;
  std::optional<HttpRequest> request_;
  std::optional<EventLoop::Background> reading_;
};

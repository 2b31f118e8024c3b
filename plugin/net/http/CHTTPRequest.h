// A request of a web service: its body comes from a writer, and its reply goes to a reader. If the reply is multipart,
// the reader gets its root part, and the other parts are the attachments.
#pragma once

#include <optional>

#include "plugin/net/http/CHTTPFile.h"
#include "plugin/net/http/CMultipartReader.h"
#include "plugin/net/http/CRequestWriter.h"
#include "plugin/net/http/CResponseReader.h"

class CHTTPRequest {
 public:
  HTTPClient client;
  std::string url, verb = "POST", cookies;
  std::vector<std::pair<std::string, std::string>> headers;

  // Call one of these, once. None raises: see getError.
  void startRequestSync(CRequestWriter& writer, CResponseReader& reader);
  void sendMessage(CRequestWriter& writer);  // waits until the server has it, and drops the reply
  // False when it cannot start. Else the function is called once, from the main loop, unless the request goes first.
  bool startRequestAsync(CRequestWriter& writer, CResponseReader& reader, std::function<void()> whenEnded);

  int32_t getStatus() const { return status_; }  // 0 without a reply
  // An EFSError when the request did not get out, or the reply did not come in whole; else 0.
  int32_t getError() const { return error_; }
  int64_t getReadingTime() const { return readingTime_; }  // nanoseconds of work with the reply, as scripts are judged
  CPartResolver* getAttachments() { return parts_ ? &*parts_ : nullptr; }

 private:
  bool open(CRequestWriter& writer, bool mayDump);
  bool takePiece(CResponseReader& reader, std::string_view bytes, int32_t error);
  void process(CResponseReader& reader, std::string_view bytes);
  void processRootPart(CResponseReader& reader);

  std::optional<CHTTPFile> file_;
  std::optional<CMultipartReader> parts_;
  bool isFirstPiece_ = true;
  int32_t status_ = 0, error_ = 0;
  int64_t readingTime_ = 0;
};

/*
 * Sends what a writer provides and feeds the reply to a reader. open() prepares the file with its
 * headers and body, then the reply arrives piece by piece in takePiece, which records status,
 * error and time and passes the bytes to process(). A plain reply goes straight to the reader; a
 * multipart one is collected in parts_ until the end, when its root part is delivered. Exceptions
 * that guarded catches become error_.
 */
#include "plugin/net/http/CHTTPRequest.h"

#include "host/api/viewer/ScriptLimits.h"
#include "plugin/core/HostExceptions.h"

void CHTTPRequest::startRequestSync(CRequestWriter& writer, CResponseReader& reader) {
  if (open(writer, true))
    file_->readResponseSync([&](std::string_view bytes, int32_t error) { return takePiece(reader, bytes, error); });
  // Destroying the file closes it; if open() failed halfway, the request is dropped unsent.
  file_.reset();
}

void CHTTPRequest::sendMessage(CRequestWriter& writer) {
  if (open(writer, true)) {
    // A positive value is the HTTP status, such as 204, and leaves error_ at 0. Anything else goes
    // to error_, and status_ stays 0.
    const int32_t status = file_->awaitStatus();
    (status > 0 ? status_ : error_) = status;
  }
  file_.reset();
}

bool CHTTPRequest::startRequestAsync(CRequestWriter& writer, CResponseReader& reader, std::function<void()> whenEnded) {
  if (!open(writer, false)) return false;
  // The reader is captured by reference and this object by pointer, so both must live as long as
  // pieces can arrive.
  file_->startAsyncRead([this, &reader, whenEnded = std::move(whenEnded)](std::string_view bytes, int32_t error) {
    const bool goesOn = takePiece(reader, bytes, error);
    // Comes last because the function may destroy this request; only the local goesOn is used
    // after it.
    if (!goesOn) whenEnded();
    return goesOn;
  });
  return true;
}

bool CHTTPRequest::open(CRequestWriter& writer, bool mayDump) {
  // Assumes failure first: an exception, a file that did not open or a body that was not written
  // in full leaves this value in place.
  error_ = kEFSGeneral;
  guarded([&] {
    CHTTPFile& file = file_.emplace(client, url, verb);
    if (!file) return;
    if (mayDump) file.dumpIfEnabled();
    if (const std::string type = writer.getContentType(); !type.empty()) file.setHeader("Content-Type", type);
    if (!cookies.empty()) file.setHeader("Cookie", cookies);
    for (const auto& [name, value] : headers) file.setHeader(name, value);
    if (file.writeBody(writer.getStream().get())) error_ = 0;
  });
  return error_ == 0;
}

// Answers whether more is to come.
bool CHTTPRequest::takePiece(CResponseReader& reader, std::string_view bytes, int32_t error) {
  // A negative value means that there is no status, and is kept as 0.
  status_ = std::max(file_->status(), 0);
  error_ = error;
  const int64_t begin = QSHFT::timeOfScripts();
  try {
    // After an error the reader is not called. Running out of memory is told apart from a reply
    // that could not be processed.
    if (!error && !guarded([&] { process(reader, bytes); })) error_ = kEFSInvalidResponse;
  } catch (const std::bad_alloc&) {
    error_ = kEFSGeneral;
  }
  readingTime_ += QSHFT::timeOfScripts() - begin;
  // The piece without bytes is the end of the reply, so nothing follows it even when all went
  // well.
  return !error_ && !bytes.empty();
}

void CHTTPRequest::process(CResponseReader& reader, std::string_view bytes) {
  // The type is looked at once, with the first bytes. A reply without a body goes to the reader as
  // a plain one, whatever its type says.
  if (std::exchange(isFirstPiece_, false) && !bytes.empty())
    if (const std::string type = file_->header("Content-Type"); CMultipartReader::isMultipart(type))
      parts_.emplace(type);
  if (!parts_) return reader.processContent(bytes);
  bytes.empty() ? processRootPart(reader) : parts_->process(bytes);
}

void CHTTPRequest::processRootPart(CResponseReader& reader) {
  HostStream root(parts_->getPart(parts_->getStart()));
  // Raised inside process(), so it ends in takePiece as kEFSInvalidResponse.
  if (!root || !parts_->isComplete()) raiseHostError(kEFSInvalidResponse);
  // A call without bytes tells the reader that the content has ended. An empty root part is
  // skipped here, so that the reader gets that call once.
  if (const std::string bytes = root.readToEnd(); !bytes.empty()) reader.processContent(bytes);
  reader.processContent({});
}

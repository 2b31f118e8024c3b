/*
 * Wraps one HTTP request in a host file: the constructor opens it and binds it to a client,
 * headers and body are written, send() ends the request, and the reply is read from the same file.
 * Replies are read either in a loop or by completions that each start the next read. Both ways
 * share buffer_ and count the bytes against longestReply_. Headers and body have to come before
 * the call that sends.
 */
#include "plugin/net/http/CHTTPFile.h"

#include <algorithm>

#include "host/api/QSHFT.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/core/HostMemory.h"
#include "plugin/core/files/CHSPathName.h"

namespace {

// The size of buffer_, the most that one write passes on, and the limit up to which awaitStatus
// drops a body.
constexpr int32_t kPiece = 256 << 10;

bool gWireDump = false;

bool isToken(std::string_view name) {
  // Bytes from 0x80 on fail whether char is signed or not: they are either negative or above 0x7F.
  // The first test also keeps out '\0', which strchr would find at the end of its list.
  const auto fits = [](char c) { return c > ' ' && c < 0x7F && !std::strchr("\"(),/:;<=>?@[\\]{}", c); };
  return !name.empty() && std::ranges::all_of(name, fits);
}

}  // namespace

void setEnableWireDump(bool on) { gWireDump = on; }
bool getEnableWireDump() { return gWireDump; }

CHTTPFile::CHTTPFile(const HTTPClient& client, const std::string& url, const std::string& verb) {
  // Leaves file_ null, which is what operator bool reports.
  if (client.id == kNoEFSClient || !gWirolaHFT) return;
  const HSFileSystem requests = Wirola::httpFileSystem();
  const EFSOpenData data{.url = url.c_str(), .verb = verb.c_str()};
  const auto path = CHSPathName::adopt(verb.empty() ? HavrSupport::createPath(requests, Cstring_K, data.url, nullptr)
                                                    : HavrSupport::createPath(requests, EFSOpenData_K, &data, nullptr),
                                       requests);
  if (path) HavrSupport::openFile(requests, path.get(), kFileRead | kFileWrite, &file_);
  if (file_) Wirola::bindRequest(file_, client.id, client.data);
}

CHTTPFile::~CHTTPFile() {
  if (!file_) return;
  // An exception must not leave a destructor, so the host calls run inside guarded.
  guarded([this] {
    // Takes an unsent request off its client before the file is closed; after the close the handle
    // could not be used for that.
    if (!isSent_) Wirola::bindRequest(file_, kNoEFSClient, nullptr);
    HavrSupport::closeFile(file_);
    dumpWireText("\n");
  });
}

void CHTTPFile::dumpWireText(std::string_view bytes) const {
  if (isDumping_) QSHFT::printConsole(std::string(bytes).c_str());
}

// --- The request

void CHTTPFile::setHeader(const std::string& name, std::string value) {
  // A line end inside a value would begin another header line.
  std::erase_if(value, [](char c) { return c == '\r' || c == '\n'; });
  if (isToken(name)) Wirola::setRequestHeader(file_, name.c_str(), value.c_str());
}

bool CHTTPFile::writeRequestBytes(std::string_view bytes) {
  dumpWireText(bytes);
  while (!bytes.empty()) {
    const int32_t written =
        HavrSupport::writeFile(bytes.data(), int32_t(std::min<size_t>(bytes.size(), kPiece)), file_);
    // A write may take less than it was offered, and the loop goes on with the rest. One that
    // takes 0 bytes counts as failed, or the loop would not end.
    if (written <= 0) return false;
    bytes.remove_prefix(size_t(written));
  }
  return true;
}

bool CHTTPFile::writeBody(HSStream stream) {
  if (!stream) return true;
  dumpWireText("\n");
  buffer_.resize(kPiece);
  while (true) {
    const int32_t count = HavrSupport::readStream(buffer_.data(), 1, kPiece, stream);
    // 0 is the end of the stream and a success; a negative count is a read error.
    if (count <= 0) return count == 0;
    if (!writeRequestBytes({buffer_.data(), size_t(count)})) return false;
  }
}

void CHTTPFile::send() {
  dumpWireText("\n\n");
  // A request without a body has not sized the buffer yet, and the reads that follow fill up to
  // kPiece bytes of it.
  buffer_.resize(kPiece);
  // Set before the write, so that the destructor treats the request as sent even if the write
  // raises.
  isSent_ = true;
  HavrSupport::writeFile(nullptr, 0, file_);
}

// --- The reply

int32_t CHTTPFile::counted(int32_t bytes) {
  // A negative count is an error code and must not lower the sum. Once the sum is above the limit,
  // each later call answers kEFSTooLarge as well.
  received_ += std::max(bytes, 0);
  return received_ > longestReply_ ? kEFSTooLarge : bytes;
}

bool CHTTPFile::readResponseSync(const ContentProcedure& procedure) {
  send();
  while (true) {
    const int32_t count = counted(HavrSupport::readFile(buffer_.data(), kPiece, file_));
    if (count <= 0) return procedure({}, count);
    dumpWireText({buffer_.data(), size_t(count)});
    if (!procedure({buffer_.data(), size_t(count)}, 0)) return false;
  }
}

int32_t CHTTPFile::awaitStatus() {
  // A short body is read to its end, so that the connection can be used again.
  int64_t dropped = 0;
  // Reading goes on while less than 256 KiB have been dropped; a longer body is left unread from
  // there.
  readResponseSync([&](std::string_view bytes, int32_t) { return (dropped += std::ssize(bytes)) < kPiece; });
  return status();
}

void CHTTPFile::startAsyncRead(ContentProcedure procedure) {
  // Must be stored before the first read starts, because the completion takes it from here.
  asyncProcedure_ = std::move(procedure);
  send();
  readNext(0);
}

void CHTTPFile::readNext(int32_t offset) {
  Wirola::readAsync(file_, buffer_.data(), offset, kPiece, &asyncReadCompleted, this);
}

void CHTTPFile::asyncReadCompleted(HSFile, void* buffer, int32_t offset, int32_t, int32_t count, int32_t error,
                                   void* data) {
  auto& self = *static_cast<CHTTPFile*>(data);
  const ContentProcedure procedure = self.asyncProcedure_;  // outlives the file
  // An error from the host goes before the count. After a procedure that answers false nothing
  // touches self, as the file may be gone by then. The offset is added up unsigned because a reply
  // beyond 2 GiB would overflow int32_t, which is undefined for signed numbers.
  if (const int32_t got = error ? error : self.counted(count); got <= 0)
    procedure({}, got);
  else if (procedure({static_cast<char*>(buffer), size_t(count)}, 0))
    self.readNext(int32_t(uint32_t(offset) + uint32_t(count)));
}

int32_t CHTTPFile::status() const { return file_ ? Wirola::responseStatus(file_) : kEFSGeneral; }

std::string CHTTPFile::header(const char* name) const { return takeHostString(Wirola::responseHeader(file_, name)); }

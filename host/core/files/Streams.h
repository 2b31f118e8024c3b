// Streams of bytes, read or written from the beginning to the end: over files, memory or procedures.
//
// A read stream asks its source for blocks of at least 1024 bytes and serves small reads from a
// buffer; a write stream gathers small writes. Closing runs the close procedure exactly once.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <utility>

#include "host/api/HostTypes.h"

namespace viewer {

// A source gives the bytes of a read stream: up to count bytes, 0 at the end, negative on failure.
using StreamSource = std::function<int32_t(void* buffer, int32_t count)>;
// A sink takes the bytes of a write stream, and answers how many it took; 0 or less is a failure.
using StreamSink = std::function<int32_t(const void* bytes, int32_t count)>;

HSStream openReadStream(StreamSource source, std::function<void()> close = nullptr);
HSStream openReadStream(std::string bytes);                      // keeps the bytes
HSStream openReadStreamOver(const void* bytes, int64_t length);  // borrows them
HSStream openWriteStream(StreamSink sink, std::function<void()> close = nullptr);

// Answers how many bytes were read: perhaps fewer than asked, 0 at the end, negative on failure.
int32_t readStream(HSStream stream, void* buffer, int32_t count);
// After this the byte that was read last comes once more.
void unreadByte(HSStream stream);
// Reads that many bytes, or all up to the end. Raises on failure; the stream stays open.
std::string readBytes(HSStream stream, size_t count);
std::string readToEnd(HSStream stream);
// Raises when not all could be written.
void writeStream(HSStream stream, std::string_view bytes);
// Raises what the last write or the close procedure raised; the stream is gone all the same.
void closeStream(HSStream stream);

// Closes a stream at the end of a scope. On the way of an error its own failure is swallowed.
class StreamCloser {
 public:
  explicit StreamCloser(HSStream stream) : stream_(stream) {}
  ~StreamCloser();
  StreamCloser(const StreamCloser&) = delete;
  StreamCloser& operator=(const StreamCloser&) = delete;
  void close() { closeStream(std::exchange(stream_, nullptr)); }

 private:
  HSStream stream_;
};

}  // namespace viewer

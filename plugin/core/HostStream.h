// A stream of the host, closed at the end of its scope.
#pragma once

#include <functional>
#include <string>
#include <utility>

#include "host/api/HostTypes.h"

class CEStr;

class HostStream {
 public:
  explicit HostStream(HSStream stream) : stream_(stream) {}
  HostStream(HostStream&& other) noexcept : stream_(std::exchange(other.stream_, nullptr)) {}
  HostStream& operator=(HostStream&& other) noexcept {
    std::swap(stream_, other.stream_);
    return *this;
  }
  ~HostStream();  // a failure of the close is dropped

  HSStream get() const { return stream_; }
  explicit operator bool() const { return stream_ != nullptr; }

  // Reads all that is left; empty for a null stream. Raises when a read fails.
  std::string readToEnd();

 private:
  HSStream stream_;
};

// The same for a stream that somebody else closes. False when a read failed; the data then end there.
bool ReadToEnd(HSStream stream, std::string& data);

// New read streams, for the caller to close. The function answers how many bytes it gave: 0 at the end, less for a
// failure. It goes, with all that it holds, when the stream is closed.
HSStream NewReadStream(std::function<int32_t(char* buffer, int32_t size)> read);
HSStream StreamFromData(std::string bytes);
HSStream StreamFromString(const CEStr& text);  // in UTF-8

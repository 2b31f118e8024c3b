/*
 * Reads host streams to their end and makes new ones from a function or from bytes.
 * StreamFromString and StreamFromData both end in NewReadStream, whose function hands out the next
 * portion whenever the stream is read.
 */
#include "plugin/core/HostStream.h"

#include <algorithm>

#include "host/api/HavrSupport.h"
#include "plugin/core/HostExceptions.h"
#include "plugin/core/text/CEStr.h"

HostStream::~HostStream() {
  if (stream_) guarded([this] { HavrSupport::closeStream(stream_); });
}

std::string HostStream::readToEnd() {
  std::string data;
  if (!ReadToEnd(stream_, data)) raiseHostError(kErrorGeneric);
  return data;
}

bool ReadToEnd(HSStream stream, std::string& data) {
  constexpr int32_t kBlock = 16 * 1024;
  int32_t count = stream ? kBlock : 0;
  // A short read does not end the loop, only 0 or a failure does: 20000 bytes may come as 16384,
  // 3616 and 0.
  while (count > 0) {
    const std::size_t size = data.size();
    data.resize(size + kBlock);
    count = HavrSupport::readStream(data.data() + size, 1, kBlock, stream);
    data.resize(size + std::size_t(std::max(count, 0)));
  }
  return count == 0;
}

HSStream NewReadStream(std::function<int32_t(char* buffer, int32_t size)> read) {
  using Read = decltype(read);
  static constexpr HSStreamProcedures kProcedures{
      .read = [](void* buffer, int32_t size,
                 void* data) { return (*static_cast<Read*>(data))(static_cast<char*>(buffer), size); },
      .close = [](void* data) { delete static_cast<Read*>(data); }};
  // The stream owns this copy of the function; its close procedure deletes it.
  return HavrSupport::openRecordReadStream(&kProcedures, new Read(std::move(read)));
}

HSStream StreamFromData(std::string bytes) {
  return NewReadStream([bytes = std::move(bytes), position = std::size_t(0)](char* buffer, int32_t size) mutable {
    // Once position has reached the size, copy gives 0, which ends the stream.
    const std::size_t count = bytes.copy(buffer, std::size_t(size), position);
    position += count;
    return int32_t(count);
  });
}

HSStream StreamFromString(const CEStr& text) { return StreamFromData(text.utf8()); }

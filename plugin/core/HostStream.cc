#include "plugin/core/HostStream.h"

#include <algorithm>

#include "host/api/HavrSupport.h"
#include "plugin/core/HostExceptions.h"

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
  while (count > 0) {
    const std::size_t size = data.size();
    data.resize(size + kBlock);
    count = HavrSupport::readStream(data.data() + size, 1, kBlock, stream);
    data.resize(size + std::size_t(std::max(count, 0)));
  }
  return count == 0;
}

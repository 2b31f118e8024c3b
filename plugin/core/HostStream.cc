#include "plugin/core/HostStream.h"

#include "host/api/HavrSupport.h"
#include "plugin/core/HostExceptions.h"

HostStream::~HostStream() {
  if (stream_) guarded([this] { HavrSupport::closeStream(stream_); });
}

std::string HostStream::readToEnd() {
  constexpr int32_t kBlock = 16 * 1024;
  std::string data;
  for (int32_t count = stream_ ? kBlock : 0; count > 0;) {
    const std::size_t size = data.size();
    data.resize(size + kBlock);
    count = HavrSupport::readStream(data.data() + size, 1, kBlock, stream_);
    if (count < 0) raiseHostError(kErrorGeneric);
    data.resize(size + std::size_t(count));
  }
  return data;
}

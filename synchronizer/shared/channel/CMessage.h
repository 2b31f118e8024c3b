// A message between plug-in and Synchronizer, and its frame on the sockets.
//
// A frame is five words of 32 bits in this machine's order (magic, version, endpoint, id, length), then the payload.
#pragma once

#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>

#include "synchronizer/shared/PRException.h"

class CMessageException : public PRException {
 public:
  using PRException::PRException;
};

// Thrown when the peer went away, or the channel was stopped or closed.
class CInterruptedExeception : public CMessageException {
 public:
  CInterruptedExeception() : CMessageException("CInterruptedException") {}
};

// Thrown when nobody listens.
class CMessageNoChannelException : public CMessageException {
 public:
  CMessageNoChannelException() : CMessageException("CMessageNoChannelException") {}
};

struct CMessage {
  static constexpr uint32_t kRegistration = 0, kCommand = 1;
  static constexpr std::string_view kRegistrationText = "RegisterNotification";
  static constexpr std::size_t kHeaderSize = 20, kLargestPayload = 64 << 20;

  static uint32_t GetEndpointForClient();  // this process

  std::string frame() const;
  // Takes id and endpoint from a header and answers the length of its payload. Throws CMessageException.
  std::size_t readHeader(std::string_view header);

  uint32_t id = kCommand;
  std::string payload;
  uint32_t endpoint = GetEndpointForClient();
};

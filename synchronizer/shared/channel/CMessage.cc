/*
 * Packs a message into one frame, and checks the header of a frame that arrives. A reader hands
 * over the header first, and learns from it how many bytes of payload to fetch.
 */
#include "synchronizer/shared/channel/CMessage.h"

#include <unistd.h>

#include <cstring>

namespace {

constexpr uint32_t kMagic = 0xFFFE00FF, kVersion = 0x00010000;

struct Header {
  uint32_t magic, version, endpoint, id, length;
};
// The header is copied as raw memory, so it must have no padding: 5 times 4 bytes are 20.
static_assert(sizeof(Header) == CMessage::kHeaderSize);

}  // namespace

uint32_t CMessage::GetEndpointForClient() { return uint32_t(getpid()); }

std::string CMessage::frame() const {
  if (payload.size() > kLargestPayload) throw CMessageException("Invalid Message Length");
  const Header header{kMagic, kVersion, endpoint, id, uint32_t(payload.size())};
  return std::string(reinterpret_cast<const char*>(&header), sizeof header) + payload;
}

std::size_t CMessage::readHeader(std::string_view bytes) {
  Header header{};
  bytes.copy(reinterpret_cast<char*>(&header), sizeof header);
  if (header.magic != kMagic) throw CMessageException("Invalid Message Header");
  if (header.version != kVersion) throw CMessageException("Invalid Message Version");
  // The peer names this length, so it is checked before anybody makes room for it.
  if (header.length > kLargestPayload) throw CMessageException("Invalid Message Length");
  id = header.id;
  endpoint = header.endpoint;
  return header.length;
}

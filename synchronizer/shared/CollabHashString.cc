#include "synchronizer/shared/CollabHashString.h"

#include <cstddef>

#include "synchronizer/shared/credentials/SecurityUtils.h"

// This is not Base64: the bits of the digest are taken from the lowest one up.
std::string CollabHashString(std::string_view text) {
  constexpr std::string_view kAlphabet = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789_-";
  const std::string digest = SecurityUtils::DigestBytes(text);
  const auto byteAt = [&](std::size_t at) { return at < digest.size() ? unsigned(digest[at]) & 0xFF : 0; };
  std::string name;
  for (std::size_t bit = 0; bit < 8 * digest.size(); bit += 6)
    name += kAlphabet[(byteAt(bit / 8) | byteAt(bit / 8 + 1) << 8) >> bit % 8 & 63];
  return name;
}

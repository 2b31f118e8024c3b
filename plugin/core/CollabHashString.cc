#include "plugin/core/CollabHashString.h"

#include "plugin/core/MD5.h"

// This is not Base64: the bits of the digest are taken from the lowest one up.
std::string CollabHashString(std::string_view text) {
  constexpr std::string_view kAlphabet = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789_-";
  MD5Context context;
  MD5Update_common(context, text.data(), text.size());
  MD5Digest digest;
  MD5Final_common(digest, context);
  std::string name;
  for (std::size_t bit = 0; bit < 8 * digest.size(); bit += 6) {
    const std::size_t byte = bit / 8;
    const unsigned window = digest[byte] | (byte + 1 < digest.size() ? digest[byte + 1] << 8 : 0);
    name += kAlphabet[window >> bit % 8 & 63];
  }
  return name;
}

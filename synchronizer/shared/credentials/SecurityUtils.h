// Digests that name things: the keys of the credential store and the hashes of feed items. They protect nothing.
#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace SecurityUtils {

std::string DigestBytes(std::string_view bytes);   // the 16 bytes of the MD5 digest of all the bytes
std::string CreateDigest(std::string_view bytes);  // the same as the 24 characters of its Base64

std::string EncodeBase64(std::string_view bytes);
std::optional<std::string> DecodeBase64(std::string_view text);

}  // namespace SecurityUtils

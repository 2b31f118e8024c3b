#include "synchronizer/shared/credentials/SecurityUtils.h"

#include <openssl/evp.h>
#include <plbase64.h>

#include <algorithm>

#include "synchronizer/shared/PRException.h"

namespace SecurityUtils {

std::string DigestBytes(std::string_view bytes) {
  static const EVP_MD* const md5 = EVP_MD_fetch(nullptr, "MD5", "-fips");  // looking it up costs more than a digest
  unsigned char digest[16];
  if (!md5 || !EVP_Digest(bytes.data(), bytes.size(), digest, nullptr, md5, nullptr))
    throw PRException("Unable to create digest");
  return {reinterpret_cast<const char*>(digest), sizeof digest};
}

std::string CreateDigest(std::string_view bytes) { return EncodeBase64(DigestBytes(bytes)); }

std::string EncodeBase64(std::string_view bytes) {
  std::string text((bytes.size() + 2) / 3 * 4, '\0');
  if (!bytes.empty()) PL_Base64Encode(bytes.data(), PRUint32(bytes.size()), text.data());
  return text;
}

std::optional<std::string> DecodeBase64(std::string_view text) {
  if (text.empty()) return "";
  if (text.size() % 4 != 0) return std::nullopt;
  std::string bytes(text.size() / 4 * 3, '\0');
  if (!PL_Base64Decode(text.data(), PRUint32(text.size()), bytes.data())) return std::nullopt;
  bytes.resize(bytes.size() - std::size_t(std::ranges::count(text.substr(text.size() - 2), '=')));
  return bytes;
}

}  // namespace SecurityUtils

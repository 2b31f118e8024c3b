// The table "TessaryCrypto", over libcrypto.
#include <openssl/evp.h>

#include "host/api/TessaryCrypto.h"
#include "host/core/Heap.h"
#include "host/net/asking/AskingStart.h"

namespace viewer {
namespace {

// Answers raw bytes, 20 for "SHA1" and 16 for "MD5". Their number is not handed out, so the caller
// must know it from the algorithm. Any other name, or null, gives null.
char* digest(const void* bytes, size_t length, const char* algorithm) {
  const std::string_view name = algorithm ? algorithm : "";
  const EVP_MD* method = name == "SHA1" ? EVP_sha1() : name == "MD5" ? EVP_md5() : nullptr;
  unsigned char result[EVP_MAX_MD_SIZE];
  unsigned size = 0;
  if (!method || !EVP_Digest(bytes, length, result, &size, method, nullptr)) return nullptr;
  return heapCopy({reinterpret_cast<const char*>(result), size});
}

}  // namespace

void provideDigests() { gTessaryCryptoHFT->provide<TessaryCrypto::digest, &digest>(); }

}  // namespace viewer

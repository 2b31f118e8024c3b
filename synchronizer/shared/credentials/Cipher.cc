#include "synchronizer/shared/credentials/Cipher.h"

#include <openssl/evp.h>
#include <openssl/rand.h>

#include <cerrno>
#include <memory>
#include <optional>

#include "synchronizer/shared/PRException.h"
#include "synchronizer/shared/files/ApplicationPaths.h"
#include "synchronizer/shared/files/NewFile.h"

namespace sec {
namespace {

constexpr std::size_t kKeySize = 32, kNonceSize = 12, kTagSize = 16;

using Context = std::unique_ptr<EVP_CIPHER_CTX, decltype(&EVP_CIPHER_CTX_free)>;

unsigned char* bytesOf(std::string& text) { return reinterpret_cast<unsigned char*>(text.data()); }

std::string randomBytes(std::size_t count) {
  std::string bytes(count, '\0');
  if (RAND_bytes(bytesOf(bytes), int(count)) != 1) throw PRException("Unable to encrypt data");
  return bytes;
}

// Answers none when the file is missing or holds no key. A key that cannot be read just now must not be replaced.
std::optional<std::string> readKey(const std::string& path) {
  const FileDescriptor file(path, O_RDONLY);
  if (!file && errno == ENOENT) return std::nullopt;
  const std::optional<std::string> key = file.readAll();
  if (!key) throw PRException("cannot read " + path);
  return key->size() == kKeySize ? key : std::nullopt;
}

std::string userKey() {
  const std::string folder = ApplicationPaths::InsureUserDir(), path = folder + "CredentialKey";
  if (const auto key = readKey(path)) return *key;
  const FileDescriptor lock = FileDescriptor::lockFolder(folder);
  if (const auto key = readKey(path)) return *key;  // the other program was quicker
  const std::string key = randomBytes(kKeySize);
  if (!NewFile::write(path, key)) throw PRException("cannot write " + path);
  return key;
}

// Works in place. Enciphering makes the tag, deciphering checks it.
bool crypt(bool encipher, std::string nonce, std::string& text, std::string& tag) {
  std::string key = userKey();
  const Context context(EVP_CIPHER_CTX_new(), &EVP_CIPHER_CTX_free);
  const auto exchangeTag = [&](int how) { return EVP_CIPHER_CTX_ctrl(context.get(), how, kTagSize, tag.data()) > 0; };
  int length = 0;
  return context &&
         EVP_CipherInit_ex(context.get(), EVP_aes_256_gcm(), nullptr, bytesOf(key), bytesOf(nonce), encipher) &&
         EVP_CipherUpdate(context.get(), bytesOf(text), &length, bytesOf(text), int(text.size())) &&
         (encipher || exchangeTag(EVP_CTRL_GCM_SET_TAG)) &&
         EVP_CipherFinal_ex(context.get(), bytesOf(text) + length, &length) > 0 &&
         (!encipher || exchangeTag(EVP_CTRL_GCM_GET_TAG));
}

}  // namespace

std::string encryptData(std::string_view plain) {
  const std::string nonce = randomBytes(kNonceSize);
  std::string text(plain), tag(kTagSize, '\0');
  if (!crypt(true, nonce, text, tag)) throw PRException("Unable to encrypt data");
  return nonce + text + tag;
}

std::string decryptData(std::string_view sealed) {
  if (sealed.size() >= kNonceSize + kTagSize) {
    std::string text(sealed.substr(kNonceSize, sealed.size() - kNonceSize - kTagSize));
    std::string tag(sealed.substr(sealed.size() - kTagSize));
    if (crypt(false, std::string(sealed.substr(0, kNonceSize)), text, tag)) return text;
  }
  throw PRException("Unable to decrypt data");
}

}  // namespace sec

#include "plugin/sync/ResourceLogins.h"

#include "plugin/net/http/CredentialPrompt.h"

using sec::Credential;
using sec::CredentialStore;

namespace {

constexpr std::chrono::minutes kQuietTime(5);

bool isSameLogin(const Credential& a, const Credential& b) {
  return a.userName == b.userName && a.password == b.password;
}

// What does not decipher is not there.
std::optional<Credential> stored(Credential credential) {
  try {
    if (CredentialStore().lookupCredential(credential)) return credential;
  } catch (const PRException&) {
  }
  return std::nullopt;
}

// Name and password; empty when there are none.
Credential loginIn(const std::string& authinfo, Credential credential) {
  credential.userName.clear(), credential.password.clear();
  try {
    if (!authinfo.empty()) CredentialStore::extractCredValue(credential, authinfo);
  } catch (const PRException&) {
  }
  return credential;
}

}  // namespace

std::optional<std::string> ResourceLogins::answer(const std::string& url, const std::string& realm,
                                                  const std::string& refused) try {
  Credential credential(URIReference(url, true), realm);
  CAuthResultCacheItem& known = cache_[{credential.server, realm}];
  if (known.value == refused) known.value.clear();
  if (!known.value.empty()) return known.value;
  if (const auto inStore = stored(credential); inStore && !isSameLogin(loginIn(refused, *inStore), *inStore)) return "";
  if (known.cancelled && std::chrono::steady_clock::now() - *known.cancelled <= kQuietTime) return std::nullopt;

  bool save = false;
  credential = loginIn(refused, credential);
  if (!askForCredential(credential, save, !credential.userName.empty())) {
    known.cancelled = std::chrono::steady_clock::now();
    return std::nullopt;
  }
  if (const auto inStore = stored(credential); save && inStore && isSameLogin(*inStore, credential)) return "";
  return known.value = CredentialStore::createCredValue(credential);
} catch (const std::runtime_error&) {  // a URL without a server, or no key to encipher with
  return std::nullopt;
}

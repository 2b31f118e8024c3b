#include "plugin/sync/ResourceLogins.h"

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

LogInAnswer ResourceLogins::answer(const std::string& url, const std::string& realm, const std::string& refused,
                                   bool isWished) try {
  using enum CredentialAnswer;
  Credential credential(URIReference(url, true), realm);
  CAuthResultCacheItem& known = cache_[{credential.server, realm}];
  if (known.value == refused) known.value.clear();
  if (!known.value.empty()) return {kGiven, known.value};
  if (const auto inStore = stored(credential); inStore && !isSameLogin(loginIn(refused, *inStore), *inStore))
    return {kGiven};
  if (known.cancelled && (!isWished || std::chrono::steady_clock::now() - *known.cancelled <= kQuietTime))
    return {kNone};

  bool save = false;
  credential = loginIn(refused, credential);
  const CredentialAnswer answer =
      askForCredential(credential, save,
                       {.wasRefused = !credential.userName.empty(),
                        .purpose = gPurposeOfAddress ? gPurposeOfAddress(url) : CHSText(),
                        .patience = isWished ? CredentialQuestion::kForWhoHasAsked : CredentialQuestion::kForNobody});
  if (answer == kNone) known.cancelled = std::chrono::steady_clock::now();
  if (answer != kGiven) return {answer};
  if (const auto inStore = stored(credential); save && inStore && isSameLogin(*inStore, credential)) return {kGiven};
  return {kGiven, known.value = CredentialStore::createCredValue(credential)};
} catch (const std::runtime_error&) {  // a URL without a server, or no key to encipher with
  return {CredentialAnswer::kNone};
}

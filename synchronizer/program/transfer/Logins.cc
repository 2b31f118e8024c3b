#include "synchronizer/program/transfer/Logins.h"

#include "synchronizer/shared/credentials/CredentialStore.h"

using sec::CredentialStore;

namespace {

std::string folderOf(const std::string& url) { return ResourceUrl(url).resolve(".").key(); }

// As the viewer makes it, from the same text.
sec::Credential identity(const std::string& url, const std::string& realm) { return {URIReference(url, true), realm}; }

}  // namespace

bool Logins::give(const std::string& url, const std::string& realm, const std::string& authinfo) {
  try {
    given_[CredentialStore::createCredKey(identity(url, realm))] = authinfo;
  } catch (const IllegalURIReference&) {
    return false;
  }
  return find(url, {realm, 0}).has_value();
}

std::optional<Login> Logins::answer(const std::string& url, const Challenge& challenge) {
  challenges_[folderOf(url)] = challenge;
  return find(url, challenge);
}

std::optional<Login> Logins::expectedFor(const std::string& url) const {
  const auto known = challenges_.find(folderOf(url));
  return known == challenges_.end() ? std::nullopt : find(url, known->second);
}

std::optional<Login> Logins::find(const std::string& url, const Challenge& challenge) const {
  try {
    sec::Credential credential = identity(url, challenge.realm);
    const auto given = given_.find(CredentialStore::createCredKey(credential));
    std::string authinfo = given == given_.end() ? "" : given->second;
    if (!authinfo.empty()) {
      CredentialStore::extractCredValue(credential, authinfo);
    } else if (CredentialStore().lookupCredential(credential)) {
      authinfo = CredentialStore::createCredValue(credential);
    } else {
      return std::nullopt;
    }
    return Login{challenge, credential.userName, credential.password, authinfo};
  } catch (const std::runtime_error&) {  // no server in the URL, or an entry that does not decipher
    return std::nullopt;
  }
}

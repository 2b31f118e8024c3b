#include "synchronizer/shared/credentials/CredentialStore.h"

#include <fcntl.h>
#include <strings.h>

#include <cerrno>
#include <cstdio>
#include <sstream>

#include "synchronizer/shared/credentials/Cipher.h"
#include "synchronizer/shared/credentials/SecurityUtils.h"
#include "synchronizer/shared/files/ApplicationPaths.h"
#include "synchronizer/shared/files/NewFile.h"
#include "synchronizer/shared/uri/CSmbUrl.h"
#include "synchronizer/shared/uri/ResourceUrl.h"

namespace sec {
namespace {

std::string storePath() { return ApplicationPaths::CreateUserDirPath() + "Credentials"; }

std::string packStrings(const std::string& first, const std::string& second) { return first + '\0' + second + '\0'; }

// In [::1]:8080, URIReference would take the colons for those of a port.
URIReference uriOf(const std::string& url) {
  const ResourceUrl address(url);
  if (!address.server().starts_with('[')) return URIReference(url, true);
  URIReference uri;
  uri.scheme.append(address.scheme());
  uri.authority.append(address.server());
  return uri;
}

}  // namespace

Credential::Credential(const std::string& url, std::string givenRealm)
    : Credential(uriOf(url), std::move(givenRealm)) {}

Credential::Credential(const URIReference& uri, std::string givenRealm)
    : server(uri.authority.getValue()), realm(std::move(givenRealm)) {
  const std::string scheme(uri.scheme);
  if (strcasecmp(scheme.c_str(), "https") == 0) server.insert(0, "https://");
  if (scheme != "smb") return;
  if (const std::string share = CSmbUrl::shareOf(uri); !share.empty()) realm = share;
}

bool CredentialStore::lookupCredential(Credential& credential) const {
  const auto entry = entries_.find(createCredKey(credential));
  if (entry != entries_.end()) extractCredValue(credential, entry->second);
  return entry != entries_.end();
}

void CredentialStore::addCredential(const Credential& credential) {
  const std::string value = createCredValue(credential);  // before the lock, which making the key takes too
  updateStore([&] { entries_[createCredKey(credential)] = value; });
}

void CredentialStore::removeCredential(const Credential& credential) {
  updateStore([&] { entries_.erase(createCredKey(credential)); });
}

std::string CredentialStore::createCredKey(const Credential& credential) {
  return SecurityUtils::CreateDigest(packStrings(credential.server, credential.realm));
}

std::string CredentialStore::createCredValue(const Credential& credential) {
  return SecurityUtils::EncodeBase64(encryptData(packStrings(credential.userName, credential.password)));
}

void CredentialStore::extractCredValue(Credential& credential, const std::string& value) {
  const std::string packed = decryptData(SecurityUtils::DecodeBase64(value).value_or(""));
  const std::size_t nameEnd = packed.find('\0');
  if (nameEnd == std::string::npos) throw PRException("Unable to decrypt data");
  credential.userName = packed.substr(0, nameEnd);
  credential.password = packed.c_str() + nameEnd + 1;
}

bool CredentialStore::loadStore() {
  entries_.clear();
  const FileDescriptor file(storePath(), O_RDONLY);
  if (!file) return errno == ENOENT;
  const std::optional<std::string> text = file.readAll();
  std::istringstream lines(text.value_or(""));
  for (std::string key, value; lines >> key >> value;) entries_[key] = value;
  return text.has_value();
}

void CredentialStore::updateStore(const std::function<void()>& change) {
  const FileDescriptor lock = FileDescriptor::lockFolder(ApplicationPaths::InsureUserDir());
  bool isDone = loadStore();
  if (isDone) {
    change();
    std::string lines;
    for (const auto& [key, value] : entries_) lines += key + " " + value + "\n";
    isDone = NewFile::write(storePath(), lines);
  }
  if (isDone) return;
  std::perror("open credPath");
  throw PRException("cannot change " + storePath());
}

}  // namespace sec

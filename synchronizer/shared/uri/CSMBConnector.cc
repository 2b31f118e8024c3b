/*
 * Answers every attempt to connect with status 500, so both constructors end in
 * CUriConnectionException. They differ only in where the log-in comes from, and no network is
 * touched in connect.
 */
#include "synchronizer/shared/uri/CSMBConnector.h"

#include <cstdio>
#include <cstdlib>

namespace {

void connectOrThrow(const URIReference& uri, const sec::Credential* credential) {
  if (const uint16_t status = CSMBConnector::connect(uri, credential); status != 200)
    throw CUriConnectionException(status, uri);
}

}  // namespace

CSMBConnector::CSMBConnector(std::string_view url) {
  const URIReference uri(url, true);
  sec::Credential credential(uri, "smb");
  // A null pointer tells connect that no log-in is stored, instead of handing it the unfilled
  // credential.
  connectOrThrow(uri, sec::CredentialStore().lookupCredential(credential) ? &credential : nullptr);
}

CSMBConnector::CSMBConnector(std::string_view url, const sec::Credential& credential) {
  connectOrThrow(URIReference(url, true), &credential);
}

uint16_t CSMBConnector::connect(const URIReference& uri, const sec::Credential* credential) {
  if (std::getenv("HAVR_DEBUG")) {
    URIReference shown = uri;
    // Works on a copy and puts host and port in place of the whole authority, which may hold a
    // name and password.
    if (uri.authority.isSpecified()) shown.authority = URIReference::Component(uri.hostAndPort());
    std::printf("CSMBConnector::connect called with uri: [%s]\n", std::string(shown).c_str());
  }
  return 500;
}

// The place for a client for "smb" URLs of review folders. There is none: every connection fails with 500, and whoever
// asks for one reports that. A share that the desktop has mounted is reached as a "file" folder.
#pragma once

#include <cstdint>
#include <stdexcept>
#include <string_view>

#include "synchronizer/shared/credentials/CredentialStore.h"
#include "synchronizer/shared/uri/URIReference.h"

class CUriConnectionException : public std::runtime_error {
 public:
  CUriConnectionException(uint16_t status, URIReference uri)
      : runtime_error("cannot connect to " + uri.hostAndPort()), status(status), uri(std::move(uri)) {}

  uint16_t status;
  URIReference uri;
};

class CSMBConnector {
 public:
  // Both throw CUriConnectionException unless the share was connected.
  explicit CSMBConnector(std::string_view url);  // with the stored log-in, if there is one
  CSMBConnector(std::string_view url, const sec::Credential& credential);

  // Answers a status of HTTP. With HAVR_DEBUG set it prints the URI, without its log-in.
  static uint16_t connect(const URIReference& uri, const sec::Credential* credential);
};

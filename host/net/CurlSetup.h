// The rules that every HTTP transfer of the viewer and of the Synchronizer obeys: schemes, certificates, proxy.
//
// It stands on libcurl alone and is all in this header, so that a program without the host can include it.
#pragma once

#include <curl/curl.h>
#include <strings.h>
#include <unistd.h>

#include <cstdlib>
#include <string>

namespace curlSetup {

inline std::string environment(const char* name) {
  const char* value = std::getenv(name);
  return value ? value : "";
}

// Answers the file with the only certificates that are trusted; empty for those of the system.
inline std::string certificateBundle() {
  if (std::string named = environment("SSL_CERT_FILE"); !named.empty()) return named;
  const std::string installation = environment("HAVR_INSTALL_DIR"), bundle = installation + "/Cert/curl-ca-bundle.crt";
  return !installation.empty() && access(bundle.c_str(), F_OK) == 0 ? bundle : "";
}

// Answers the proxy for a URL; empty when there is none. libcurl itself ignores it for the servers in no_proxy.
inline std::string proxyFor(const std::string& url) {
  if (strncasecmp(url.c_str(), "https:", 6) != 0) return environment("http_proxy");
  const std::string proxy = environment("https_proxy");
  return proxy.empty() ? environment("HTTPS_PROXY") : proxy;
}

// Aims a transfer at the URL: http and https only, certificate and host name checked, no redirect followed.
inline void aim(CURL* transfer, const std::string& url) {
  curl_easy_setopt(transfer, CURLOPT_URL, url.c_str());
  curl_easy_setopt(transfer, CURLOPT_PROTOCOLS_STR, "http,https");
  curl_easy_setopt(transfer, CURLOPT_FOLLOWLOCATION, 0L);
  curl_easy_setopt(transfer, CURLOPT_NOSIGNAL, 1L);
  curl_easy_setopt(transfer, CURLOPT_PROXY, proxyFor(url).c_str());
  curl_easy_setopt(transfer, CURLOPT_SSL_VERIFYPEER, 1L);
  curl_easy_setopt(transfer, CURLOPT_SSL_VERIFYHOST, 2L);
  const std::string bundle = certificateBundle();
  if (bundle.empty()) return;
  for (const CURLoption file : {CURLOPT_CAINFO, CURLOPT_PROXY_CAINFO}) curl_easy_setopt(transfer, file, bundle.c_str());
  for (const CURLoption folder : {CURLOPT_CAPATH, CURLOPT_PROXY_CAPATH}) curl_easy_setopt(transfer, folder, nullptr);
}

// True when the server could not prove who it is.
inline bool isBadCertificate(CURLcode result) {
  return result == CURLE_PEER_FAILED_VERIFICATION || result == CURLE_SSL_CACERT_BADFILE ||
         result == CURLE_SSL_ISSUER_ERROR || result == CURLE_SSL_INVALIDCERTSTATUS;
}

}  // namespace curlSetup

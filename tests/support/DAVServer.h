// Apache as a WebDAV server on this machine, with and without TLS, and as a proxy, for as long as this lives.
//
//   DAVServer server;
//   server.put("digest/report.pdf", bytes);
//   open(server.secureURL("digest/report.pdf"));
//   EXPECT_EQ(server.get("digest/report.pdf"), ...);
//
// Below "basic/" and "digest/" it asks for the log-in kUser and kPassword, with the folder's name as the realm. Below
// "plain/" it is a web server without WebDAV. All else is open to everybody. It clears the proxy variables of this
// process, and has its certificate trusted through SSL_CERT_FILE.
#pragma once

#include <filesystem>
#include <optional>
#include <string>
#include <vector>

#include "tests/support/TestServer.h"

class DAVServer {
 public:
  static constexpr const char* kUser = "ann";
  static constexpr const char* kPassword = "s3cret";

  explicit DAVServer(const std::string& moreConfiguration = "");
  ~DAVServer();

  std::string url(const std::string& path = "") const;
  std::string secureURL(const std::string& path = "") const;
  // Answers the value for http_proxy and https_proxy. The proxy asks for the same log-in, with Basic, in the realm
  // "proxy".
  std::string proxyURL() const;

  // Its files, behind its back. Paths are not escaped.
  std::filesystem::path file(const std::string& path) const { return folder_ / "files" / path; }
  void put(const std::string& path, const std::string& bytes) const;
  std::string get(const std::string& path) const;
  // Answers the requests until now, in the order of the answers: "PUT /a%20b.pdf 204". The proxy's begin with "proxy".
  std::vector<std::string> requests() const;

  // Down, and up again at the same addresses with the same files.
  void stop() { process_.reset(); }
  void start();

 private:
  std::filesystem::path folder_;
  int port_, securePort_, proxyPort_;
  std::optional<TestServer> process_;
};

// A real server on a free port of this machine, for as long as this lives.
//
//   const TestServer service({"php8.2", "-S", "127.0.0.1:{PORT}", "service.php"});
//   post(service.url(), ...);
#pragma once

#include <sys/types.h>

#include <string>
#include <vector>

class TestServer {
 public:
  // {PORT} in an argument stands for the port. Waits until the server listens; throws when it does not.
  explicit TestServer(std::vector<std::string> command, int port = freePort());
  ~TestServer();
  TestServer(const TestServer&) = delete;
  TestServer& operator=(const TestServer&) = delete;

  void freeze() const;  // from now on it neither answers nor refuses
  int port() const { return port_; }
  std::string url() const { return "http://127.0.0.1:" + std::to_string(port_) + "/"; }

  static int freePort();  // nobody else gets it while this process lives
  // After this, this process and its children speak to servers directly. Every server does it at its start.
  static void clearProxyVariables();
  // The services of tests/fixtures/services/.
  static TestServer encodedSOAP();
  static TestServer literalSOAP();

 private:
  const int port_;
  pid_t process_ = 0;
};

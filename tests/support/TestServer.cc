#include "tests/support/TestServer.h"

#include <arpa/inet.h>
#include <fcntl.h>
#include <signal.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

#include <chrono>
#include <fstream>
#include <stdexcept>
#include <thread>

#include "samples/Places.h"

namespace {

sockaddr_in loopback(int port) { return {AF_INET, htons(uint16_t(port)), {htonl(INADDR_LOOPBACK)}, {}}; }

bool listens(int port) {
  const int probe = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
  const sockaddr_in address = loopback(port);
  const bool isConnected = connect(probe, reinterpret_cast<const sockaddr*>(&address), sizeof address) == 0;
  close(probe);
  return isConnected;
}

}  // namespace

int TestServer::freePort() {
  const int probe = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
  sockaddr_in address = loopback(0);
  socklen_t size = sizeof address;
  const bool isBound = bind(probe, reinterpret_cast<sockaddr*>(&address), size) == 0 &&
                       getsockname(probe, reinterpret_cast<sockaddr*>(&address), &size) == 0;
  close(probe);
  if (!isBound) throw std::runtime_error("there is no free port");
  return ntohs(address.sin_port);
}

void TestServer::clearProxyVariables() {
  for (const char* variable : {"http_proxy", "https_proxy", "HTTPS_PROXY", "no_proxy", "NO_PROXY"}) unsetenv(variable);
}

TestServer::TestServer(std::vector<std::string> command, int port) : port_(port) {
  clearProxyVariables();
  std::vector<char*> arguments;
  for (std::string& argument : command) {
    if (const size_t at = argument.find("{PORT}"); at != argument.npos) argument.replace(at, 6, std::to_string(port));
    arguments.push_back(argument.data());
  }
  arguments.push_back(nullptr);
  process_ = fork();
  if (process_ == 0) {
    setsid();
    prctl(PR_SET_PDEATHSIG, SIGTERM);  // ends with the test program
    const int nowhere = open("/dev/null", O_RDWR);
    for (const int stream : {0, 1, 2}) dup2(nowhere, stream);
    execvp(arguments[0], arguments.data());
    _exit(1);
  }
  while (!listens(port)) {
    if (waitpid(process_, nullptr, WNOHANG) != 0) throw std::runtime_error(command[0] + " did not start");
    std::this_thread::sleep_for(std::chrono::milliseconds(10));
  }
}

TestServer::~TestServer() {
  kill(process_, SIGTERM);
  // Apache waits ten seconds for a worker that holds an idle tunnel open.
  for (int round = 0; waitpid(process_, nullptr, WNOHANG) == 0; ++round) {
    std::this_thread::sleep_for(std::chrono::milliseconds(10));
    if (round != 100) continue;
    std::ifstream children("/proc/" + std::to_string(process_) + "/task/" + std::to_string(process_) + "/children");
    for (pid_t child; children >> child;) kill(child, SIGKILL);
  }
}

TestServer TestServer::encodedSOAP() {
  return TestServer({"php8.2", "-S", "127.0.0.1:{PORT}", MARQEL_SOURCE "/tests/fixtures/services/encoded.php"});
}

TestServer TestServer::literalSOAP() {
  return TestServer({"/usr/bin/python3", MARQEL_SOURCE "/tests/fixtures/services/literal.py", "{PORT}"});
}

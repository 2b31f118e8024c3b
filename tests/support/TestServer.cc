/*
 * Runs a server program as a child process for as long as a TestServer lives. The constructor puts
 * the port into the command, starts it and returns only when the port accepts connections; the
 * destructor ends the process and waits for it. freePort() finds a port that neither another test
 * nor another program holds.
 */
#include "tests/support/TestServer.h"

#include <arpa/inet.h>
#include <fcntl.h>
#include <signal.h>
#include <sys/prctl.h>
#include <sys/socket.h>
#include <sys/un.h>
#include <sys/wait.h>
#include <unistd.h>

#include <chrono>
#include <cstddef>
#include <cstdio>
#include <fstream>
#include <random>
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

bool isFree(int port) {
  // SO_REUSEADDR is not set, so a port with connections still in TIME_WAIT counts as taken too.
  const int probe = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
  const sockaddr_in address = loopback(port);
  const bool isBound = bind(probe, reinterpret_cast<const sockaddr*>(&address), sizeof address) == 0;
  close(probe);
  return isBound;
}

// Among all tests that run at the time, until this process ends: a name that only one socket can have stands for it.
bool reserve(int port) {
  // Left open on success, because the name lasts only as long as the socket. SOCK_CLOEXEC keeps
  // started servers from holding it on.
  const int holder = socket(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0);
  sockaddr_un name{AF_UNIX, {}};
  const int length = std::snprintf(name.sun_path + 1, sizeof name.sun_path - 1, "marqel-test-port-%d", port);
  // The name begins with a zero byte, which makes it abstract on Linux: no file appears, and the
  // size must end exactly with the name. For port 20000 that is 2 + 1 + 22 = 25 bytes.
  const auto size = socklen_t(offsetof(sockaddr_un, sun_path) + 1 + size_t(length));
  if (bind(holder, reinterpret_cast<const sockaddr*>(&name), size) == 0) return true;
  close(holder);
  return false;
}

}  // namespace

int TestServer::freePort() {
  constexpr int kFirst = 20'000, kCount = 12'000;  // below those that the system gives to outgoing connections
  static std::minstd_rand random(std::random_device{}());
  for (int tries = 0; tries < kCount; ++tries) {
    const int port = kFirst + int(random() % kCount);
    // Reserved before it is probed; the other way round, two tests could both find the same port
    // free.
    if (reserve(port) && isFree(port)) return port;
  }
  throw std::runtime_error("there is no free port");
}

void TestServer::clearProxyVariables() {
  for (const char* variable : {"http_proxy", "https_proxy", "HTTPS_PROXY", "no_proxy", "NO_PROXY"}) unsetenv(variable);
}

TestServer::TestServer(std::vector<std::string> command, int port) : port_(port) {
  clearProxyVariables();
  std::vector<char*> arguments;
  for (std::string& argument : command) {
    // Replaced before data() is taken, since a longer text may move the string.
    if (const size_t at = argument.find("{PORT}"); at != argument.npos) argument.replace(at, 6, std::to_string(port));
    arguments.push_back(argument.data());
  }
  arguments.push_back(nullptr);
  process_ = fork();
  if (process_ == 0) {
    // In a session of its own, the server gets no Ctrl+C from the terminal of the tests.
    setsid();
    prctl(PR_SET_PDEATHSIG, SIGTERM);  // ends with the test program
    const int nowhere = open("/dev/null", O_RDWR);
    for (const int stream : {0, 1, 2}) dup2(nowhere, stream);
    execvp(arguments[0], arguments.data());
    _exit(1);
  }
  while (!listens(port)) {
    // Not 0 means that the child has ended, also when execvp failed and it left by _exit.
    if (waitpid(process_, nullptr, WNOHANG) != 0) throw std::runtime_error(command[0] + " did not start");
    std::this_thread::sleep_for(std::chrono::milliseconds(10));
  }
}

void TestServer::freeze() const { kill(process_, SIGSTOP); }

TestServer::~TestServer() {
  kill(process_, SIGTERM);
  // A frozen process acts on SIGTERM only after it continues.
  kill(process_, SIGCONT);
  // Apache waits ten seconds for a worker that holds an idle tunnel open.
  for (int round = 0; waitpid(process_, nullptr, WNOHANG) == 0; ++round) {
    std::this_thread::sleep_for(std::chrono::milliseconds(10));
    // Once, after about a second, the children of the server are killed; the loop then goes on
    // until the server itself has ended.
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

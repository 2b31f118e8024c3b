/*
 * Resolves host names and probes TCP ports without blocking calls. A name goes to the resolver
 * threads of the C library, and the caller sleeps until an answer comes or the time is up. A probe
 * starts a non-blocking connect and waits in poll for its outcome. Lookup and Socket release what
 * they hold on every return, except for a lookup that a thread still uses.
 */
#include "plugin/platform/unix/Network.h"

#include <arpa/inet.h>
#include <netdb.h>
#include <netinet/in.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <cerrno>
#include <chrono>
#include <memory>
#include <utility>

namespace {

// A question to the C library's own resolver threads.
struct Lookup {
  std::string name;
  addrinfo wanted{};
  gaicb request{};

  explicit Lookup(std::string host) : name(std::move(host)) {
    wanted.ai_family = AF_INET;
    wanted.ai_socktype = SOCK_STREAM;
    // The request points into name and wanted, so both must live, unmoved, as long as it does.
    // That is why a Lookup can't be copied.
    request.ar_name = name.c_str();
    request.ar_request = &wanted;
  }
  ~Lookup() {
    if (request.ar_result) freeaddrinfo(request.ar_result);
  }
  Lookup(const Lookup&) = delete;
  Lookup& operator=(const Lookup&) = delete;
};

void waitFor(const Lookup& lookup, std::chrono::milliseconds limit) {
  using namespace std::chrono;
  const auto end = steady_clock::now() + limit;
  const gaicb* const requests[] = {&lookup.request};
  // A signal ends the wait early with EAI_INTR; the loop then waits only for the time that is
  // left.
  for (auto left = limit; left.count() > 0; left = duration_cast<milliseconds>(end - steady_clock::now())) {
    // 1500 ms become 1 s and 500000000 ns.
    const timespec wait{left.count() / 1000, left.count() % 1000 * 1000000};
    if (gai_suspend(requests, 1, &wait) != EAI_INTR) return;
  }
}

class Socket {
 public:
  Socket() : descriptor_(socket(AF_INET, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0)) {}
  ~Socket() {
    if (descriptor_ >= 0) close(descriptor_);
  }
  Socket(const Socket&) = delete;
  Socket& operator=(const Socket&) = delete;

  operator int() const { return descriptor_; }

 private:
  int descriptor_;
};

}  // namespace

std::string mdNetworkResolveHostname(const std::string& name, int seconds) {
  auto lookup = std::make_unique<Lookup>(name);
  gaicb* requests[] = {&lookup->request};
  if (getaddrinfo_a(GAI_NOWAIT, requests, 1, nullptr) != 0) return "";
  waitFor(*lookup, std::chrono::seconds(seconds));
  // If the answer came between the two calls, cancelling reports something else, and the result is
  // used below after all.
  if (gai_error(&lookup->request) == EAI_INPROGRESS && gai_cancel(&lookup->request) == EAI_NOTCANCELED) {
    lookup.release();  // a resolver that still hangs will write into it
    return "";
  }
  if (gai_error(&lookup->request) != 0) return "";
  // The cast holds because the request asked for AF_INET only.
  const auto* found = reinterpret_cast<const sockaddr_in*>(lookup->request.ar_result->ai_addr);
  char address[INET_ADDRSTRLEN] = "";
  inet_ntop(AF_INET, &found->sin_addr, address, sizeof address);
  return address;
}

bool mdNetworkCanConnect(const std::string& address, uint16_t port, int milliseconds) {
  sockaddr_in target{};
  target.sin_family = AF_INET;
  target.sin_port = htons(port);
  const Socket probe;
  if (probe < 0 || inet_pton(AF_INET, address.c_str(), &target.sin_addr) != 1) return false;
  if (connect(probe, reinterpret_cast<const sockaddr*>(&target), sizeof target) == 0) return true;
  if (errno != EINPROGRESS) return false;

  pollfd writable{probe, POLLOUT, 0};
  int ready = poll(&writable, 1, milliseconds);
  while (ready < 0 && errno == EINTR) ready = poll(&writable, 1, milliseconds);
  if (ready != 1) return false;
  // poll also reports a refused connection as writable, so only SO_ERROR tells whether the connect
  // succeeded.
  int error = 0;
  socklen_t size = sizeof error;
  return getsockopt(probe, SOL_SOCKET, SO_ERROR, &error, &size) == 0 && error == 0;
}

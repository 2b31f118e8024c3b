/*
 * Plays an HTTP server on the loopback interface, with a test's script writing the replies. One
 * thread accepts connections and gives each its own thread, which reads the request head, notes
 * method and path, and then runs the script with the exchange. So scripts may run at the same
 * time, and what they share needs its own protection. The loops that wait look at ending_ between
 * short polls, which lets the destructor join the threads even while a script is stalling.
 */
#include "tests/support/sync/ScriptedServer.h"

#include <arpa/inet.h>
#include <poll.h>

#include <sstream>

#include "synchronizer/shared/FeedNames.h"

namespace {

// Waits 20 ms at most, so that callers can look at ending_ in between. A hang-up or an error
// counts as ready too, and the recv or send that follows then tells it.
bool isReady(const FileDescriptor& socket, short event) {
  pollfd watched{socket.get(), event, 0};
  return poll(&watched, 1, 20) > 0;
}

}  // namespace

ScriptedServer::ScriptedServer(std::function<void(Exchange&)> script)
    : script_(std::move(script)), listener_(socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0)) {
  // Port 0 lets the system choose a free one, which getsockname reads back below.
  sockaddr_in address{AF_INET, 0, {htonl(INADDR_LOOPBACK)}, {}};
  socklen_t size = sizeof address;
  auto* const general = reinterpret_cast<sockaddr*>(&address);
  if (bind(listener_.get(), general, size) || listen(listener_.get(), 256) ||
      getsockname(listener_.get(), general, &size))
    throw std::runtime_error("there is no free port");
  port_ = ntohs(address.sin_port);
  acceptor_ = std::thread([this] {
    // These join when the lambda ends, so joining acceptor_ also waits for the scripts that are
    // still running.
    std::vector<std::jthread> threads;
    while (!ending_)
      if (isReady(listener_, POLLIN))
        threads.emplace_back(&ScriptedServer::serve, this,
                             FileDescriptor(accept4(listener_.get(), nullptr, nullptr, SOCK_CLOEXEC | SOCK_NONBLOCK)));
  });
}

// The threads use the members, so they must have ended before the members go. A script with a loop
// of its own that does not watch for the end would block here.
ScriptedServer::~ScriptedServer() {
  ending_ = true;
  acceptor_.join();
}

std::vector<std::string> ScriptedServer::requests() const {
  const std::scoped_lock lock(mutex_);
  return requests_;
}

void ScriptedServer::serve(FileDescriptor socket) {
  Exchange exchange(*this, std::move(socket));
  while (exchange.input_.find("\r\n\r\n") == std::string::npos)
    if (!exchange.receive()) return;
  // The 4 keeps the blank line in the head. What has already come of the body stays in input_ for
  // readBody.
  exchange.head = exchange.input_.substr(0, exchange.input_.find("\r\n\r\n") + 4);
  exchange.input_.erase(0, exchange.head.size());
  std::istringstream(exchange.head) >> exchange.method >> exchange.path;
  {
    const std::scoped_lock lock(mutex_);
    // Noted before the script runs, so a test can see a request whose answer is still held back.
    requests_.push_back(exchange.method + " " + exchange.path);
  }
  script_(exchange);
}

bool ScriptedServer::Exchange::receive() {
  while (!isReady(socket_, POLLIN))
    if (server_.ending_) return false;
  char block[65536];
  const ssize_t count = recv(socket_.get(), block, sizeof block, 0);
  if (count > 0) input_.append(block, std::size_t(count));
  return count > 0;
}

std::string ScriptedServer::Exchange::readBody() {
  const std::size_t header = head.find("Content-Length: ");
  // 16 is the length of "Content-Length: ", and stoul stops at the line's end.
  const std::size_t length = header == head.npos ? 0 : std::stoul(head.substr(header + 16));
  while (input_.size() < length && receive()) continue;
  return input_;
}

void ScriptedServer::Exchange::answer(int status, const std::string& body, const std::string& headers) {
  // Closing a socket with unread input can reset the connection, and the client might then lose
  // the answer.
  readBody();
  // The blank line follows the headers directly, so each of them must bring its own line end.
  send("HTTP/1.1 " + std::to_string(status) +
       " So\r\nConnection: close\r\nContent-Length: " + std::to_string(body.size()) + "\r\n" + headers + "\r\n" + body);
}

bool ScriptedServer::Exchange::send(std::string_view bytes) {
  while (!bytes.empty() && !server_.ending_) {
    if (!isReady(socket_, POLLOUT)) continue;
    // May take only a part, which is why the loop goes on with the rest. MSG_NOSIGNAL turns a
    // closed connection into an error instead of a signal that would end the test program.
    const ssize_t count = ::send(socket_.get(), bytes.data(), bytes.size(), MSG_NOSIGNAL);
    if (count < 0) return false;
    bytes.remove_prefix(std::size_t(count));
  }
  return bytes.empty();
}

void ScriptedServer::Exchange::holdUntil(const std::function<bool()>& condition) {
  while (!server_.ending_ && !condition()) std::this_thread::sleep_for(std::chrono::milliseconds(2));
}

// Titles go in unescaped, so they must be valid inside XML already.
std::string feedWithItems(const std::vector<std::string>& titles, const std::string& moreOfChannel) {
  std::string text = "<rss version='2.0' xmlns:inbox='" MARQEL_INBOX_NAMESPACE "'><channel><title>News</title>";
  for (const std::string& title : titles) text += "<item><title>" + title + "</title><guid>" + title + "</guid></item>";
  return text + moreOfChannel + "</channel></rss>";
}

std::string listingOf(const std::vector<std::string>& addresses) {
  std::string text = "<multistatus xmlns='DAV:'>";
  for (const std::string& address : addresses) text += "<response><href>" + address + "</href></response>";
  return text + "</multistatus>";
}

/*
 * Sends and receives framed messages on a local socket. Both directions first try without
 * blocking, and sleep in poll only when the socket has no data or no room. That poll also watches
 * the controller's descriptor, so a stop ends the wait. Each transfer takes a share of the socket
 * under the mutex and then works without the lock, so that close() can cut in from another thread.
 * A channel made from a path has to connect before its first message.
 */
#include "synchronizer/shared/channel/CSharedMemoryChannel.h"

#include <poll.h>
#include <sys/socket.h>

#include <algorithm>
#include <cerrno>

#include "synchronizer/shared/channel/LocalSocket.h"

CSharedMemoryChannel::CSharedMemoryChannel(std::string path, CChannelController& controller)
    : path_(std::move(path)), controller_(controller) {}

CSharedMemoryChannel::CSharedMemoryChannel(FileDescriptor accepted, CChannelController& controller)
    : controller_(controller), socket_(std::make_shared<FileDescriptor>(std::move(accepted))) {}

void CSharedMemoryChannel::createConnection() {
  const std::scoped_lock lock(mutex_);
  if (!socket_) socket_ = std::make_shared<FileDescriptor>(LocalSocket::connectTo(path_));
}

void CSharedMemoryChannel::close() {
  const std::scoped_lock lock(mutex_);
  // A reset alone would not do: a waiting reader holds its own share, which keeps the descriptor
  // open.
  if (socket_) shutdown(socket_->get(), SHUT_RDWR);  // wakes a reader
  socket_.reset();
}

bool CSharedMemoryChannel::isAlive() const {
  const std::scoped_lock lock(mutex_);
  if (!socket_) return false;
  char byte;
  const ssize_t count = recv(socket_->get(), &byte, 1, MSG_PEEK | MSG_DONTWAIT);
  // The peeked byte stays there for the next reader. Zero means that the peer has closed, EAGAIN
  // only that nothing has come yet.
  return count > 0 || (count < 0 && errno == EAGAIN);
}

void CSharedMemoryChannel::postMessage(const CMessage& message, Deadline deadline) {
  const Socket open = socket();
  const std::string frame = message.frame();
  for (std::string_view rest = frame; !rest.empty();) {
    // Without MSG_NOSIGNAL, a peer that has gone could end this process with SIGPIPE.
    const ssize_t count = send(open->get(), rest.data(), rest.size(), MSG_NOSIGNAL | MSG_DONTWAIT);
    if (count >= 0) {
      rest.remove_prefix(std::size_t(count));
    } else if (errno == EAGAIN || errno == EINTR) {
      waitFor(*open, POLLOUT, deadline);
    } else {
      throw CInterruptedExeception();
    }
  }
}

CMessage CSharedMemoryChannel::getMessage(Deadline deadline) {
  const Socket open = socket();
  CMessage message;
  const std::size_t length = message.readHeader(readData(*open, CMessage::kHeaderSize, deadline));
  message.payload = readData(*open, length, deadline);
  return message;
}

CSharedMemoryChannel::Socket CSharedMemoryChannel::socket() const {
  const std::scoped_lock lock(mutex_);
  if (!socket_ || controller_.isStopped()) throw CInterruptedExeception();
  return socket_;
}

std::string CSharedMemoryChannel::readData(const FileDescriptor& socket, std::size_t count, Deadline deadline) const {
  std::string bytes(count, '\0');
  for (std::size_t filled = 0; filled < count;) {
    const ssize_t got = recv(socket.get(), &bytes[filled], count - filled, MSG_DONTWAIT);
    if (got > 0) {
      filled += std::size_t(got);
    } else if (got == 0 || errno == EIO || errno == ECONNRESET) {
      throw CInterruptedExeception();
    } else if (errno == EAGAIN || errno == EINTR) {
      waitFor(socket, POLLIN, deadline);
    } else {
      throw CMessageException("unknown error");
    }
  }
  return bytes;
}

void CSharedMemoryChannel::waitFor(const FileDescriptor& socket, short event, Deadline deadline) const {
  using namespace std::chrono;
  // Rounded up, so that 0.4 ms left become 1 and not a busy loop with 0. A deadline that has
  // passed gives 0, and none gives -1, which waits without end.
  const int timeout = deadline ? int(std::max(ceil<milliseconds>(*deadline - steady_clock::now()), 0ms).count()) : -1;
  pollfd watched[] = {{socket.get(), event, 0}, {controller_.wakeUpDescriptor(), POLLIN, 0}};
  const int ready = poll(watched, 2, timeout);
  // This comes first, since a stop makes poll report success. After a signal the caller's loop
  // simply tries again, with the same deadline.
  if (controller_.isStopped()) throw CInterruptedExeception();
  if (ready == 0) throw CMessageException("The peer does not answer");
  if (ready < 0 && errno != EINTR) throw CMessageException("Error on select for read");
}

CMessage CRequestResponseChannel::makeRequest(const CMessage& request, std::chrono::milliseconds timeout) {
  // Both steps share one deadline: of 500 ms, a send that takes 200 leaves 300 for the answer.
  const Deadline deadline = std::chrono::steady_clock::now() + timeout;
  postMessage(request, deadline);
  return getMessage(deadline);
}

void CNotificationChannel::registerAtPeer() {
  postMessage({CMessage::kRegistration, std::string(CMessage::kRegistrationText)});
}

void CNotificationChannel::processNotifications() {
  try {
    for (;;) handleNotification(getMessage());
  } catch (const CInterruptedExeception&) {
    // An interruption is the normal way out of the endless loop. Other errors also close the
    // channel, but go on to the caller.
    close();
  } catch (...) {
    close();
    throw;
  }
}

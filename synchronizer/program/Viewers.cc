/*
 * Accepts local connections on two sockets and runs a small state machine for each, driven by the
 * event loop. On a command connection a frame is read, handed to the answer handler and replied to
 * before the next is read. On a notification connection one registration frame comes in, and after
 * that frames only go out, from a queue. A connection that fails, breaks the protocol or exceeds a
 * time limit ends in drop(), which destroys its Client and reports the change through cameOrLeft.
 */
#include "synchronizer/program/Viewers.h"

#include <sys/socket.h>

#include <algorithm>
#include <cerrno>

#include "synchronizer/shared/channel/CMessage.h"
#include "synchronizer/shared/channel/LocalSocket.h"

using namespace std::chrono_literals;

namespace {

constexpr auto kLongestFrameTime = 10s;
constexpr auto kLongestLockWait = 5s;  // less than a viewer waits for its reply
constexpr std::size_t kLargestBacklog = 16 << 20;

}  // namespace

// The callbacks of its watch and timers hold `this`, so a Client must keep its address; the
// std::list that owns it sees to that. Destroying it releases `presence`, by which the weak
// pointer from notifyOne expires.
class Viewers::Client {
 public:
  Client(Viewers& viewers, Channel channel, FileDescriptor socket, pid_t process)
      : channel(channel),
        process(process),
        viewers_(viewers),
        socket_(std::move(socket)),
        watch_(viewers.loop_, socket_.get(), [this] { serve(); }),
        retry_(viewers.loop_, [this] { serve(); }),
        end_(viewers.loop_, [this] { viewers_.drop(*this); }) {
    if (channel == Channel::notifications) end_.start(kLongestFrameTime);  // it owes its registration
  }

  // The frame goes out from the loop, so that nobody is dropped in the middle of a command.
  void notify(const std::string& frame) {
    // Checked before the frame is added, so the queue can exceed the limit by one frame.
    if (output_.size() > kLargestBacklog) return end_.start(0s);
    output_ += frame;
    // Before the registration the frame just waits in output_; serveNotifications sends it once
    // the viewer has registered.
    watch_.waitFor(true, registered_);
  }

  const Channel channel;
  const pid_t process;
  const std::shared_ptr<void> presence = std::make_shared<bool>();

 private:
  void serve() {
    try {
      if (channel == Channel::commands) {
        serveCommands();
      } else {
        serveNotifications();
      }
    } catch (const std::exception&) {
      viewers_.drop(*this);
    }
  }

  // The next command is read only when the reply to the last has gone out.
  void serveCommands() {
    // An unanswered command stays in command_, so a retry goes on with it and does not read
    // another. While it waits, the socket is watched for nothing and the timer calls again every
    // 10 ms. Five seconds after the command was read, an empty reply goes out instead. If a reply
    // does not fit into the socket, the loop ends at flush() and the watch waits until it can
    // write.
    while (flush() && (command_ || receive())) {
      const std::optional<std::string> reply = viewers_.handlers_.answer(*command_, process);
      if (!reply && EventLoop::Clock::now() < received_ + kLongestLockWait) {
        retry_.start(10ms);
        return watch_.waitFor(false, false);
      }
      command_.reset();
      output_ = CMessage{CMessage::kCommand, reply.value_or("")}.frame();
      if (flush()) break;  // the others have their turn
    }
    watch_.waitFor(output_.empty(), !output_.empty());
  }

  void serveNotifications() {
    if (receive()) {
      // A second frame is refused like a wrong first one. Reading stays switched on afterwards,
      // since that is how a closed connection is noticed.
      if (std::exchange(registered_, true) || *command_ != CMessage::kRegistrationText)
        throw CMessageException("not a registration");
    }
    watch_.waitFor(true, registered_ && !flush());
  }

  // Reads what has come of the present frame, and nothing behind it. True when it is whole.
  bool receive() {
    for (;;) {
      std::size_t size = CMessage::kHeaderSize;
      // The size is that of the header until the header is there, then the length of the text is
      // added. Asking recv for no more than the rest leaves the next frame in the socket.
      if (input_.size() >= size) size += CMessage().readHeader(input_);
      if (input_.size() == size) break;
      char block[16 * 1024];
      const ssize_t count = recv(socket_.get(), block, std::min(sizeof block, size - input_.size()), 0);
      if (count < 0 && (errno == EAGAIN || errno == EINTR)) return false;
      if (count <= 0) throw CInterruptedExeception();
      // The limit runs from the first byte of a frame and covers the whole of it, so sending byte
      // by byte does not extend it.
      if (input_.empty()) end_.start(kLongestFrameTime);
      input_.append(block, std::size_t(count));
    }
    end_.stop();
    // Taken as a C string: the command ends at the first zero byte after the header.
    command_ = std::exchange(input_, {}).c_str() + CMessage::kHeaderSize;
    received_ = EventLoop::Clock::now();
    return true;
  }

  // Answers whether all has been sent.
  bool flush() {
    std::size_t sent = 0;
    while (sent < output_.size()) {
      const ssize_t count = send(socket_.get(), &output_[sent], output_.size() - sent, MSG_NOSIGNAL);
      if (count < 0 && (errno == EAGAIN || errno == EINTR)) break;
      if (count < 0) throw CInterruptedExeception();
      sent += std::size_t(count);
    }
    return output_.erase(0, sent).empty();
  }

  Viewers& viewers_;
  FileDescriptor socket_;
  EventLoop::Watch watch_;
  EventLoop::Timer retry_, end_;
  std::string input_, output_;
  std::optional<std::string> command_;  // read, and not yet answered
  EventLoop::Clock::time_point received_;
  bool registered_ = false;
};

Viewers::Viewers(EventLoop& loop)
    : loop_(loop),
      commandSocket_(LocalSocket::listenAt(LocalSocket::commandsPath())),
      notificationSocket_(LocalSocket::listenAt(LocalSocket::notificationPath())),
      commandWatch_(loop, commandSocket_.get(), [this] { accept(Channel::commands); }),
      notificationWatch_(loop, notificationSocket_.get(), [this] { accept(Channel::notifications); }),
      acceptPause_(loop, [this] {
        commandWatch_.waitFor(true, false);
        notificationWatch_.waitFor(true, false);
      }) {}

// Defined here because the list needs the complete Client to destroy its elements.
Viewers::~Viewers() = default;

void Viewers::accept(Channel channel) {
  const FileDescriptor& listener = channel == Channel::commands ? commandSocket_ : notificationSocket_;
  while (FileDescriptor socket{accept4(listener.get(), nullptr, nullptr, SOCK_CLOEXEC | SOCK_NONBLOCK)}) {
    const std::optional<pid_t> process = LocalSocket::ownPeer(socket);
    if (!process) continue;
    clients_.emplace_back(*this, channel, std::move(socket), *process);
    handlers_.cameOrLeft();
  }
  // Out of descriptors, the waiting connection would keep the listener readable and the loop busy.
  // Both listeners rest for a second, then acceptPause_ turns them on again.
  if (errno != EMFILE && errno != ENFILE) return;
  commandWatch_.waitFor(false, false);
  notificationWatch_.waitFor(false, false);
  acceptPause_.start(1s);
}

void Viewers::drop(Client& client) {
  clients_.remove_if([&](const Client& other) { return &other == &client; });
  handlers_.cameOrLeft();
}

void Viewers::notifyAll(const std::string& text, pid_t except) {
  const std::string frame = CMessage{CMessage::kCommand, text}.frame();
  for (Client& client : clients_)
    if (client.channel == Channel::notifications && (!except || client.process != except)) client.notify(frame);
}

std::weak_ptr<void> Viewers::notifyOne(const std::string& text, pid_t preferred) {
  // The list runs from the oldest to the newest, and a later one replaces the choice unless that
  // would give up the preferred process. With processes 7, 8 and 9, preferring 8 chooses 8, and
  // preferring 5 chooses 9.
  Client* chosen = nullptr;
  for (Client& client : clients_)
    if (client.channel == Channel::notifications &&
        (!chosen || chosen->process != preferred || client.process == preferred))
      chosen = &client;
  if (!chosen) return {};
  chosen->notify(CMessage{CMessage::kCommand, text}.frame());
  return chosen->presence;
}

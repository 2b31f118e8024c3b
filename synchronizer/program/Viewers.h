// The viewers at the two sockets: their commands come in, replies and notifications go out.
//
// Nothing here waits for a viewer. One that sends garbage, leaves a frame unfinished or does not read is dropped.
#pragma once

#include <sys/types.h>

#include <functional>
#include <list>
#include <memory>
#include <optional>
#include <string>

#include "synchronizer/program/EventLoop.h"
#include "synchronizer/shared/files/FileDescriptor.h"

class Viewers {
 public:
  struct Handlers {
    // Answers none while the database is locked: the command is then offered again, for some seconds.
    std::function<std::optional<std::string>(const std::string& command, pid_t viewer)> answer;
    std::function<void()> cameOrLeft;
  };

  explicit Viewers(EventLoop& loop);  // listens; throws PRException
  ~Viewers();
  void setHandlers(Handlers handlers) { handlers_ = std::move(handlers); }

  bool isEmpty() const { return clients_.empty(); }

  // Takes in those that have connected meanwhile, so that a viewer misses no answer to its first command.
  void acceptListeners() { accept(Channel::notifications); }
  void notifyAll(const std::string& text, pid_t except = 0);
  // Tells that viewer if it listens, else the one that came last. What it answers expires when that one leaves.
  std::weak_ptr<void> notifyOne(const std::string& text, pid_t preferred);

 private:
  enum class Channel { commands, notifications };
  class Client;

  void accept(Channel channel);
  void drop(Client& client);

  EventLoop& loop_;
  Handlers handlers_;
  FileDescriptor commandSocket_, notificationSocket_;
  EventLoop::Watch commandWatch_, notificationWatch_;
  EventLoop::Timer acceptPause_;
  std::list<Client> clients_;
};

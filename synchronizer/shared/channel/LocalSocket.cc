#include "synchronizer/shared/channel/LocalSocket.h"

#include <sys/socket.h>
#include <sys/un.h>

#include <cerrno>

#include "synchronizer/shared/channel/CMessage.h"
#include "synchronizer/shared/files/ApplicationPaths.h"

namespace LocalSocket {
namespace {

// An address holds 107 bytes of path, so it goes through a descriptor of the folder.
class Address {
 public:
  explicit Address(const std::string& path) : folder_(path.substr(0, path.rfind('/') + 1), O_PATH | O_DIRECTORY) {
    const std::string name = "/proc/self/fd/" + std::to_string(folder_.get()) + path.substr(path.rfind('/'));
    address_.sun_family = AF_UNIX;
    name.copy(address_.sun_path, sizeof address_.sun_path - 1);
  }
  const sockaddr* get() const { return reinterpret_cast<const sockaddr*>(&address_); }

 private:
  FileDescriptor folder_;
  sockaddr_un address_{};
};

FileDescriptor newSocket() {
  FileDescriptor made(socket(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC | SOCK_NONBLOCK, 0));
  if (!made) throw CMessageException("Failed to create connection");
  return made;
}

}  // namespace

std::string commandsPath() { return ApplicationPaths::CreateUserDirPath() + "Commands"; }
std::string notificationPath() { return ApplicationPaths::CreateUserDirPath() + "Notification"; }

FileDescriptor connectTo(const std::string& path) {
  FileDescriptor socket = newSocket();
  const Address address(path);
  if (connect(socket.get(), address.get(), sizeof(sockaddr_un)) != 0) {
    if (errno == ENOENT || errno == ECONNREFUSED) throw CMessageNoChannelException();
    throw CMessageException("unknown error");
  }
  if (!ownPeer(socket)) throw CMessageException("another user listens at " + path);
  return socket;
}

FileDescriptor listenAt(const std::string& path) {
  FileDescriptor socket = newSocket();
  unlink(path.c_str());
  if (bind(socket.get(), Address(path).get(), sizeof(sockaddr_un)) != 0)
    throw CMessageException("unable to bind to socket " + path);
  if (listen(socket.get(), SOMAXCONN) != 0) throw CMessageException("unable to listen to socket " + path);
  return socket;
}

std::optional<pid_t> ownPeer(const FileDescriptor& socket) {
  ucred peer{};
  socklen_t size = sizeof peer;
  if (getsockopt(socket.get(), SOL_SOCKET, SO_PEERCRED, &peer, &size) != 0 || peer.uid != geteuid())
    return std::nullopt;
  return peer.pid;
}

}  // namespace LocalSocket

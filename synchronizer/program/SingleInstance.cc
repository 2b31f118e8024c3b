#include "synchronizer/program/SingleInstance.h"

#include <sys/file.h>
#include <sys/inotify.h>
#include <sys/stat.h>

#include <chrono>
#include <thread>

#include "synchronizer/shared/channel/CMessage.h"
#include "synchronizer/shared/channel/LocalSocket.h"
#include "synchronizer/shared/files/ApplicationPaths.h"

using namespace std::chrono_literals;

namespace {

constexpr const char* kLockName = "Lock";

bool isSomebodyListening() {
  try {
    return bool(LocalSocket::connectTo(LocalSocket::commandsPath()));
  } catch (const CMessageNoChannelException&) {
    return false;
  }
}

}  // namespace

std::optional<SingleInstance> SingleInstance::acquire() {
  const std::string folder = ApplicationPaths::InsureUserDir();
  FileDescriptor lock(folder + kLockName, O_RDWR | O_CREAT);
  if (!lock) throw PRException("cannot open " + folder + kLockName);
  const auto deadline = std::chrono::steady_clock::now() + 5s;
  while (flock(lock.get(), LOCK_EX | LOCK_NB) != 0) {
    if (isSomebodyListening() || std::chrono::steady_clock::now() > deadline) return std::nullopt;
    std::this_thread::sleep_for(10ms);
  }
  return SingleInstance(folder, std::move(lock));
}

SingleInstance::SingleInstance(const std::string& folder, FileDescriptor lock)
    : lockPath_(folder + kLockName), lock_(std::move(lock)), events_(inotify_init1(IN_CLOEXEC | IN_NONBLOCK)) {
  if (ftruncate(lock_.get(), 0) == 0) lock_.writeAll(std::to_string(getpid()) + "\n");
  inotify_add_watch(events_.get(), folder.c_str(), IN_DELETE | IN_MOVED_FROM | IN_MOVE_SELF);
}

bool SingleInstance::isFolderGone() {
  char events[4096];
  while (read(events_.get(), events, sizeof events) > 0) continue;
  struct stat held, named;
  return fstat(lock_.get(), &held) != 0 || stat(lockPath_.c_str(), &named) != 0 || held.st_ino != named.st_ino ||
         access(LocalSocket::commandsPath().c_str(), F_OK) != 0 ||
         access(LocalSocket::notificationPath().c_str(), F_OK) != 0;
}

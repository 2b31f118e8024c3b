#include "synchronizer/program/SingleInstance.h"

#include <sys/file.h>

#include <chrono>
#include <thread>

#include "synchronizer/shared/channel/CMessage.h"
#include "synchronizer/shared/channel/LocalSocket.h"
#include "synchronizer/shared/files/ApplicationPaths.h"

using namespace std::chrono_literals;

namespace {

bool isSomebodyListening() {
  try {
    return bool(LocalSocket::connectTo(LocalSocket::commandsPath()));
  } catch (const CMessageNoChannelException&) {
    return false;
  }
}

}  // namespace

std::string instanceLockPath() { return ApplicationPaths::CreateUserDirPath() + "Lock"; }

std::optional<FileDescriptor> lockSingleInstance() {
  ApplicationPaths::InsureUserDir();
  FileDescriptor lock(instanceLockPath(), O_RDWR | O_CREAT);
  if (!lock) throw PRException("cannot open " + instanceLockPath());
  const auto deadline = std::chrono::steady_clock::now() + 5s;
  while (flock(lock.get(), LOCK_EX | LOCK_NB) != 0) {
    if (isSomebodyListening() || std::chrono::steady_clock::now() > deadline) return std::nullopt;
    std::this_thread::sleep_for(10ms);
  }
  if (ftruncate(lock.get(), 0) == 0) lock.writeAll(std::to_string(getpid()) + "\n");
  return lock;
}

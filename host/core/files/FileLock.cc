#include "host/core/files/FileLock.h"

#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <chrono>
#include <cstdint>
#include <thread>
#include <utility>

namespace viewer {
namespace {

using namespace std::chrono_literals;
using Clock = std::chrono::steady_clock;

constexpr auto kLongestWait = 3s;

int64_t timeOfChange(int descriptor) {
  struct stat file;
  return fstat(descriptor, &file) == 0 ? file.st_mtim.tv_sec * 1'000'000'000 + file.st_mtim.tv_nsec : 0;
}

// Answers false when the work has to go on without the lock. On a busy machine many may take their turn before this
// process; as long as the file shows that they do, nobody is stopped.
bool waitForLock(int descriptor) {
  static bool isHeldUp = false;  // by somebody for whom this process has waited long enough already
  int64_t lastTurn = timeOfChange(descriptor);
  Clock::time_point end = Clock::now() + (isHeldUp ? 0s : kLongestWait);
  for (Clock::duration pause = 1ms;; pause = std::min<Clock::duration>(2 * pause, 16ms)) {
    if (flock(descriptor, LOCK_EX | LOCK_NB) == 0) {
      isHeldUp = false;
      return true;
    }
    if (errno != EWOULDBLOCK && errno != EINTR) return false;
    if (const int64_t turn = timeOfChange(descriptor); turn != std::exchange(lastTurn, turn))
      end = Clock::now() + kLongestWait;
    if (Clock::now() >= end) {
      isHeldUp = true;
      return false;
    }
    std::this_thread::sleep_for(pause);
  }
}

bool isFileAt(const std::string& path, int descriptor) {
  struct stat now, locked;
  return stat(path.c_str(), &now) != 0 || fstat(descriptor, &locked) != 0 ||
         (now.st_dev == locked.st_dev && now.st_ino == locked.st_ino);
}

}  // namespace

FileLock::FileLock(const std::string& path, Missing missing) {
  // Opening a file for writing can move it to another layer of the disk. Only file servers need that for a lock.
  int access = missing == kMakeMissing ? O_RDWR | O_CREAT : O_RDONLY;
  while ((descriptor_ = open(path.c_str(), access | O_CLOEXEC | O_NONBLOCK, 0600)) >= 0) {
    const bool isLocked = waitForLock(descriptor_), mayNeedWriting = !isLocked && errno == EBADF && access == O_RDONLY;
    // Whoever had the lock may have replaced the file: then this is the lock of one that has no name any more.
    if (!mayNeedWriting && (!isLocked || isFileAt(path, descriptor_))) {
      if (isLocked && missing == kMakeMissing) futimens(descriptor_, nullptr);  // the others see that it goes on
      return;
    }
    if (mayNeedWriting) access = O_RDWR;
    close(descriptor_);
  }
}

FileLock::~FileLock() {
  if (descriptor_ >= 0) close(descriptor_);
}

}  // namespace viewer

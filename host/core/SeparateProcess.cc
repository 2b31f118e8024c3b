#include "host/core/SeparateProcess.h"

#include <fcntl.h>
#include <poll.h>
#include <sys/prctl.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cerrno>
#include <csignal>
#include <cstdio>

namespace viewer {
namespace {

void limitTime() {
  constexpr rlimit kSecondsOfWork{10, 10};
  constexpr unsigned kSecondsInAll = 60;  // another thread may have held a lock when the process began
  setrlimit(RLIMIT_CPU, &kSecondsOfWork);
  alarm(kSecondsInAll);
}

[[noreturn]] void runAndEnd(const std::function<void(SeparateProcess::Answer)>& work, int pipe) {
  limitTime();
  prctl(PR_SET_PDEATHSIG, SIGKILL);
  stderr = std::fopen("/dev/null", "w");  // what libraries say of strange files helps nobody
  try {
    work([pipe](std::string_view bytes) {
      while (!bytes.empty()) {
        const ssize_t written = write(pipe, bytes.data(), bytes.size());
        if (written < 0 && errno != EINTR) _exit(1);
        bytes.remove_prefix(written > 0 ? size_t(written) : 0);
      }
    });
  } catch (...) {
    _exit(1);
  }
  _exit(0);
}

}  // namespace

SeparateProcess::SeparateProcess(const std::function<void(Answer)>& work) {
  int ends[2];
  if (pipe2(ends, O_CLOEXEC) != 0) return;
  pipe_ = ends[0];
  process_ = fork();
  if (process_ == 0) runAndEnd(work, ends[1]);
  close(ends[1]);
}

SeparateProcess::~SeparateProcess() {
  if (pipe_ >= 0) close(pipe_);
  if (process_ <= 0) return;
  kill(process_, SIGKILL);
  while (waitpid(process_, nullptr, 0) < 0 && errno == EINTR) {
  }
}

bool SeparateProcess::isOver(bool wait) {
  while (pipe_ >= 0) {
    pollfd event{pipe_, POLLIN, 0};
    const int ready = poll(&event, 1, wait ? -1 : 0);
    if (ready == 0) return false;
    if (ready < 0 && errno == EINTR) continue;
    char block[4096];
    const ssize_t count = ready < 0 ? 0 : read(pipe_, block, sizeof block);
    if (count < 0 && errno == EINTR) continue;
    if (count <= 0) break;
    answer_.append(block, size_t(count));
  }
  return true;
}

}  // namespace viewer

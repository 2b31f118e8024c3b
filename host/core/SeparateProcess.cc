#include "host/core/SeparateProcess.h"

#include <fcntl.h>
#include <poll.h>
#include <sys/prctl.h>
#include <sys/socket.h>
#include <sys/time.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <chrono>
#include <csignal>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <thread>

namespace viewer {
namespace {

bool isAtWork(const std::filesystem::path& thread) {
  std::string state;
  std::getline(std::ifstream(thread / "stat"), state);
  const size_t name = state.rfind(')');
  return name != std::string::npos && state.compare(name, 3, ") R") == 0;
}

// The copy of a process has but one thread, and what another had locked just then stays locked there for ever. So those
// at work may finish first: one of Pango's, for instance, sorts the fonts each time that a new one is asked for.
void waitForOtherThreads() {
  using namespace std::chrono_literals;
  const std::string own = std::to_string(gettid());
  const auto latest = std::chrono::steady_clock::now() + 1s;
  const auto isBusy = [&own] {
    std::error_code ignored;
    return std::ranges::any_of(
        std::filesystem::directory_iterator("/proc/self/task", ignored),
        [&own](const auto& thread) { return thread.path().filename() != own && isAtWork(thread.path()); });
  };
  while (isBusy() && std::chrono::steady_clock::now() < latest) std::this_thread::sleep_for(1ms);
}

// A server waits for the rest of what was cut off for as long as anybody holds the connection. And one that is logged
// in is no place to be near a stranger's file.
void closeConnectionsToServers() {
  std::error_code ignored;
  for (const auto& file : std::filesystem::directory_iterator("/proc/self/fd", ignored)) {
    const int descriptor = std::stoi(file.path().filename());
    int family = AF_UNSPEC;
    socklen_t size = sizeof family;
    getsockopt(descriptor, SOL_SOCKET, SO_DOMAIN, &family, &size);
    if (family == AF_INET || family == AF_INET6) close(descriptor);
  }
}

[[noreturn]] void runAndEnd(const std::function<void(SeparateProcess::Answer)>& work, int pipe) {
  SeparateProcess::startClock();
  prctl(PR_SET_PDEATHSIG, SIGKILL);
  stderr = std::fopen("/dev/null", "w");  // what libraries say of strange files helps nobody
  try {
    closeConnectionsToServers();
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

void SeparateProcess::startClock() {
  constexpr itimerval kSecondsOfWork{{}, {10, 0}};
  constexpr unsigned kSecondsInAll = 60;  // another thread may have held a lock all the same
  setitimer(ITIMER_PROF, &kSecondsOfWork, nullptr);
  alarm(kSecondsInAll);
}

void SeparateProcess::stopClock() {
  constexpr itimerval kNever{};
  setitimer(ITIMER_PROF, &kNever, nullptr);
  alarm(0);
}

SeparateProcess::SeparateProcess(const std::function<void(Answer)>& work) {
  int ends[2];
  hasEnded_ = pipe2(ends, O_CLOEXEC) != 0;
  if (hasEnded_) return;
  pipe_ = ends[0];
  waitForOtherThreads();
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

bool SeparateProcess::isOver(bool wait, size_t length) {
  while (!hasEnded_ && answer_.size() < length) {
    pollfd event{pipe_, POLLIN, 0};
    const int ready = poll(&event, 1, wait ? -1 : 0);
    if (ready == 0) return false;
    if (ready < 0 && errno == EINTR) continue;
    char block[1 << 16];  // as much as a pipe holds
    const ssize_t count = ready < 0 ? 0 : read(pipe_, block, sizeof block);
    if (count < 0 && errno == EINTR) continue;
    if (count <= 0) hasEnded_ = true;
    answer_.append(block, size_t(std::max<ssize_t>(count, 0)));
  }
  return true;
}

}  // namespace viewer

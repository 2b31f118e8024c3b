/*
 * Keeps the command and notification channels up as a pair. A start passes mayStart(), then
 * connectOrLaunch() tries connect() until it succeeds or the attempt is given up, and at last the
 * notifications are ordered and didConnect_ is called. A failed command comes back in through
 * restartSynchronizer(), a lost reader through reconnectIfLost(). While isStarting_ is set neither
 * begins a start within the start.
 */
#include "plugin/sync/link/SynchronizerLink.h"

#include <glib.h>
#include <poll.h>
#include <sys/syscall.h>

#include "plugin/core/Temporarily.h"
#include "synchronizer/shared/files/ApplicationPaths.h"

using namespace std::chrono_literals;

namespace {

constexpr auto kLongestStart = 10s, kPause = 30s;
constexpr int kMostLaunches = 3;
constexpr std::size_t kMostStartsInPause = 8;  // more within the time of one pause: it breaks every connection

// The program, for as long as it matters whether it has ended.
class Launch {
 public:
  // GLib closes the viewer's descriptors in the child, and hands it to the system so that it leaves no zombie.
  bool start() {
    const std::string root = ApplicationPaths::CreateAppRootPath();
    std::string path = root + "/DedavezezazoVad", option = "-c";
    if (root.empty() || !g_file_test(path.c_str(), G_FILE_TEST_IS_REGULAR)) return false;
    char* arguments[] = {path.data(), option.data(), nullptr};
    const auto flags = GSpawnFlags(G_SPAWN_STDOUT_TO_DEV_NULL | G_SPAWN_STDERR_TO_DEV_NULL);
    GPid process = 0;
    if (!g_spawn_async(nullptr, arguments, nullptr, flags, nullptr, nullptr, &process, nullptr)) return false;
    process_ = FileDescriptor(int(syscall(SYS_pidfd_open, process, 0)));
    // ESRCH means that the program has already ended. If there is no descriptor for another
    // reason, it is taken to be running, and only the deadline ends the wait for it.
    isRunning_ = process_ || errno != ESRCH;
    return true;
  }

  void waitAMoment() {
    // The descriptor becomes readable when the process ends. poll() ignores a negative one, so the
    // call is then a plain pause of 5 ms.
    pollfd end{process_.get(), POLLIN, 0};
    if (poll(&end, 1, 5) > 0) isRunning_ = false;
  }

  bool isRunning() const { return isRunning_; }

 private:
  FileDescriptor process_;
  bool isRunning_ = false;
};

}  // namespace

// The reader's thread rings bell_, which is declared before notifications_ and so is destroyed
// after it.
SynchronizerLink::SynchronizerLink(bool isNeeded, std::function<void()> didConnect, std::function<void()> hasNews)
    : isNeeded_(isNeeded),
      didConnect_(std::move(didConnect)),
      bell_(std::move(hasNews)),
      commands_(controller_, [this] { return restartSynchronizer(); }),
      notifications_(controller_, [this] { bell_.ring(); }) {}

SynchronizerLink::~SynchronizerLink() {
  controller_.stop();
  closeMessageChannels();
}

void SynchronizerLink::startup() {
  if (!shouldStand_ && !isStarting_) startSynchronizer();
}

void SynchronizerLink::reconnectIfLost() {
  if (shouldStand_ && !isStarting_ && !notifications_.isAlive()) restartSynchronizer();
}

bool SynchronizerLink::restartSynchronizer() {
  // The channels are closed even when no new start follows, so that a late reply cannot be read as
  // the answer to another command.
  closeMessageChannels();
  return isNeeded_ && !isStarting_ && startSynchronizer();
}

bool SynchronizerLink::startSynchronizer() {
  hasStartedUp_ = true;
  // A refusal leaves shouldStand_ as it was, so after a break reconnectIfLost() goes on trying. A
  // start that was made and failed clears it, and then only startup() or a command tries again.
  if (!mayStart()) return false;
  const Temporarily starting(isStarting_, true);
  if (connectOrLaunch()) {
    commands_.registerForNotification();
    if (isConnected()) didConnect_();
  }
  // Asked anew, because the registration or a command sent by didConnect_ may have broken the link
  // again.
  shouldStand_ = isConnected();
  if (shouldStand_) return true;
  closeMessageChannels();
  if (isNeeded_) pausedUntil_ = Clock::now() + kPause;
  return false;
}

bool SynchronizerLink::mayStart() {
  const Clock::time_point now = Clock::now();
  // Starts older than 30 seconds are forgotten. With eight left the ninth is refused, and a
  // refused one is not counted.
  std::erase_if(recentStarts_, [&](Clock::time_point start) { return start + kPause < now; });
  if (now < pausedUntil_ || recentStarts_.size() >= kMostStartsInPause) return false;
  if (isNeeded_) recentStarts_.push_back(now);
  return true;
}

bool SynchronizerLink::connectOrLaunch() {
  const Clock::time_point deadline = Clock::now() + kLongestStart;
  Launch launch;
  try {
    for (int launches = 0; !connect(); launch.waitAMoment()) {
      if (!isNeeded_ || Clock::now() > deadline) return false;
      // A new launch is made only when the last one has ended. Three are allowed, and the end of
      // the third fails the start. A link that is not needed gets a single connect() and no
      // launch.
      if (!launch.isRunning() && (++launches > kMostLaunches || !launch.start())) return false;
    }
  } catch (const PRException&) {
    closeMessageChannels();
    return false;
  }
  return true;
}

// Answers false when nobody listens, or only a program that is just ending.
bool SynchronizerLink::connect() {
  try {
    commands_.createConnection();
    notifications_.createConnection();
    notifications_.registerAtPeer();
    // The thread comes last, when its channel is connected and registered. This exception is not
    // caught below but in connectOrLaunch(), which gives up instead of trying again.
    if (!notifications_.Start()) throw PRException("cannot start a thread");
    return true;
  } catch (const CMessageNoChannelException&) {
  } catch (const CInterruptedExeception&) {
  }
  closeMessageChannels();
  return false;
}

void SynchronizerLink::closeMessageChannels() {
  // Both are closed before the join, which would otherwise wait for a thread that is still
  // reading.
  commands_.close();
  notifications_.close();
  notifications_.Join();
}

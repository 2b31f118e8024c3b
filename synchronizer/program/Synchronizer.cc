#include "synchronizer/program/Synchronizer.h"

#include <sys/signalfd.h>

#include "synchronizer/program/SingleInstance.h"
#include "synchronizer/shared/channel/LocalSocket.h"
#include "synchronizer/shared/db/Database.h"

using namespace std::chrono_literals;

namespace {

constexpr auto kLinger = 30s;
constexpr auto kLingerForUploads = 24h;

FileDescriptor openSignals() {
  const sigset_t signals = endingSignals();
  return FileDescriptor(signalfd(-1, &signals, SFD_CLOEXEC));
}

}  // namespace

sigset_t endingSignals() {
  sigset_t signals;
  sigemptyset(&signals);
  sigaddset(&signals, SIGTERM);
  sigaddset(&signals, SIGINT);
  return signals;
}

Synchronizer::Synchronizer(EventLoop& loop)
    : loop_(loop),
      ownFiles_({instanceLockPath(), LocalSocket::commandsPath(), LocalSocket::notificationPath(),
                 Database::GetSchemaName()}),
      signals_(openSignals()),
      signalWatch_(loop, signals_.get(), [this] { loop_.quit(); }),
      folderWatch_(loop, ownFiles_.descriptor(),
                   [this] {
                     if (!ownFiles_.areAllThere()) loop_.quit();
                   }),
      end_(loop, [this] { considerEnd(); }) {
  if (!ownFiles_.areAllThere()) loop_.quit();
  removeStaleDownloads();
  viewers_.setHandlers(
      {.answer = [this](const std::string& text, pid_t viewer) { return commands_.answer(text, viewer); },
       .cameOrLeft = [this] { viewerCameOrLeft(); }});
  viewerCameOrLeft();
}

void Synchronizer::viewerCameOrLeft() {
  reports_.askAgain();
  if (!viewers_.isEmpty()) return end_.stop();
  aloneSince_ = EventLoop::Clock::now();
  end_.start(kLinger);
  if (store_.waitingUploads().empty()) scheduler_.forgetLogins();  // they were given for that viewer's time
}

void Synchronizer::considerEnd() {
  end_.start(kLinger);
  if (EventLoop::Clock::now() > aloneSince_ + kLingerForUploads || !ownFiles_.areAllThere() ||
      store_.waitingUploads().empty())
    loop_.quit();
}

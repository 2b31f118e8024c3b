#include "synchronizer/program/Synchronizer.h"

#include <sys/signalfd.h>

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

Synchronizer::Synchronizer(EventLoop& loop, SingleInstance& instance)
    : loop_(loop),
      instance_(instance),
      signals_(openSignals()),
      signalWatch_(loop, signals_.get(), [this] { loop_.quit(); }),
      folderWatch_(loop, instance.folderEvents(),
                   [this] {
                     if (instance_.isFolderGone()) loop_.quit();
                   }),
      end_(loop, [this] { considerEnd(); }) {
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
  if (EventLoop::Clock::now() > aloneSince_ + kLingerForUploads || instance_.isFolderGone() ||
      store_.waitingUploads().empty())
    loop_.quit();
}

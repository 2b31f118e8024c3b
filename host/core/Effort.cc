/*
 * Reports progress to the caller's monitor and turns the caller's cancel callback into a thrown
 * Cancelled. A page's work starts with beginPage and then pays through spend; both ask the
 * callback only when enough time has passed since the last asking, whereas finishStage asks at
 * once. waitFor asks between polls of a pipe, so that waiting for another process can be cancelled
 * too.
 */
#include "host/core/Effort.h"

#include <poll.h>

#include "host/core/Refusal.h"

namespace viewer {
namespace {

constexpr size_t kStepsOfPage = 20'000'000, kStepsBetweenListening = 5000;
constexpr std::chrono::milliseconds kListeningInterval(50);

}  // namespace

Effort::Effort(const HSProgress* progress, HSText text, int32_t stages)
    : progress_(progress ? *progress : HSProgress()) {
  const HSProgressMonitor* monitor = progress_.monitor;
  if (!monitor) return;
  if (monitor->begin) monitor->begin(progress_.monitorData);
  if (monitor->setText && text) monitor->setText(text, progress_.monitorData);
  if (monitor->setDuration) monitor->setDuration(stages, progress_.monitorData);
}

Effort::~Effort() {
  if (progress_.monitor && progress_.monitor->end) progress_.monitor->end(progress_.monitorData);
}

void Effort::finishStage() {
  ++stage_;
  if (progress_.monitor && progress_.monitor->setValue) progress_.monitor->setValue(stage_, progress_.monitorData);
  listen();
}

void Effort::beginPage() {
  stepsLeft_ = kStepsOfPage;
  listenAtTimes();
}

void Effort::spend(size_t steps) {
  // Compared before subtracting, so that the unsigned count cannot wrap. Until the first beginPage
  // it is 0, and a step would be refused.
  if (steps > stepsLeft_) refuse("It draws more than can be gone through.");
  stepsLeft_ -= steps;
  stepsUnheard_ += steps;
  // Reading the clock for each step would cost too much; the count runs on from page to page.
  if (stepsUnheard_ < kStepsBetweenListening) return;
  stepsUnheard_ = 0;
  listenAtTimes();
}

void Effort::listenAtTimes() {
  if (std::chrono::steady_clock::now() - lastListening_ >= kListeningInterval) listen();
}

void Effort::listen() {
  if (progress_.cancel && progress_.cancel(progress_.cancelData)) throw Cancelled();
  lastListening_ = std::chrono::steady_clock::now();
}

void Effort::waitFor(SeparateProcess& process, size_t length) {
  while (!process.isOver(false, length)) {
    pollfd news{process.pipe(), POLLIN, 0};
    if (poll(&news, 1, int(kListeningInterval.count())) == 0) listen();
  }
}

std::optional<std::string> Effort::separately(const std::function<std::string()>& work) {
  SeparateProcess process([&](SeparateProcess::Answer answer) {
    const std::string result = work();
    const size_t size = result.size();
    answer({reinterpret_cast<const char*>(&size), sizeof size});
    answer(result);
  });
  waitFor(process, std::string::npos);
  const std::string& answer = process.answer();
  size_t size = 0;
  // The size sent ahead tells a whole answer from one cut short: with an 8-byte size_t, "abc" must
  // arrive as 11 bytes. Fewer than 8 end the test before the subtraction could wrap.
  if (answer.copy(reinterpret_cast<char*>(&size), sizeof size) != sizeof size || answer.size() - sizeof size != size)
    return std::nullopt;
  return answer.substr(sizeof size);
}

}  // namespace viewer

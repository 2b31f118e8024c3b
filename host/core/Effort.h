// Keeps work on whole documents from going on for ever: shows its progress, listens for Escape, and limits what one
// page may cost.
#pragma once

#include <chrono>
#include <functional>
#include <optional>
#include <string>

#include "host/api/viewer/Progress.h"
#include "host/core/SeparateProcess.h"

namespace viewer {

// All that may take a while throws Cancelled when the person has asked for that.
class Effort {
 public:
  Effort(const HSProgress* progress, HSText text, int32_t stages);
  ~Effort();
  Effort(const Effort&) = delete;
  Effort& operator=(const Effort&) = delete;

  void finishStage();
  void beginPage();
  // A step is about the work for one operator. Refuses when the page has used up its share.
  void spend(size_t steps);

  // Returns when so much of the answer is there, or the process has ended.
  void waitFor(SeparateProcess& process, size_t length);
  // Does the work in a process of its own and gives its answer; nothing when it fails or takes too long.
  std::optional<std::string> separately(const std::function<std::string()>& work);

 private:
  void listen();
  void listenAtTimes();

  HSProgress progress_;
  int32_t stage_ = 0;
  size_t stepsLeft_ = 0, stepsUnheard_ = 0;
  std::chrono::steady_clock::time_point lastListening_;
};

}  // namespace viewer

// Waits for a person, a server or other windows in the middle of other work. Scripts are judged by their time, so they
// hear of them, and a document whose scripts ask without end may be refused.
#pragma once

#include <memory>

namespace viewer {

enum class WaitFor { Dialog, Server, OtherWindows };

// This object lives as long as the wait.
struct Wait {
  virtual ~Wait() = default;
  virtual bool isRefused() const { return false; }  // nothing may show, as if it had been closed at once
};

using WaitObserver = std::unique_ptr<Wait>(WaitFor what);
void observeWaits(WaitObserver* observer);

// Answers an object that is never null. Keep it until the wait is over.
[[nodiscard]] std::unique_ptr<Wait> beginWait(WaitFor what);

}  // namespace viewer

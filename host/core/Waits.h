// Waits for a person or a server in the middle of other work. Scripts are judged by their time, so they hear of them.
#pragma once

#include <memory>

namespace viewer {

enum class WaitFor { Dialog, Server };

// What it answers lives as long as the wait.
using WaitObserver = std::shared_ptr<void>(WaitFor what);
void observeWaits(WaitObserver* observer);

// Keep the answer until the wait is over.
[[nodiscard]] std::shared_ptr<void> beginWait(WaitFor what);

}  // namespace viewer

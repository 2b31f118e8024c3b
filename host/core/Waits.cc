#include "host/core/Waits.h"

namespace viewer {
namespace {

WaitObserver* gObserver = nullptr;

}  // namespace

void observeWaits(WaitObserver* observer) { gObserver = observer; }

std::shared_ptr<void> beginWait(WaitFor what) { return gObserver ? gObserver(what) : nullptr; }

}  // namespace viewer

#include "host/core/Waits.h"

namespace viewer {
namespace {

WaitObserver* gObserver = nullptr;

}  // namespace

void observeWaits(WaitObserver* observer) { gObserver = observer; }

std::unique_ptr<Wait> beginWait(WaitFor what) { return gObserver ? gObserver(what) : std::make_unique<Wait>(); }

}  // namespace viewer

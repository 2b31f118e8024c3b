/*
 * Sets the flag before it wakes any poll, so that whoever wakes finds it set.
 */
#include "synchronizer/shared/channel/CChannelController.h"

#include <sys/eventfd.h>

CChannelController::CChannelController() : wakeUp_(eventfd(0, EFD_CLOEXEC)) {}

void CChannelController::stop() {
  stopped_ = true;
  eventfd_write(wakeUp_.get(), 1);
}

// Stands round a question, or a script that may show dialogs: while it lives, nothing but those takes input.
#pragma once

#include "host/api/dialogs/DialogWindows.h"
#include "plugin/core/HostExceptions.h"

class ModalScope {
 public:
  ModalScope() { HavrViewUserInterface::beginModal(nullptr, {}); }
  ~ModalScope() {
    guarded([] { HavrViewUserInterface::endModal({}); });
  }
  ModalScope(const ModalScope&) = delete;
  ModalScope& operator=(const ModalScope&) = delete;
};

// What a long operation shows how far it is with, learns from that it is to stop, and tells its troubles to.
#pragma once

#include "host/api/HavrView.h"
#include "host/api/ProgressMonitor.h"

// The message may be null; it stays the caller's.
using HSReportProcedure = void(int32_t severity, int32_t error, HSText message, void* clientData);

// Each of the three may be null.
struct HSProgress {
  uint32_t size = sizeof(HSProgress);
  const HSProgressMonitor* monitor = nullptr;
  void* monitorData = nullptr;
  HavrView::CancelProcedure* cancel = nullptr;
  void* cancelData = nullptr;
  HSReportProcedure* report = nullptr;
  void* reportData = nullptr;
};

namespace HavrView {

// Of the document's window; for no document, of the window in front. Null where there is no window.
inline constexpr HostOperation<&gHavrViewHFT, 1350, const HSProgressMonitor*(HVDoc document, void** clientData)>
    progressMonitor{"progressMonitor"};
// May be null.
inline constexpr HostOperation<&gHavrViewHFT, 1351, HSReportProcedure*(HVDoc document, void** clientData)>
    reportProcedure{"reportProcedure"};

}  // namespace HavrView

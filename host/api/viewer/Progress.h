// What a long operation needs: a way to show how far it is, one to learn that it is to stop, and one to report its
// troubles.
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

// Answers the monitor of the document's window, or, for a null document, of the window in front. Null where there is no
// window.
HOST_OPERATION(gHavrViewHFT, 1350, progressMonitor, const HSProgressMonitor*(HVDoc document, void** clientData));
// The answer may be null.
HOST_OPERATION(gHavrViewHFT, 1351, reportProcedure, HSReportProcedure*(HVDoc document, void** clientData));

}  // namespace HavrView

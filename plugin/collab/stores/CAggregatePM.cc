/*
 * Shows the progress of several consecutive steps on the one progress bar of a document. Each step
 * reports to the static monitor with the aggregate as client data; its values are scaled to 100
 * units and moved up by the steps already finished, then go through report() to the host's
 * monitor.
 */
#include "plugin/collab/stores/CAggregatePM.h"

#include <algorithm>
#include <type_traits>

#include "host/api/viewer/Progress.h"
#include "plugin/core/CPDDoc.h"
#include "plugin/core/HostExceptions.h"

namespace {

CAggregatePM& self(void* clientData) { return *static_cast<CAggregatePM*>(clientData); }

}  // namespace

// The document is checked first, so this raises even when there is no monitor. A procedure without
// a result also answers -1.
template <class Procedure, class... Arguments>
int32_t CAggregatePM::report(Procedure HSProgressMonitor::*procedure, Arguments... arguments) const {
  requireDocument();
  if (!monitor_ || !(monitor_->*procedure)) return -1;
  if constexpr (std::is_void_v<std::invoke_result_t<Procedure, Arguments..., void*>>) {
    (monitor_->*procedure)(arguments..., monitorData_);
    return -1;
  } else {
    return (monitor_->*procedure)(arguments..., monitorData_);
  }
}

const HSProgressMonitor CAggregatePM::sm_progressMonitor = {
    .begin = [](void* data) { self(data).requireDocument(); },
    .end = [](void* data) { self(data).finished_++; },
    .setDuration =
        [](int32_t duration, void* data) {
          // A step without a positive duration gets scale 0, and its values leave the bar at the
          // start of the step.
          self(data).scale_ = duration > 0 ? double(sm_defaultSize) / duration : 0;
          self(data).report(&HSProgressMonitor::setDuration, self(data).steps_ * sm_defaultSize);
        },
    .setValue =
        [](int32_t value, void* data) {
          // With a duration of 50 the scale is 2, so value 30 in the third step gives 2 * 100 + 60
          // = 260. The clamp keeps a step from running into the next one.
          const auto inStep = int32_t(std::clamp<double>(value * self(data).scale_, 0, sm_defaultSize));
          self(data).report(&HSProgressMonitor::setValue, self(data).finished_ * sm_defaultSize + inStep);
        },
    .getDuration =
        [](void* data) {
          const int32_t whole = self(data).report(&HSProgressMonitor::getDuration);
          return whole < 0 ? whole : whole / self(data).steps_;
        },
    .getValue = [](void* data) { return self(data).report(&HSProgressMonitor::getValue); },
    .setText = [](HSText text, void* data) { self(data).report(&HSProgressMonitor::setText, text); },
};

CAggregatePM::CAggregatePM(PDDoc document, int32_t steps) : document_(document), steps_(std::max(steps, 1)) {
  requireDocument();
  monitor_ = HavrView::progressMonitor(HavrView::documentShowing(document), &monitorData_);
  report(&HSProgressMonitor::begin);
}

CAggregatePM::~CAggregatePM() {
  guarded([this] {
    // Asked first because report() raises once the document is gone.
    if (isAlive()) report(&HSProgressMonitor::end);
  });
}

void CAggregatePM::setText(StrIDS text) {
  CHSText shown;
  shown.set(text);
  report(&HSProgressMonitor::setText, shown.get());
}

// A document that is closing is still there: that is when its last changes are sent.
bool CAggregatePM::isAlive() const { return CPDDoc(document_).isValid() && HavrView::documentShowing(document_); }

void CAggregatePM::requireDocument() const {
  if (!isAlive()) raiseHostError(kErrorDocumentGone);
}

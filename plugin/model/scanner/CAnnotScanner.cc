/*
 * Walks through a document in small steps and hands each annotation to the factory, between a
 * notice that the page begins and one that it is done. The position, page_ and index_, is the
 * whole memory of the walk, so it can pause after a step, go back, or adjust to a removal. process
 * sets the time limits and sorts errors from missing data; scanPages does the steps.
 */
#include "plugin/model/scanner/CAnnotScanner.h"

#include <utility>

#include "host/api/HavrSupport.h"
#include "host/api/HavrView.h"
#include "host/api/PDModel.h"
#include "host/api/viewer/IdleWork.h"
#include "plugin/core/CSmartPDPage.h"
#include "plugin/core/HostExceptions.h"
#include "plugin/core/files/CFileModeScope.h"
#include "plugin/model/CPDAnnotFactory.h"

namespace {

constexpr std::chrono::milliseconds kSlice{8}, kStep{1};  // a key or click has to wait for a step only
constexpr uint32_t kRaiseWhenDataIsMissing = 0x0C;
constexpr uint32_t kDataIsMissing = 0x20;

}  // namespace

bool CAnnotScanner::process(bool background) {
  if (state_ != State::kScanning) return false;
  if (const HVDoc shown = HavrView::documentShowing(document_);
      background && shown && HavrView::documentIsDead(shown)) {
    leavePage();
    state_ = State::kFinished;
    return false;
  }
  const std::pair start(page_, index_);
  const bool fetchesData = readingAhead_ || !background;
  const HSFile file = PDModel::documentFile(document_);
  // Without leave to fetch, a read that lacks data raises instead, and the scan pauses.
  const CFileModeScope mode(file, fetchesData ? 0 : kRaiseWhenDataIsMissing);
  const auto scan = [&] {
    if (!background) return scanPages(std::nullopt, fetchesData);
    const Clock::time_point end = Clock::now() + kSlice;
    // Short steps within the slice let the loop look for waiting input about every millisecond.
    do {
      scanPages(Clock::now() + kStep, fetchesData);
    } while (state_ == State::kScanning && Clock::now() < end && !HavrViewUserInterface::somethingWaits());
  };
  // If data is missing the state stays kScanning, and a later call tries again from here.
  if (!guarded(scan) && !(HavrSupport::fileStatus(file) & kDataIsMissing)) {
    leavePage();
    state_ = State::kStopped;
  }
  return start != std::pair(page_, index_);
}

// Observers of the factory may change the page or move the scan, so the position is read anew for each step.
void CAnnotScanner::scanPages(Deadline deadline, bool fetchesData) {
  // One pass opens a page, hands over one annotation, or leaves the page: two annotations take
  // four passes. At least one pass runs, even when the deadline is over.
  do {
    if (page_ >= PDModel::countPages(document_)) {
      state_ = State::kFinished;
      return;
    }
    if (fetchesData && index_ == kNotStarted) PDModel::readAheadPages(document_, page_, 1);
    const CSmartPDPage page(document_, page_);
    const int32_t count = PDModel::countAnnotations(page);
    if (index_ == kNotStarted) {
      index_ = 0;
      gCPDAnnotFactory->willInternPage(document_, page_);
    } else if (index_ < count) {
      const PDAnnot annot = PDModel::annotationAt(page, index_);
      // Counted before the factory is called. If an observer removes annotation 4 meanwhile,
      // index_ is already 5 and annotWillBeRemoved brings it back to 4, where the next one now
      // lies.
      index_++;
      gCPDAnnotFactory->fromPDAnnot(page_, annot);
    } else {
      leavePage();
      page_++;
    }
  } while (state_ == State::kScanning && (!deadline || Clock::now() < *deadline));
}

void CAnnotScanner::leavePage() {
  // The index is reset before the notice goes out, so a nested call does not send it twice.
  if (std::exchange(index_, kNotStarted) != kNotStarted) gCPDAnnotFactory->didInternPage(document_, page_);
}

bool CAnnotScanner::maybeBackupScanning(int32_t page) {
  if (page_ < page) return false;
  leavePage();
  page_ = page;
  // A scan stopped by an error stays stopped, though its position moves back.
  if (state_ == State::kFinished) state_ = State::kScanning;
  return true;
}

void CAnnotScanner::annotWillBeRemoved(int32_t page, int32_t index) {
  if (page == page_ && index < index_) index_--;  // or the one that moves up would be passed over
}

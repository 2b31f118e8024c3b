// The scan of one document: it hands the annotations to the factory page by page, and remembers how far it got.
#pragma once

#include <chrono>
#include <cstdint>
#include <optional>

#include "host/api/HostTypes.h"

class CAnnotScanner {
 public:
  enum class State { kScanning, kStopped, kFinished };  // stopped: by an error

  explicit CAnnotScanner(PDDoc document) : document_(document) {}
  ~CAnnotScanner() { leavePage(); }
  CAnnotScanner(const CAnnotScanner&) = delete;
  CAnnotScanner& operator=(const CAnnotScanner&) = delete;

  State getState() const { return state_; }
  void setState(State state) { state_ = state; }
  void setReadingAheadPages(bool on) { readingAhead_ = on; }

  // Goes on with the scan: for one slice of time in the background, else to the end. False when it got no further.
  bool process(bool background);

  // Goes back to a page that has changed. False when the scan has not come that far.
  bool maybeBackupScanning(int32_t page);
  void annotWillBeRemoved(int32_t page, int32_t index);

 private:
  using Clock = std::chrono::steady_clock;
  using Deadline = std::optional<Clock::time_point>;
  static constexpr int32_t kNotStarted = -1;

  void scanPages(Deadline deadline, bool fetchesData);
  void leavePage();

  const PDDoc document_;
  State state_ = State::kScanning;
  bool readingAhead_ = false;
  int32_t page_ = 0;
  int32_t index_ = kNotStarted;  // of the next annotation on that page
};

// How a number of downloads or uploads stand that belong together.
#pragma once

#include <cstdint>
#include <map>
#include <set>

#include "synchronizer/shared/ResourceState.h"

enum class TransferState : int32_t {
  kStateInProgress = 1,
  kStateInProgressWithErrors = 2,
  kStateFailed = 3,
  kStateDone = 4,
};

class Transfers {
 public:
  TransferState getState() const {
    using enum TransferState;
    if (pending_.empty()) return failed_.empty() ? kStateDone : kStateFailed;
    return failed_.empty() ? kStateInProgress : kStateInProgressWithErrors;
  }
  // The status of the oldest resource that fails: a folder says more than the files in it.
  int32_t getStatusCode() const { return failed_.empty() ? ResourceStatus::kOK : failed_.begin()->second; }
  bool isRunning() const { return !pending_.empty(); }
  bool has(ResourceID id) const { return pending_.contains(id) || failed_.contains(id); }

  void await(ResourceID id) {
    failed_.erase(id);
    pending_.insert(id);
  }
  void awaitFailedAgain() {
    while (!failed_.empty()) await(failed_.begin()->first);
  }
  void fail(ResourceID id, int32_t status) {
    pending_.erase(id);
    failed_[id] = status;
  }
  void forget(ResourceID id) {  // it has succeeded, or is gone
    pending_.erase(id);
    failed_.erase(id);
  }

 private:
  std::set<ResourceID> pending_;
  std::map<ResourceID, int32_t> failed_;
};

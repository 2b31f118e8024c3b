// Copies of a tracked document that come back by e-mail. The comments of a review's copy are merged into the tracked
// one, after a question; the copy of an approval tells its initiator how that has ended.
#pragma once

#include <set>

#include "host/api/HavrView.h"

class CIdleTasks;
class CWorkflowInfo;

class CReturnedCopies {
 public:
  explicit CReturnedCopies(CIdleTasks& idleTasks);
  ~CReturnedCopies();
  CReturnedCopies(const CReturnedCopies&) = delete;
  CReturnedCopies& operator=(const CReturnedCopies&) = delete;

  void didOpen(HVDoc document);  // any document
  void forget(HVDoc document) { aborted_.erase(document); }

  // Merges the copy in idle time, never in the middle of the opening of a file. After a failure the copy
  // stays open.
  void mergeOnIdle(HVDoc copy, bool closes);
  void abortImport(HVDoc copy) { aborted_.insert(copy); }
  bool isOpeningTracked() const { return isOpeningTracked_; }

 private:
  static HVDoc OpenFromFileWithParams(HSPath path, HSFileSystem fileSystem, HSText temporaryTitle,
                                      const HVOpenParameters* parameters);
  void offerMerge(HVDoc copy, bool isInitiator);
  void merge(HVDoc copy, bool closes);

  static inline bool isHostOpening_ = false;
  CIdleTasks& idleTasks_;
  std::set<HVDoc> aborted_;
  bool isOpeningTracked_ = false;
};

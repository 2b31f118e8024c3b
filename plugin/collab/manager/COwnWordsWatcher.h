// What a person writes into their own comment from a review is theirs in every copy of the file, also where it is not
// open in the review. The comment's history says so (see CommentWords.h), or the review would take it for a stranger's.
#pragma once

#include <unordered_set>

#include "plugin/model/CPDAnnotObserver.h"

class COwnWordsWatcher : private CPDAnnotObserver {
 public:
  COwnWordsWatcher();
  ~COwnWordsWatcher() override;
  COwnWordsWatcher(const COwnWordsWatcher&) = delete;
  COwnWordsWatcher& operator=(const COwnWordsWatcher&) = delete;

 private:
  void paramsWillChange(CPDAnnot* annot, const CAgg& change) override;
  void paramsDidChange(CPDAnnot* annot, const CAgg& change) override;
  void didDie(CPDAnnot* annot) override { changing_.erase(annot); }

  std::unordered_set<const CPDAnnot*> changing_;
};

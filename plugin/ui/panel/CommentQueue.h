// Comments that wait for their turn, each once, in the order of their arrival. One that dies is taken out at no cost.
#pragma once

#include <deque>
#include <unordered_set>
#include <vector>

class CPDAnnot;

class CommentQueue {
 public:
  bool empty() const { return waiting_.empty(); }
  void add(CPDAnnot* annot) {
    if (waiting_.insert(annot).second) order_.push_back(annot);
  }
  void remove(CPDAnnot* annot) { waiting_.erase(annot); }

  // Takes the first `count` of them, or all that there are.
  std::vector<CPDAnnot*> take(std::size_t count) {
    std::vector<CPDAnnot*> taken;
    for (; !order_.empty() && taken.size() < count; order_.pop_front())
      if (waiting_.erase(order_.front())) taken.push_back(order_.front());
    return taken;
  }

 private:
  std::deque<CPDAnnot*> order_;  // also has those that were removed
  std::unordered_set<CPDAnnot*> waiting_;
};

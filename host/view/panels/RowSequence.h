// Knows where the rows of a tree lie when they stand below one another, and those under closed rows take no room.
//
// Each row is two marks in one sequence, before and behind its children, like brackets. The sequence is a balanced tree
// (a treap) whose nodes sum up their part of it. So opening a row, changing its height and finding the row at a height
// all take logarithmic time, however many children the row has and however deep it lies.
#pragma once

#include <cstdint>
#include <random>

namespace viewer {

class RowSequence {
 public:
  class Mark {
    friend class RowSequence;

    // Sums up a run of marks. A mark's level is the number of closed rows round it, counted from the start of the run.
    struct Sum {
      int32_t count = 0;
      int32_t step = 0;    // the level behind the run
      int32_t lowest = 0;  // of its marks
      int64_t height = 0;  // of the marks at that lowest level
      Sum operator+(const Sum& behind) const;
    };
    Sum own() const { return {1, step_, 0, height_}; }

    Mark *parent_ = nullptr, *left_ = nullptr, *right_ = nullptr;
    uint32_t priority_ = 0;
    int32_t height_ = 0;
    int32_t step_ = 0;
    Sum sum_;

   public:
    int32_t height() const { return height_; }
  };

  struct Place {
    int32_t index;  // in the sequence
    int64_t top;
    bool isHidden;  // under a closed row
  };

  // The marks are the caller's, and stay where they are while they are in the sequence.
  void insert(Mark& mark, Mark* before);  // null: at the end
  void remove(Mark& mark);
  void setHeight(Mark& mark, int32_t height);
  // A closed row has the step 1 in its first mark and -1 in its second; an open one has 0 in both.
  void setStep(Mark& mark, int32_t step);

  int64_t height() const { return root_ ? root_->sum_.height : 0; }
  Place placeOf(const Mark& mark) const;
  Mark* at(int64_t y) const;  // null above and below all

 private:
  static Mark::Sum sumOf(const Mark* mark) { return mark ? mark->sum_ : Mark::Sum(); }
  static void sumUp(Mark& mark) { mark.sum_ = sumOf(mark.left_) + mark.own() + sumOf(mark.right_); }
  static void sumUpToRoot(Mark* mark);
  Mark*& linkTo(const Mark& mark);
  void lift(Mark& mark);  // above its parent

  Mark* root_ = nullptr;
  std::minstd_rand priorities_;
};

}  // namespace viewer

/*
 * Keeps the marks in a treap where each node caches the sum of its subtree, so one walk between a
 * mark and the root answers a question. Changes relink or edit marks first, then renew the sums
 * from the lowest touched mark up to the root; placeOf and at only read those sums. While steps
 * come in pairs, a run from the front has the lowest level 0, so its height counts just the marks
 * that are not hidden.
 */
#include "host/view/panels/RowSequence.h"

#include <algorithm>

namespace viewer {

using Mark = RowSequence::Mark;

// A closed row's first mark of height 20 is {1, 1, 0, 20}. A child behind it, {1, 0, 0, 20}, moves
// to level 1, so together they give {2, 1, 0, 20}: the child's height drops out.
Mark::Sum Mark::Sum::operator+(const Sum& behind) const {
  if (count == 0) return behind;
  if (behind.count == 0) return *this;
  const int32_t lowestBehind = step + behind.lowest;
  return {count + behind.count, step + behind.step, std::min(lowest, lowestBehind),
          (lowest <= lowestBehind ? height : 0) + (lowestBehind <= lowest ? behind.height : 0)};
}

void RowSequence::sumUpToRoot(Mark* mark) {
  for (; mark; mark = mark->parent_) sumUp(*mark);
}

Mark*& RowSequence::linkTo(const Mark& mark) {
  if (!mark.parent_) return root_;
  return mark.parent_->left_ == &mark ? mark.parent_->left_ : mark.parent_->right_;
}

// Rotates the mark above its parent and keeps the order of the sequence. Only the parent's sum is
// renewed here; the caller must still renew those of the mark and of all above it.
void RowSequence::lift(Mark& mark) {
  Mark& parent = *mark.parent_;
  const bool isLeft = parent.left_ == &mark;
  Mark*& inner = isLeft ? mark.right_ : mark.left_;
  linkTo(parent) = &mark;
  mark.parent_ = parent.parent_;
  (isLeft ? parent.left_ : parent.right_) = inner;
  if (inner) inner->parent_ = &parent;
  inner = &parent;
  parent.parent_ = &mark;
  sumUp(parent);
}

void RowSequence::insert(Mark& mark, Mark* before) {
  Mark* parent = before;
  Mark** link = before ? &before->left_ : &root_;
  while (*link) {
    parent = *link;
    link = &parent->right_;
  }
  *link = &mark;
  mark.parent_ = parent;
  mark.left_ = mark.right_ = nullptr;
  mark.priority_ = uint32_t(priorities_());
  while (mark.parent_ && mark.parent_->priority_ < mark.priority_) lift(mark);
  sumUpToRoot(&mark);
}

void RowSequence::remove(Mark& mark) {
  while (mark.left_ && mark.right_) lift(mark.left_->priority_ > mark.right_->priority_ ? *mark.left_ : *mark.right_);
  Mark* const child = mark.left_ ? mark.left_ : mark.right_;
  linkTo(mark) = child;
  if (child) child->parent_ = mark.parent_;
  sumUpToRoot(mark.parent_);
}

void RowSequence::setHeight(Mark& mark, int32_t height) {
  if (mark.height_ == height) return;
  mark.height_ = height;
  sumUpToRoot(&mark);
}

void RowSequence::setStep(Mark& mark, int32_t step) {
  mark.step_ = step;
  sumUpToRoot(&mark);
}

RowSequence::Place RowSequence::placeOf(const Mark& mark) const {
  Mark::Sum before = sumOf(mark.left_);
  for (const Mark* at = &mark; at->parent_; at = at->parent_)
    if (at->parent_->right_ == at) before = sumOf(at->parent_->left_) + at->parent_->own() + before;
  return {before.count, before.height, before.step > 0};
}

Mark* RowSequence::at(int64_t y) const {
  if (y < 0) return nullptr;
  Mark::Sum before;
  for (Mark* mark = root_; mark;) {
    // Hidden marks add nothing to this height, so the search passes them by and no y leads to one.
    const Mark::Sum untilMark = before + sumOf(mark->left_);
    if (y < untilMark.height) {
      mark = mark->left_;
      continue;
    }
    before = untilMark + mark->own();
    if (y < before.height) return mark;
    mark = mark->right_;
  }
  return nullptr;
}

}  // namespace viewer

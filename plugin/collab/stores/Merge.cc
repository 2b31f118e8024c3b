#include "plugin/collab/stores/Merge.h"

MergeStep MergeStepOf(const MergeCase& comment) {
  const bool isDraft = comment.isDraft.value_or(false);
  if (!comment.stored) {
    if (!comment.here) return MergeStep::kNothing;
    if (comment.deletedThere > comment.here && !isDraft) return MergeStep::kRemove;
    return comment.mayChange ? MergeStep::kPublish : MergeStep::kNothing;
  }
  if (!comment.here) return comment.deletedHere > comment.stored ? MergeStep::kPublishDeletion : MergeStep::kAdd;
  if (comment.mayChange && (isDraft || comment.here > comment.stored)) return MergeStep::kPublishChange;
  // If the store does not follow edits, an own comment may have been typed on a computer whose clock is behind.
  const bool mayBeReplaced = !comment.mayChange || comment.isDraft.has_value();
  return comment.stored > comment.here && mayBeReplaced ? MergeStep::kRefresh : MergeStep::kNothing;
}

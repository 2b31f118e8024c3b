#include "plugin/collab/stores/Merge.h"

#include "plugin/core/miTime.h"
#include "plugin/core/values/CAgg.h"

namespace {

bool isToBePublished(const MergeCase& comment) { return comment.isDraft.value_or(false) || comment.isPublishedAgain; }

MergeStep stepOfLocalOne(const MergeCase& comment) {
  if (comment.isForeign || (comment.deletedThere > comment.here && !isToBePublished(comment)))
    return MergeStep::kRemove;
  if (comment.isAwaited) return MergeStep::kNothing;
  if (comment.mayChange || comment.startedTheReview) return MergeStep::kPublish;
  return comment.hasDeclinedToAdopt ? MergeStep::kNothing : MergeStep::kOfferToAdopt;
}

}  // namespace

MergeStep MergeStepOf(const MergeCase& comment) {
  if (!comment.stored) return comment.here ? stepOfLocalOne(comment) : MergeStep::kNothing;
  if (!comment.here) return comment.deletedHere > comment.stored ? MergeStep::kPublishDeletion : MergeStep::kAdd;
  if (comment.isForeign || comment.kinship == Kinship::kTheirsAreLater) return MergeStep::kRefresh;
  // Publishing keeps the words of strangers, too.
  if (comment.kinship != Kinship::kUndecided) return MergeStep::kPublishChange;
  if (comment.mayChange && (isToBePublished(comment) || comment.here > comment.stored))
    return MergeStep::kPublishChange;
  if (comment.isClaimed && !comment.mayChange && comment.here != comment.stored) return MergeStep::kRefresh;
  // If the store does not follow edits, an own comment may have been typed on a computer whose clock is behind.
  const bool mayBeReplaced = !comment.mayChange || comment.isDraft.has_value();
  return comment.stored > comment.here && mayBeReplaced ? MergeStep::kRefresh : MergeStep::kNothing;
}

int64_t SecondsOfDate(const CAgg& date) { return miTimeSeconds(date.toHSTimeRec()); }

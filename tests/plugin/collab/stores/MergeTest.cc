#include <gtest/gtest.h>

#include "plugin/collab/stores/Merge.h"

namespace {

using enum MergeStep;

// Dates are single digits. "ever" is what a store says that follows neither edits nor deletions.
TEST(MergeTest, theLaterVersionWins) {
  constexpr int64_t ever = MergeCase::kEver;
  constexpr std::optional<int64_t> none;
  constexpr std::optional<bool> unknown;
  const struct {
    const char* what;
    MergeCase comment;
    MergeStep step;
  } cases[] = {
      {"a new one by somebody else", {.stored = 2}, kAdd},
      {"an own one from the other computer", {.stored = 2, .isOwn = true, .isEdited = false}, kAdd},
      {"deleted here", {.stored = 2, .deletedHere = 3, .isOwn = true, .isEdited = false}, kPublishDeletion},
      {"in the second in which it was changed there",
       {.stored = 3, .deletedHere = 3, .isOwn = true, .isEdited = false},
       kAdd},
      {"changed there after that", {.stored = 4, .deletedHere = 3, .isOwn = true, .isEdited = false}, kAdd},
      {"missing here, as far as its store can tell",
       {.stored = 2, .deletedHere = ever, .isOwn = true},
       kPublishDeletion},

      {"a new own one", {.here = 2, .isOwn = true, .isEdited = true}, kPublish},
      {"an own one, deleted on the other computer",
       {.here = 2, .deletedThere = 3, .isOwn = true, .isEdited = false},
       kRemove},
      {"that was edited here later", {.here = 4, .deletedThere = 3, .isOwn = true, .isEdited = false}, kPublish},
      {"that is being edited here", {.here = 2, .deletedThere = 3, .isOwn = true, .isEdited = true}, kPublish},
      {"deleted by its author", {.here = 2, .deletedThere = 3, .isEdited = false}, kRemove},
      {"missing there, as far as its store can tell", {.here = 2, .deletedThere = ever}, kRemove},
      {"from before the review", {.here = 2, .isEdited = false}, kOfferToAdopt},
      {"which who started it publishes", {.here = 2, .isEdited = false, .startedTheReview = true}, kPublish},
      {"and who has said no does not", {.here = 2, .isEdited = false, .hasDeclinedToAdopt = true}, kNothing},
      {"which will come with the initiator's",
       {.here = 2, .isOwn = true, .isEdited = false, .isAwaited = true},
       kNothing},
      {"claimed by its author here",
       {.stored = 2, .here = 2, .isOwn = true, .isEdited = false, .isClaimedHere = true},
       kPublishChange},
      {"or in a copy by somebody else", {.stored = 2, .here = 2, .isEdited = false, .isClaimedHere = true}, kNothing},

      {"the same on both sides", {.stored = 2, .here = 2, .isOwn = true, .isEdited = false}, kNothing},
      {"changed here", {.stored = 2, .here = 3, .isOwn = true, .isEdited = false}, kPublishChange},
      {"in the same second", {.stored = 2, .here = 2, .isOwn = true, .isEdited = true}, kPublishChange},
      {"changed on the other computer", {.stored = 3, .here = 2, .isOwn = true, .isEdited = false}, kRefresh},
      {"and here", {.stored = 3, .here = 2, .isOwn = true, .isEdited = true}, kPublishChange},
      {"perhaps here", {.stored = 3, .here = 2, .isOwn = true, .isEdited = unknown}, kNothing},
      {"changed by its author", {.stored = 3, .here = 2, .isEdited = unknown}, kRefresh},
      {"changed here by who may not", {.stored = 2, .here = 3, .isEdited = true}, kNothing},
      {"whose author has said so since", {.stored = 2, .here = 3, .isEdited = true, .isAuthorsWord = true}, kRefresh},
      {"on neither side", {.stored = none, .here = none}, kNothing},
  };
  for (const auto& each : cases) EXPECT_EQ(MergeStepOf(each.comment), each.step) << each.what;
}

}  // namespace

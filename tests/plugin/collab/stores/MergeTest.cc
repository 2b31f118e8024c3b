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
      {"an own one from the other computer", {.stored = 2, .mayChange = true, .isDraft = false}, kAdd},
      {"deleted here", {.stored = 2, .deletedHere = 3, .mayChange = true, .isDraft = false}, kPublishDeletion},
      {"in the second in which it was changed there",
       {.stored = 3, .deletedHere = 3, .mayChange = true, .isDraft = false},
       kAdd},
      {"changed there after that", {.stored = 4, .deletedHere = 3, .mayChange = true, .isDraft = false}, kAdd},
      {"missing here, as far as its store can tell",
       {.stored = 2, .deletedHere = ever, .mayChange = true},
       kPublishDeletion},

      {"a new own one", {.here = 2, .mayChange = true, .isDraft = true}, kPublish},
      {"an own one, deleted on the other computer",
       {.here = 2, .deletedThere = 3, .mayChange = true, .isDraft = false},
       kRemove},
      {"that was edited here later", {.here = 4, .deletedThere = 3, .mayChange = true, .isDraft = false}, kPublish},
      {"that is being edited here", {.here = 2, .deletedThere = 3, .mayChange = true, .isDraft = true}, kPublish},
      {"deleted by its author", {.here = 2, .deletedThere = 3, .isDraft = false}, kRemove},
      {"missing there, as far as its store can tell", {.here = 2, .deletedThere = ever}, kRemove},
      {"from before the review", {.here = 2, .isDraft = false}, kOfferToAdopt},
      {"which who started it publishes", {.here = 2, .isDraft = false, .startedTheReview = true}, kPublish},
      {"and who has said no does not", {.here = 2, .isDraft = false, .hasDeclinedToAdopt = true}, kNothing},
      {"which will come with the initiator's",
       {.here = 2, .mayChange = true, .isDraft = false, .isAwaited = true},
       kNothing},

      {"the same on both sides", {.stored = 2, .here = 2, .mayChange = true, .isDraft = false}, kNothing},
      {"changed here", {.stored = 2, .here = 3, .mayChange = true, .isDraft = false}, kPublishChange},
      {"in the same second", {.stored = 2, .here = 2, .mayChange = true, .isDraft = true}, kPublishChange},
      {"changed on the other computer", {.stored = 3, .here = 2, .mayChange = true, .isDraft = false}, kRefresh},
      {"and here", {.stored = 3, .here = 2, .mayChange = true, .isDraft = true}, kPublishChange},
      {"perhaps here", {.stored = 3, .here = 2, .mayChange = true, .isDraft = unknown}, kNothing},
      {"changed by its author", {.stored = 3, .here = 2, .isDraft = unknown}, kRefresh},
      {"changed here by who may not", {.stored = 2, .here = 3, .isDraft = true}, kNothing},
      {"whose author has said so since", {.stored = 2, .here = 3, .isDraft = true, .isClaimed = true}, kRefresh},
      {"changed there, by whose clock it is earlier",
       {.stored = 2, .here = 3, .mayChange = true, .isDraft = false, .kinship = Kinship::kTheirsAreLater},
       kRefresh},
      {"changed here, likewise",
       {.stored = 3, .here = 2, .mayChange = true, .isDraft = false, .kinship = Kinship::kOursAreLater},
       kPublishChange},
      {"changed on both sides in one second",
       {.stored = 2, .here = 2, .mayChange = true, .isDraft = false, .kinship = Kinship::kStrangers},
       kPublishChange},
      {"changed here by another program",
       {.stored = 2, .here = 3, .mayChange = true, .isDraft = true, .isForeign = true},
       kRefresh},
      {"likewise, when it was deleted there",
       {.here = 4, .deletedThere = 3, .mayChange = true, .isDraft = true, .isForeign = true},
       kRemove},
      {"whose author has only a plain name there",
       {.stored = 2, .here = 2, .mayChange = true, .isDraft = false, .isPublishedAgain = true},
       kPublishChange},
      {"that was deleted there without its words",
       {.here = 2, .deletedThere = 3, .mayChange = true, .isDraft = false, .isPublishedAgain = true},
       kPublish},
      {"on neither side", {.stored = none, .here = none}, kNothing},
  };
  for (const auto& each : cases) EXPECT_EQ(MergeStepOf(each.comment), each.step) << each.what;
}

}  // namespace

/*
 * Checks MergeStepOf against a table of situations: the dates that a comment has in the store, in
 * the document and at its deletion on either side, with the step that must follow. A row names the
 * fields that matter to it and leaves the others at the defaults of MergeCase. One loop puts all
 * rows through the function, so a new rule needs just a new row.
 */
#include <gtest/gtest.h>

#include "plugin/collab/stores/Merge.h"

namespace {

using enum MergeStep;

// Dates are single digits. "ever" is what a store says that follows neither edits nor deletions.
TEST(MergeTest, theLaterVersionWins) {
  // Outranks a stored date: with `stored` 2 it gives kPublishDeletion, as a deletion in second 3
  // does. A deletion in the very second of the change loses to it: 3 and 3 give kAdd.
  constexpr int64_t ever = MergeCase::kEver;
  constexpr std::optional<int64_t> none;
  constexpr std::optional<bool> unknown;
  const struct {
    // May read on from the rows above, as "and here" does, so mind the neighbours when moving a
    // row.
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

      {"the same on both sides", {.stored = 2, .here = 2, .mayChange = true, .isDraft = false}, kNothing},
      {"changed here", {.stored = 2, .here = 3, .mayChange = true, .isDraft = false}, kPublishChange},
      {"in the same second", {.stored = 2, .here = 2, .mayChange = true, .isDraft = true}, kPublishChange},
      {"changed on the other computer", {.stored = 3, .here = 2, .mayChange = true, .isDraft = false}, kRefresh},
      {"and here", {.stored = 3, .here = 2, .mayChange = true, .isDraft = true}, kPublishChange},
      {"perhaps here", {.stored = 3, .here = 2, .mayChange = true, .isDraft = unknown}, kNothing},
      {"changed by its author", {.stored = 3, .here = 2, .isDraft = unknown}, kRefresh},
      {"changed here by who may not", {.stored = 2, .here = 3, .isDraft = true}, kNothing},
      {"on neither side", {.stored = none, .here = none}, kNothing},
  };
  // A failed row prints its text, and the rows after it still run.
  for (const auto& each : cases) EXPECT_EQ(MergeStepOf(each.comment), each.step) << each.what;
}

}  // namespace

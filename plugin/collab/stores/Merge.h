// Who wins where a review's store and its document differ in a comment. An exchange asks here, and so does the count
// that is announced before it, so that the two cannot differ. The later version wins; a deletion is a version, too.
#pragma once

#include <cstdint>
#include <optional>

#include "synchronizer/shared/WordsHistory.h"

class CAgg;

enum class MergeStep {
  kNothing,
  kAdd,  // to the document
  kRefresh,
  kRemove,
  kPublish,  // to the store
  kPublishChange,
  kPublishDeletion,
  kOfferToAdopt,  // nobody has published it, and this person might, as its new author
};

struct MergeCase {
  using Date = std::optional<int64_t>;  // as SecondsOfDate has it
  static constexpr int64_t kEver = INT64_MAX;

  Date stored = {}, here = {};               // when each copy was last changed. Nothing: there is none
  Date deletedHere = {}, deletedThere = {};  // of the side that has none
  bool mayChange = false;                    // the person: it is their own, or they are the administrator
  std::optional<bool> isDraft = {};          // changed here and not published yet. Nothing: the store cannot tell
  bool isForeign = false;                    // the words here: they are by neither its author nor an administrator
  bool isPublishedAgain = false;             // though nobody has changed it here
  Kinship kinship = Kinship::kUndecided;     // of the words: "ours" are those here
  bool startedTheReview = false;             // whose store takes what others had written before
  bool isClaimed = false;                    // what is stored, by its author: nobody else has a later version
  bool isAwaited = false;                    // it may still come with the feed of who did
  bool hasDeclinedToAdopt = false;
};

MergeStep MergeStepOf(const MergeCase& comment);

int64_t SecondsOfDate(const CAgg& date);

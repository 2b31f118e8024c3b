// Who wins where a review's store and its document differ in a comment. What an exchange does and what is announced
// before it both come from here, so that number and deed cannot differ. It is the later version that wins; a deletion
// is a version, too.
#pragma once

#include <cstdint>
#include <optional>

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
  bool isOwn = false;                        // the person may change it
  std::optional<bool> isEdited = {};         // here, since it was last published. Nothing: the store cannot tell
  bool isClaimedHere = false;                // the store has only the plain name that its author had before the review
  bool startedTheReview = false;             // whose store takes what others had written before
  bool isAuthorsWord = false;                // what is stored: nobody else can have a later version
  bool isAwaited = false;                    // it may still come with the feed of who did
  bool hasDeclinedToAdopt = false;
};

MergeStep MergeStepOf(const MergeCase& comment);

int64_t SecondsOfDate(const CAgg& date);

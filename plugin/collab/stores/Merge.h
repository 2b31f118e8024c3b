// Who wins where a store without marks and its document differ in a comment: a script's, or that of a review at a web
// address. The later version wins; a deletion is a version, too. A shared review asks CommentVersion.h.
#pragma once

#include <cstdint>
#include <optional>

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
};

MergeStep MergeStepOf(const MergeCase& comment);

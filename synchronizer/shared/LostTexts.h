// When a person changes a comment in two places, on two computers or in two files, the later text stays, and a reply of
// theirs keeps the other one. Whoever knows the version that both texts have grown from asks laterOf.
#pragma once

#include <cstdint>
#include <cstdlib>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "synchronizer/shared/CommentVersion.h"
#include "synchronizer/shared/ReviewFeedFormat.h"
#include "synchronizer/shared/WordsHistory.h"

struct TextVersion {
  std::string_view words;
  int64_t modified;  // seconds
  WordsHistory history = {};
  bool isForeign = false;  // nobody knows who has written it: it takes the place of no other
};

struct LaterText {
  bool isOurs;
  int64_t modified;  // what it is dated from now on
  bool needsReply;   // or the other's words would be lost
};

// `common` are the words of the version that both have changed, or nothing when nobody has them any more. Words that
// have grown from the others are later, whatever the dates say: one side may only have moved the note since. If both
// have the same date, ours stays. What stays is dated after the other, since copies take only what is newer.
inline LaterText laterOf(std::string_view common, const TextVersion& ours, const TextVersion& theirs) {
  Kinship kinship = kinshipOf(ours.history, theirs.history);
  if (!common.empty() && ours.words != theirs.words) {
    if (theirs.words == common) kinship = Kinship::kOursAreLater;
    if (ours.words == common) kinship = Kinship::kTheirsAreLater;
  }
  if (ours.isForeign != theirs.isForeign)
    kinship = theirs.isForeign ? Kinship::kOursAreLater : Kinship::kTheirsAreLater;
  const bool isOurs =
      kinship == Kinship::kOursAreLater || (kinship != Kinship::kTheirsAreLater && ours.modified >= theirs.modified);
  const TextVersion &later = isOurs ? ours : theirs, &other = isOurs ? theirs : ours;
  const bool isLost = other.words != common && !other.words.empty() && other.words != later.words &&
                      !later.history.has(other.history.present());
  return {isOurs, std::max(later.modified, other.modified + 1), isLost};
}

// Both programs give the reply the same name, so that they do not make two of it. The mark is that of the words.
inline std::string nameForLostText(const std::string& comment, const std::string& mark) { return comment + "-" + mark; }

// The way back: "a" and the mark of "a-1c9ab2f0.2". No text for another name.
inline std::pair<std::string, Mark> partsOfNoteName(const std::string& name) {
  constexpr std::size_t kLength = 8;
  const std::size_t dot = name.rfind('.'), end = dot == name.npos || name.size() - dot > kLength ? name.size() : dot;
  if (end <= kLength + 1 || name[end - kLength - 1] != '-') return {};
  Mark mark{name.substr(end - kLength, kLength)};
  if (end < name.size()) mark.times = std::atoi(&name[end] + 1);
  return {name.substr(0, end - kLength - 1), mark};
}

inline constexpr const char *kSubjectOfLostText = "Written in another copy",
                            *kSubjectOfReturnedText = "From a returned file",
                            *kSubjectOfImportedText = "From an imported file";  // the last two: nobody knows by whom

inline bool isOfStranger(std::string_view subject) {
  return subject.ends_with(kSubjectOfReturnedText) || subject.ends_with(kSubjectOfImportedText);
}

// The version that gives way, with the attributes that its element has in a feed.
struct LostVersion {
  std::string name, page, rect, date, subject, mark;
};

// Answers the attributes of the note that keeps its words: a reply at the same place, for all to see.
inline std::vector<std::pair<const char*, std::string>> attributesOfReply(const LostVersion& lost) {
  using Attribute = CommentAttribute;
  return {{Attribute::kName, nameForLostText(lost.name, lost.mark)},
          {Attribute::kPage, lost.page},
          {Attribute::kRect, lost.rect},
          {Attribute::kDate, lost.date},
          {Attribute::kCreationDate, lost.date},
          {Attribute::kInReplyTo, lost.name},
          {Attribute::kReplyType, "R"},
          {Attribute::kFlags, "print"},
          {Attribute::kSubject, isOfStranger(lost.subject) ? lost.subject : kSubjectOfLostText}};
}

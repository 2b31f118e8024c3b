// When a person changes a comment in two places, on two computers or in two files, one text stays, and a reply of
// theirs keeps the other one.
#pragma once

#include <cstdlib>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "synchronizer/shared/CommentVersion.h"
#include "synchronizer/shared/ReviewFeedFormat.h"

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

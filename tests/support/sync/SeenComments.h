// What a person in a random review sees of the comments, as tellComments in CommentActs.h tells it.
#pragma once

#include <map>
#include <string>
#include <utility>
#include <vector>

#include "tests/support/RandomStory.h"
#include "tests/support/sync/DistantReviewer.h"

struct SeenComment {
  std::string author, contents, subject, look, answers;
  bool isOwn;
  std::string text() const { return contents.substr(contents.find_last_of(" \n") + 1); }
  std::string writer() const { return author.substr(0, author.find(' ')); }
  bool operator==(const SeenComment& other) const {
    return author == other.author && contents == other.contents && look == other.look && answers == other.answers;
  }
};
using SeenComments = std::map<std::string, SeenComment>;

// Puts them in the place of those that were there. The story tells them when they have changed.
inline void takeSeen(const DistantReviewer::Texts& seen, SeenComments& comments,
                     std::map<std::string, std::string>& writers, std::vector<random_story::Fault>& faults,
                     random_story::Event& event) {
  constexpr int kOthers = 2, kTextsOfEach = 7;
  const SeenComments before = std::exchange(comments, {});
  for (auto value = seen.begin() + kOthers; value != seen.end(); value += kTextsOfEach)
    if (!comments
             .try_emplace(value[0], SeenComment{value[1], value[2], value[3], value[4], value[5], !value[6].empty()})
             .second)
      faults.push_back({"twice", value[0] + " is there twice"});
  event.shown.clear();
  if (comments == before) return;
  for (const auto& [name, comment] : comments)
    event.shown += " " + name + "=" + comment.text() +
                   (comment.writer() == writers[comment.text()] ? "" : " by " + comment.writer());
}

// What words a comment has had, the present ones last, each as a short digest. The history goes with every copy of the
// comment, in the feeds and in the document's file. So two copies tell which of them has grown from the other. Dates
// alone do not: clocks go wrong, and two computers may write in one second.
//
// Who has no history, or has it from an older program, is judged by the dates.
//
// A dot stands before words that a stranger has replaced: whoever wrote the next ones did not have them before their
// eyes. So they only tell where these come from.
#pragma once

#include <algorithm>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

// The digest of a text. It is the same for all that look the same: spaces, line ends and control codes may change on
// the way through a feed.
std::string digestOfWords(std::string_view words);

class WordsHistory {
 public:
  static constexpr const char* kNoWords = "-";  // the digest of a comment without any: nobody can lose those

  WordsHistory() = default;
  // The text has a comma between digests. Others than ours would break the lists that it goes into.
  explicit WordsHistory(const std::string& text) {
    for (std::size_t begin = 0; begin < text.size();) {
      const std::size_t end = std::min(text.find(',', begin), text.size());
      if (std::string digest = text.substr(begin, end - begin); isDigest(digest)) become(std::move(digest));
      begin = end + 1;
    }
  }
  std::string text() const {
    std::string text;
    for (const std::string& digest : digests_) text.append(text.empty() ? "" : ",").append(digest);
    return text;
  }

  bool isKnown() const { return !digests_.empty(); }
  bool has(const std::string& digest) const { return digest == kNoWords || std::ranges::count(digests_, digest) > 0; }
  std::string present() const { return digests_.empty() ? "" : digests_.back(); }
  bool hasAnyOf(const WordsHistory& other) const {
    const auto withoutDot = [](std::string_view digest) { return digest.substr(digest.starts_with('.')); };
    return std::ranges::find_first_of(digests_, other.digests_, {}, withoutDot, withoutDot) != digests_.end();
  }

  void become(std::string digest) {
    std::erase(digests_, digest);
    digests_.push_back(std::move(digest));
    forgetTheFirst();
  }
  // The present words stay. Those of the other copy lie in a reply now, or are meant to be gone.
  void takeIn(const WordsHistory& other) {
    std::vector<std::string> all = other.digests_;
    std::erase_if(all, [this](const std::string& digest) { return std::ranges::count(digests_, digest) > 0; });
    digests_.insert(digests_.begin(), all.begin(), all.end());
    forgetTheFirst();
  }

 private:
  static bool isDigest(const std::string& text) {
    constexpr const char* kCharacters = ".ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789_-";
    return !text.empty() && text.find_first_not_of(kCharacters) == text.npos;
  }
  // Nobody changes a comment that often. A feed from a stranger might say so.
  void forgetTheFirst() {
    constexpr std::size_t kMost = 100;
    if (digests_.size() > kMost) digests_.erase(digests_.begin(), digests_.end() - kMost);
  }

  std::vector<std::string> digests_;
};

enum class Kinship {
  kUndecided,  // the same words, or on both sides before, or changed by a program that keeps no history: dates tell
  kOursAreLater,
  kTheirsAreLater,
  kStrangers,  // neither has been seen on the other side: if one goes, it is lost
};

inline Kinship kinshipOf(const WordsHistory& ours, const WordsHistory& theirs) {
  if (!ours.isKnown() || !theirs.isKnown()) return Kinship::kUndecided;
  const bool oursKnow = ours.has(theirs.present()), theirsKnow = theirs.has(ours.present());
  if (oursKnow != theirsKnow) return oursKnow ? Kinship::kOursAreLater : Kinship::kTheirsAreLater;
  // Both have begun with the same words. If they have none in common, a program that keeps no history came between.
  return !oursKnow && ours.hasAnyOf(theirs) ? Kinship::kStrangers : Kinship::kUndecided;
}

// Which of two versions of a comment stays, wherever they meet. What has been seen by the other side gives way:
//
//   - One knows the other's mark: it has grown from that version, and takes its place.
//   - Neither does: nobody has replaced either on purpose. One stays, and a note keeps the words of the other.
//
// Each copy of a comment has its history with it: a mark for each version that it has grown from. No clock is in it, so
// wrong ones lose nothing. Dates only tell which of two with the same words was moved or coloured last, and break ties.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

// The digest of a text. It is the same for all that look the same: spaces, line ends and control codes may change on
// the way through a feed. First lines that tell on whose behalf it was published do not count.
std::string digestOfWords(std::string_view words);

// What words a version has, and which time the comment has them. Two computers that do the same to the same version
// give it the same mark. Whoever has seen words the second time has also seen them the first time.
struct Mark {
  static constexpr const char* kNoWords = "-";  // the digest of a comment without any: nobody can lose those
  enum Kind {
    kSigned,
    kUnsigned,  // nobody's: by another program, or by who may not change the comment
    kKept,      // they have not given way on purpose: a note has them
  };

  std::string digest;
  int32_t times = 1;
  Kind kind = kSigned;

  std::string text() const { return times > 1 ? digest + "." + std::to_string(times) : digest; }
  bool covers(const Mark& other) const { return digest == other.digest && times >= other.times; }
};

// The marks of a comment, that of its present words last.
class History {
 public:
  History() = default;
  // As feeds and files have it: "~C.1,A.2,B,C,A" for B, C that a note has, and A for the second time. Marks that say
  // more than a digest stand there as a whole first. Then each digest stands once, for older versions.
  explicit History(std::string_view list);
  std::string list() const;

  bool isEmpty() const { return marks_.empty(); }
  bool hasFormer() const { return marks_.size() > 1; }
  bool isPlain() const;  // the comment has had no other words, and its author has written them
  Mark present() const { return marks_.empty() ? Mark() : marks_.back(); }
  bool covers(const Mark& mark) const;
  bool hasHad(const Mark& mark) const;  // and somebody has replaced those words on purpose

  void add(Mark mark);
  void writeOver(const std::string& digest);  // nobody's words stand there now, and replace none
  Mark takePresent();
  void grow(const std::string& digest, bool again = false);  // the comment has these words from now on
  void growFrom(History former);                             // whoever has this version has seen that one, too

 private:
  int32_t nextTimeOf(const std::string& digest) const;

  std::vector<Mark> marks_;
};

struct CommentVersion {
  History history = {};  // of a deletion: up to the words that it has taken away
  int64_t modified = 0;
  bool isDeleted = false;
  std::string_view look = {};  // all but the words: it breaks the last ties

  bool knows(const CommentVersion& other) const;
  bool hasHad(const CommentVersion& other) const;  // or has the same words
  bool isLaterThan(const CommentVersion& other) const;
  bool outlives(const CommentVersion& other) const;  // of two by one person: the answer does not depend on their order
  // Takes the place of the other version, and knows all that it has known. True when a note has to keep its words.
  bool replace(const CommentVersion& other);
};

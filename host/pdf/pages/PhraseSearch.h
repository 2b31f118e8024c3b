// Finds a phrase in the text of a page or of a comment, the way a reader would: whoever redacts a name must not miss a
// place because it is hyphenated, runs into the next line, or is set with a ligature, a curly apostrophe or wide gaps
// between letters.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace viewer {

class PhraseSearch {
 public:
  struct Options {
    bool wholeWords = false;
    bool matchCase = false;
  };
  struct Hit {
    int32_t begin, end;  // positions in the text
  };

  PhraseSearch(const std::u32string& phrase, Options options);
  bool isEmpty() const { return phrase_.empty(); }
  // True when the phrase is in a script in which the text may have been read with words in pieces.
  bool mayMiss(const std::u32string& text) const;
  // True when words of the text have letters that nobody could read. Where such a letter may be a ligature, it counts
  // as one.
  static bool mayMissIn(const std::u32string& text);

  // The text has '\n' at the ends of lines. Hits ascend and do not overlap.
  std::vector<Hit> hitsIn(const std::u32string& text) const;

 private:
  struct Letter {
    char32_t code;
    int32_t position;  // of the character that it came from
    bool isCapital = false;
  };
  using Letters = std::vector<Letter>;

  static int gapsAt(const Letters& text, size_t blank);
  Letters lettersOf(const std::u32string& text) const;
  // Whether a line may end inside a word that has no hyphen there.
  enum class Lines { kKeepWords, kTearWords };
  // Matches the phrase behind its first `matched` letters, and answers where the match ends; 0 when there is none.
  size_t endOfMatch(const Letters& text, size_t begin, Lines lines, size_t matched = 0) const;

  Options options_;
  std::u32string phrase_;
  bool mayMiss_ = false;
};

// Answers a phrase, or a text to search in, as the search takes it.
std::u32string charactersOf(const std::string& utf8);

}  // namespace viewer

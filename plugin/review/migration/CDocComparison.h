// Which word of an old version of a document has become which word of the new one.
#pragma once

#include <limits>
#include <map>
#include <optional>
#include <vector>

#include "host/api/DigSigPrivHFT.h"
#include "plugin/core/text/CHSText.h"

class CDocComparison {
 public:
  struct CWordToken {
    int32_t page, word, character = 0;  // a place in front of that character
  };
  using WordsByPage = std::map<int32_t, std::vector<int32_t>>;
  static constexpr int32_t kWordEnd = std::numeric_limits<int32_t>::max();
  struct CWordPart {
    int32_t page, word, first = 0, end = kWordEnd;  // the characters from the first to the one in front of the end
  };

  // The message shows while the comparison runs.
  CDocComparison(PDDoc oldDocument, PDDoc newDocument, const CHSText& message);
  ~CDocComparison();
  CDocComparison(const CDocComparison&) = delete;
  CDocComparison& operator=(const CDocComparison&) = delete;

  PDDoc oldDocument() const { return old_; }
  PDDoc newDocument() const { return new_; }

  bool doCompare();  // false when the person has stopped it; the questions below raise then

  std::optional<CWordToken> getMatchingWordToken(CWordToken oldWord) const;
  // Where that part is now: in several places when the word breaks over a line, in none when it is gone.
  std::vector<CWordPart> matchingParts(const CWordPart& oldPart) const;
  // Where those words are now that are still there, in their order. What now breaks over a line is two words.
  WordsByPage matchWordTokens(int32_t oldPage, const std::vector<int32_t>& oldWords) const;

 private:
  const PDDoc old_, new_;
  DSComparison engine_;
  bool isCompared_ = false;
};

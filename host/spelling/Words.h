// The words of a text that a dictionary is asked about, and the sentences that they stand in.
#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace viewer {

// The place of a word, in UTF-16 units; the end is not included.
struct WordPlace {
  int32_t start, end;
  int32_t sentenceStart, sentenceEnd;
};

// "don't" is one word. Addresses, words with digits, and words in letters that the language ("en_US") does not use are
// left out.
std::vector<WordPlace> wordsToCheck(std::u16string_view text, const std::string& language);

}  // namespace viewer

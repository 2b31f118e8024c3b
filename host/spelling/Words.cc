/*
 * Cuts a text into words by Pango's rules and keeps those worth asking a dictionary about, with
 * the bounds of their sentences. Pango counts characters while callers count UTF-16 units, so
 * wordsToCheck works in characters and translates places through a table of offsets.
 */
#include "host/spelling/Words.h"

#include <pango/pango.h>

#include <algorithm>
#include <span>

#include "host/core/Encodings.h"

namespace viewer {
namespace {

// One letter is enough to make a word, and one spoiling character rejects it whole. An apostrophe
// does neither, so "don't" passes.
bool isWordOf(std::u32string_view word, PangoLanguage* language) {
  const auto isLetter = [](char32_t character) { return bool(g_unichar_isalpha(character)); };
  const auto spoils = [&](char32_t character) {
    return g_unichar_isdigit(character) || character == U'.' || character == U'_' ||  // "example.org", "file_name"
           (isLetter(character) &&
            !pango_language_includes_script(language, PangoScript(g_unichar_get_script(character))));
  };
  return std::ranges::any_of(word, isLetter) && std::ranges::none_of(word, spoils);
}

// Answers for each character whether all between the blanks round it is an address.
std::vector<bool> addressesIn(std::u32string_view text) {
  std::vector<bool> isAddress(text.size());
  for (size_t start = 0, end = 0; start < text.size(); start = end + 1) {
    // In "see x@y now" the second part runs from 4 to 7, and characters 4 to 6 are marked.
    for (end = start; end < text.size() && !g_unichar_isspace(text[end]);) ++end;
    const std::u32string_view part = text.substr(start, end - start);
    if (part.find(U'@') != part.npos || part.find(U"://") != part.npos || part.find(U"www.") != part.npos)
      std::fill(isAddress.begin() + long(start), isAddress.begin() + long(end), true);
  }
  return isAddress;
}

}  // namespace

std::vector<WordPlace> wordsToCheck(std::u16string_view units, const std::string& languageName) {
  const std::string utf8 = toUTF8(units);
  std::u32string text;
  // A character beyond U+FFFF takes two units: for one between "a" and "b" the offsets are 0, 1,
  // 3, 4.
  std::vector<int32_t> offsets{0};  // of each character, and of the end
  for (const char* next = utf8.c_str(); *next; next = g_utf8_next_char(next)) {
    text += g_utf8_get_char(next);
    offsets.push_back(offsets.back() + (text.back() > 0xFFFF ? 2 : 1));
  }
  PangoLanguage* const language = pango_language_from_string(languageName.c_str());
  // Pango describes the positions between characters, including both ends, hence one more than
  // there are characters.
  std::vector<PangoLogAttr> breaks(text.size() + 1);
  pango_get_log_attrs(utf8.c_str(), -1, -1, language, breaks.data(), int(breaks.size()));
  const std::vector<bool> isAddress = addressesIn(text);

  std::vector<WordPlace> words;
  for (size_t end = 1, start = 0, sentenceStart = 0, firstOfSentence = 0; end <= text.size(); ++end) {
    const bool isLast = end == text.size();
    if (breaks[end].is_word_boundary || isLast) {
      // A sentence border can fall inside a word; the sentence then begins with the word at the
      // latest. Its end is not known yet and is filled in below.
      if (!isAddress[start] && isWordOf(std::u32string_view(text).substr(start, end - start), language))
        words.push_back({offsets[start], offsets[end], offsets[std::min(sentenceStart, start)], 0});
      start = end;
    }
    if (!breaks[end].is_sentence_boundary && !isLast) continue;
    // Reaches the words found since the last sentence border, which may be none.
    for (WordPlace& word : std::span(words).subspan(firstOfSentence)) word.sentenceEnd = offsets[end];
    firstOfSentence = words.size();
    sentenceStart = end;
  }
  return words;
}

}  // namespace viewer

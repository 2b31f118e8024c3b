/*
 * Checks where words begin and end, first as a list of the breaks in a text and then as steps from
 * an index to a break before or after it.
 */
#include <gtest/gtest.h>

#include "plugin/richtext/flow/CWordFinder.h"

TEST(CWordFinder, WordsEndWhereReadersSeeIt) {
  const struct {
    const char* text;
    std::vector<int32_t> breaks;
  } cases[] = {{"abc def", {3, 4}}, {"abc  def", {3, 5}}, {"  abc", {}}, {"ab-c", {}},
               {"3.14", {}},        {"x. y", {2, 3}},     {"(a)", {0}},  {"end).", {3}},
               {"a!", {1}},         {"a\rb", {1, 2}},     {"", {}},      {"   ", {}}};
  for (const auto& [text, breaks] : cases) EXPECT_EQ(EStrGetWordBreaks(text, {}), breaks) << text;
}

TEST(CWordFinder, FromAnyIndexToTheWordsBeginningAndEnd) {
  const struct {
    const char* text;
    std::vector<int32_t> previous, next;  // from each index
  } cases[] = {
      {"ab cd", {0, 0, 0, 3, 3, 3}, {2, 2, 5, 5, 5, 5}},
      {"a-bc de", {0, 0, 2, 2, 2, 5, 5, 5}, {2, 2, 4, 4, 7, 7, 7, 7}},
      {"  ab ", {0, 0, 2, 2, 2, 2}, {4, 4, 4, 4, 5, 5}},
      {"", {0}, {0}},
  };
  for (const auto& [text, previous, next] : cases) {
    for (int32_t i = 0; i < int32_t(previous.size()); ++i) {
      // An index at a word's beginning stays there, while from a word's end the next step leads to
      // the end of the following one. A hyphen stops these steps, though it is no break in the
      // list above.
      EXPECT_EQ(EStrFindPreviousBreak(text, i), previous[std::size_t(i)]) << text << ' ' << i;
      EXPECT_EQ(EStrFindNextBreak(text, i), next[std::size_t(i)]) << text << ' ' << i;
    }
  }
}

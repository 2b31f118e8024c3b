/*
 * Checks how text is wrapped into lines of a given width. With no font every character counts as
 * one em, so a width of 5 holds five characters. The lines are views into the text and together
 * give all of it back, spaces and carriage returns included.
 */
#include <gtest/gtest.h>

#include "plugin/core/text/TextEncoding.h"
#include "plugin/richtext/wrap/CStringTraverser.h"

namespace {

constexpr HSFixed em(double count) { return HSFixed(count * kFixedOne); }

// "|" between the lines; the font is missing, so that every character is one em wide.
std::string wrapped(const std::u16string& text, double width, int32_t maxLines = 0) {
  std::vector<std::u16string_view> lines;
  CStringTraverser traverser(text);
  const int32_t count = traverser.wrap(&lines, em(width), maxLines);
  EXPECT_EQ(count, int32_t(lines.size()));
  std::u16string all;
  // The separator is added for every line but the first, which is recognised by its address, since
  // lines may well have equal text.
  for (const std::u16string_view& line : lines) (all += &line == &lines.front() ? u"" : u"|") += line;
  return UTF8FromUTF16(all);
}

}  // namespace

TEST(CStringTraverser, LinesEndWhereWordsDo) {
  const struct {
    const char16_t* text;
    double width;
    // Spaces at the end of a line may stand out beyond its width, as after "aaaa". A word that is
    // too long is torn, and its rest shares a line with the next word: "a b". A line takes at
    // least one character, however narrow it is. A carriage return ends a line; a line feed does
    // not.
    const char8_t* lines;
  } cases[] = {
      {u"", 5, u8""},
      {u"aaa bbb", 5, u8"aaa |bbb"},
      {u"aaa bbb", 7, u8"aaa bbb"},
      {u"aaaaaaa b", 3, u8"aaa|aaa|a b"},
      {u"aa", 0.5, u8"a|a"},
      {u"a b", 0.5, u8"a |b"},
      {u"aaaa   b", 4, u8"aaaa   |b"},
      {u"a\rb\r", 5, u8"a\r|b\r"},
      {u"a\nb", 5, u8"a\nb"},
      {u"aaaa \r\rbb", 4, u8"aaaa \r|\r|bb"},  // the empty line stays
      {u"well-known", 6, u8"well-|known"},
      {u"ab (cd", 4, u8"ab |(cd"},
      {u"3.14 km", 5, u8"3.14 |km"},
      {u"日本語。日", 3, u8"日本|語。日"},  // no line begins with a full stop
      {u"aa\U0001F600\U0001F600", 2, u8"aa|\U0001F600\U0001F600"},
      {u"\U0001F600\U0001F600\U0001F600", 1, u8"\U0001F600|\U0001F600|\U0001F600"},  // no character is torn
  };
  for (const auto& [text, width, lines] : cases)
    EXPECT_EQ(wrapped(text, width), reinterpret_cast<const char*>(lines)) << UTF8FromUTF16(text);
  // Wrapping stops after two lines and drops the rest of the text.
  EXPECT_EQ(wrapped(u"a b c d e", 2, 2), "a |b ");
}

TEST(CStringTraverser, ManySpacesAndLongWordsTakeNoLongTime) {
  const std::u16string spaces(200'000, u' '), word(200'000, u'a');
  EXPECT_EQ(CStringTraverser(u"(" + spaces).countLines(em(10)), 1);
  // No break is allowed between "(" and the last letter, however many spaces lie between them, so
  // each search crosses all of them and comes out at the end of the text: 0 backwards, its size
  // forwards.
  const std::u16string text = u"a(" + spaces + u"a";
  EXPECT_EQ(CStringTraverser(text).findFirstBreak(0, int32_t(text.size()) - 2), 0);
  EXPECT_EQ(CStringTraverser(text).findFirstBreakReverse(1), int32_t(text.size()));
  EXPECT_EQ(CStringTraverser(word).countLines(em(10)), 20'000);
}

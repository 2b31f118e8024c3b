/*
 * Checks between which neighbouring characters a line may be broken, first by sorting both into
 * classes and then by asking about the pair, and that PDFDocEncoding bytes end up in suitable
 * classes.
 */
#include <gtest/gtest.h>

#include "plugin/richtext/wrap/CClass.h"
#include "tests/plugin/richtext/runs/StyledText.h"

TEST(CClass, PairsThatALineMayPart) {
  const struct {
    char16_t before, after;
    // The first flag says that spaces lie between the two characters, which allows a break between
    // letters but not after "(" or before "!". The second changes the classes of some characters:
    // the opening quote after a kana may begin a line only in Japanese text, and the full-width
    // yen sign holds on to what follows, even across spaces, only there.
    bool spaces, japanese, mayBreak;
  } cases[] = {
      {u'a', u'b', false, false, false},
      {u'a', u'b', true, false, true},
      {u'(', u'a', true, false, false},
      {u'a', u'!', true, false, false},
      {u'\u200B', u'a', false, false, true},
      {u'\r', u'\n', false, false, false},
      {u'\n', u'a', false, false, true},
      {u'\xD83D', u'\xDE00', false, false, false},
      {u'\u6F22', u'\u3041', false, false, false},  // small kana
      {u'\u3041', u'\u6F22', false, false, true},
      {u'\u3041', u'\u201C', false, false, false},
      {u'\u3041', u'\u201C', false, true, true},
      {u'\uFFE5', u'\u6F22', true, true, false},
      {u'\uFFE5', u'\u6F22', true, false, true},
  };
  for (const auto& [before, after, spaces, japanese, mayBreak] : cases)
    EXPECT_EQ(IsBreakOpportunity(CharClassFromUCS(before, japanese), CharClassFromUCS(after, japanese), spaces),
              mayBreak)
        << std::hex << int(before) << ' ' << int(after);
}

TEST(CClass, BytesOfPDFDocEncodingHaveTheClassesOfTheirCharacters) {
  EXPECT_EQ(CharClassFromPDFDoc('7'), CClass::kNU);
  EXPECT_EQ(CharClassFromPDFDoc(0x84), CClass::kB2);  // em dash
  EXPECT_EQ(CharClassFromPDFDoc(0x0C), CClass::kBK);
  EXPECT_EQ(CharClassFromPDFDoc(0x9F), CClass::kAL);  // no character

  const StyledText styled;
  const uint8_t bytes[] = {'7', 'a'};
  EXPECT_EQ(CharClassFromPDFont(bytes, 1, styled.font()), CClass::kNU) << "what follows the character is not read";
}

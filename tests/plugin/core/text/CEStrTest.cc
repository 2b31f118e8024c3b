/*
 * Checks CEStr as a value: as a map key, across encodings, and when it is edited or split. Texts
 * are equal by their characters, so the encoding a text happens to be held in must not show in
 * comparisons or hashes.
 */
#include <gtest/gtest.h>

#include <map>

#include "plugin/core/text/CEStr.h"

using namespace std::string_view_literals;

TEST(CEStr, OrdersMapsWithNumbersFirst) {
  std::map<CEStr, int, CEStrLessNumbersFirst> map;
  // Null comes first, then whole numbers by value, then other text. Equal values still need an
  // order, so 010 precedes 10, and the 14-digit numbers differ in the last digit, beyond the reach
  // of 32 bits. 12a is no number.
  const CEStr inOrder[] = {nullptr,
                           "9",
                           "010",
                           "10",
                           "20091008123456",
                           "20091008123457",
                           "",
                           "\u02D8",  // byte 18
                           "!",
                           "12a",
                           "B",
                           "a",
                           CEStr("\xFE\xFF\0"
                                 "5"sv,
                                 EStrEncoding::utf16)};
  // Filling the map backwards makes sure that the order comes from the comparison.
  for (int i = int(std::size(inOrder)); i-- > 0;) map[inOrder[i]] = i;
  int expected = 0;
  for (const auto& [key, position] : map) EXPECT_EQ(position, expected++) << key.utf8();
  // A smaller count would mean that two keys were taken as the same.
  EXPECT_EQ(expected, int(std::size(inOrder)));
}

TEST(CEStr, EqualTextsAreEqualInAnyEncoding) {
  const std::string_view words[] = {"Approved", "caf\u00E9", "\u0416\u0443\u043A", ""};
  for (std::string_view word : words) {
    const CEStr text = word;
    EXPECT_EQ(text.utf8(), word);
    for (EStrEncoding encoding : {EStrEncoding::host, EStrEncoding::utf16}) {
      const CEStr other = CEStr(text).setEncoding(encoding);
      EXPECT_EQ(text, other);
      // Hashed containers need equal texts to have equal hashes.
      EXPECT_EQ(std::hash<CEStr>()(text), std::hash<CEStr>()(other));
    }
  }
  EXPECT_NE(CEStr(), CEStr(""));
  EXPECT_EQ(CEStr("caf\xE9"), CEStr("caf\u00E9"));  // what is not UTF-8 is PDFDocEncoding
}

TEST(CEStr, LosesNoCharacter) {
  CEStr text = "a";
  // PDFDocEncoding has no place for this letter, so the text must change its encoding as it grows.
  text += "\u0416";
  EXPECT_EQ(text.utf8(), "a\u0416");
  EXPECT_EQ(text.substr(1), "\u0416");

  CEStr greeting = "%s said %s";
  greeting.replace("%s", "\u0416");
  EXPECT_EQ(greeting.utf8(), "\u0416 said \u0416");

  // The three characters take five bytes in UTF-8; length and truncation count characters.
  CEStr name("\u00E9t\u00E9", EStrEncoding::host);
  EXPECT_EQ(name.charLen(), 3);
  EXPECT_EQ(name.truncate(1), "\u00E9");
}

TEST(CEStr, TakesNamesAndListsApart) {
  const struct {
    // The last colon divides, so the prefix may contain others.
    const char *name, *local, *prefix;
  } names[] = {{"a:b:c", "c", "a:b"}, {"p:", "", "p"}, {":x", "x", ""}, {"plain", "plain", ""}};
  for (const auto& [name, local, prefix] : names) EXPECT_EQ(ParseQName(name), std::pair(CEStr(local), CEStr(prefix)));
  // Blanks around the pieces go, but the empty piece between two commas stays.
  EXPECT_EQ(split(" 1, 2,,3 ", ","), (std::vector<CEStr>{"1", "2", "", "3"}));
}

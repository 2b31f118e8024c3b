#include <gtest/gtest.h>

#include "plugin/core/text/miText.h"

using namespace std::string_literals;

TEST(miText, TellsMarkedTextApart) {
  EXPECT_EQ(miStrlen("\xFE\xFF\0A\0\0"), 4u);
  EXPECT_TRUE(miStrEmpty("\xFE\xFF\0\0"));
  EXPECT_STREQ(miStrchr("\xFE\xFF\x01\x41\0A\0\0", 0x41), "");  // the unit, not the byte before it

  const char *lower = "\xFE\xFF\0a\0\0", *upper = "\xFE\xFF\0A\0\0";
  EXPECT_EQ(miStrncmp("Content", "CONTENT", 7), 0);
  EXPECT_GT(miStrncmp(lower, upper, 4), 0);
  EXPECT_EQ(miStricmp(lower, upper), 0);
}

TEST(miText, FindsCharactersOutsideTheFirstPlane) {
  const char16_t units[] = u"a\U0001F600b";
  EXPECT_EQ(miUCSStrchr(units, 0x1F600), units + 1);
  EXPECT_EQ(miUCSStrrchr(units, 0xDE00), nullptr);
}

TEST(miText, StaysInsideTheDestination) {
  char buffer[] = "......";
  miStrncpySAFE(buffer, "abc", 0);
  miSnarf("(abc)", "(", ")", buffer, 0);
  miSnprintfSAFE(buffer, 0, "abc");
  EXPECT_STREQ(buffer, "......");

  miStrncpySAFE(buffer, "\xFE\xFF\0a\0b\0c\0\0", 5);
  EXPECT_EQ(std::string(buffer, 6), "\xFE\xFF\0\0\0."s);

  EXPECT_FALSE(miStrncatSAFE(miStrncpySAFE(buffer, "abc", 6), "def", 6));
  EXPECT_STREQ(buffer, "abcde");
}

TEST(miText, ReadsCommaSeparatedFields) {
  const std::string line = R"( "a,b" , x\ny,,last\,one)";
  std::size_t position = 0;
  for (const char* field : {"a,b", "x\ny", "", "last,one", ""}) EXPECT_EQ(miSnarfEntry(line, position, false), field);
  position = 9;
  EXPECT_EQ(miSnarfEntry(line, position, true), R"(x\ny)");
}

TEST(miText, SnarfsBetweenDelimiters) {
  char found[32];
  const char* text = "<a HREF=\"x.pdf\" id=1>";
  EXPECT_STREQ(miSnarf(text, "href=\"", "\"", found, sizeof found), " id=1>");
  EXPECT_STREQ(found, "x.pdf");
  EXPECT_EQ(miSnarf(text, "src=", "\"", found, sizeof found), nullptr);
  EXPECT_STREQ(found, "");
}

TEST(miText, ShortensPaths) {
  const std::pair<const char*, const char*> paths[] = {
      {"/a/b/../c/./d", "/a/c/d"}, {"x/../y", "/y"}, {"/../a", "/a"}, {"a/..", "a/.."}};
  for (auto [path, expected] : paths) {
    std::string result = path;
    miSubstituteDots(result);
    EXPECT_EQ(result, expected);
  }
}

TEST(miText, NumbersDoNotWrap) {
  EXPECT_EQ(miAtoi("-42x"), -42);
  EXPECT_EQ(miAtoi("20000000000"), 2147483647);
}

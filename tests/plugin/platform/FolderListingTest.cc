/*
 * Tests the matching of file names against patterns, and the listing of a folder that uses such
 * patterns. Names match without regard to case, and the listing gives full paths.
 */
#include <gtest/gtest.h>
#include <stdlib.h>

#include <algorithm>
#include <filesystem>
#include <fstream>

#include "plugin/platform/unix/FolderListing.h"

// A star may stand for nothing, as in "abc" with "a*b*c", but at the end it needs at least one
// character, so "a*" does not match "a". A question mark is no wildcard.
TEST(FolderListing, patterns) {
  const struct {
    const char *name, *pattern;
    bool matches;
  } cases[] = {
      {"a.pdf", "*.PDF", true}, {"B.Pdf", "*.PDF", true}, {"a.pdfx", "*.PDF", false}, {"abc", "a*b*c", true},
      {"aXbYc", "a*b*c", true}, {"acb", "a*b*c", false},  {"a", "a*", false},         {"ab", "a*", true},
      {"", "", true},           {"", "*", false},         {"a", "", false},           {"ab", "a?", false},
      {"aab", "*ab", true},     {"ab", "a**", true},      {"abab", "*ab*", true},     {"ab", "*ab*", false},
  };
  for (const auto& [name, pattern, matches] : cases) EXPECT_EQ(MatchName(name, pattern), matches) << name << pattern;
  // A pattern that would take years by trying all ways.
  EXPECT_FALSE(MatchName(std::string(200, 'a'), "a*a*a*a*a*a*a*a*a*a*a*a*b"));
}

TEST(FolderListing, filesOfAFolder) {
  // An array and not a pointer to a literal, because mkdtemp writes the real name over the X's.
  char folder[] = "/tmp/marqel-listing-XXXXXX";
  ASSERT_TRUE(mkdtemp(folder));
  std::ofstream(std::string(folder) + "/a.pdf");
  std::ofstream(std::string(folder) + "/b.txt");
  EXPECT_EQ(mdReadDir(folder, "*.pdf"), std::vector{std::string(folder) + "/a.pdf"});
  EXPECT_EQ(mdReadDir(folder, "*").size(), 4u) << "with . and ..";
  std::filesystem::remove_all(folder);
  // A folder that is gone gives an empty list.
  EXPECT_TRUE(mdReadDir(folder, "*").empty());
}

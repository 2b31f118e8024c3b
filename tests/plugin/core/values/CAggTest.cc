/*
 * Covers CAgg as a plain container: indexing that creates entries, assignment from a value's own
 * inside, equality, operations on two maps, and regrouping of vectors. These operations change the
 * value they are called on, so the table of map operations starts each row from a new copy. Some
 * trees are 100,000 levels deep, to show that depth costs no call stack.
 */
#include <gtest/gtest.h>

#include "plugin/core/CLazyAtom.h"
#include "plugin/core/values/CAgg.h"

TEST(CAgg, IndexingMakesWhatIsMissing) {
  CAgg value = 5;
  value[author_K] = "Ann";
  EXPECT_EQ(value, (CAgg::HSAtomMap{{author_K, "Ann"}}));
  // The map turns into a vector, and index 3 fills it up to four elements.
  EXPECT_EQ(value[3][2].getType(), CAgg::kVoid);
  EXPECT_EQ(value.toVector().size(), 4u);

  // Negative and huge indexes give a place to write to that is not part of the vector. What is
  // written there must not show up in a later read, which is why value[-1] is void again below.
  value[-1] = "lost";
  value[2'000'000'000] = "lost";
  EXPECT_EQ(value.toVector().size(), 4u);
  EXPECT_EQ(value[-1].getType(), CAgg::kVoid);

  const CAgg constant = CAgg::Map{{"a", CAgg::Vector{1, 2}}};
  EXPECT_EQ(constant["a"][1], 2);
  // A constant value can't grow, so whatever is missing reads as empty all the way down, and as 0
  // in the end.
  EXPECT_EQ(constant["a"][7]["b"][author_K].toHSInt32(), 0);
}

TEST(CAgg, CanTakeAValueFromWithinItself) {
  // Text on the heap makes it matter if the target frees its old content before the source is
  // taken over.
  const CAgg inner = CAgg::Map{{"c", "text long enough to be on the heap"}};
  CAgg tree = CAgg::Map{{"a", CAgg::Vector{1, inner}}};

  CAgg copied = tree;
  copied = copied["a"][1];
  EXPECT_EQ(copied, inner);

  CAgg moved = tree;
  moved = std::move(moved["a"][1]);
  EXPECT_EQ(moved, inner);

  // The argument lies inside the map that is being changed, so it must stay readable while entries
  // are added.
  tree.combine(tree["a"][1], false);
  EXPECT_EQ(tree["c"], inner["c"]);
  EXPECT_TRUE(tree.has("a"));
}

TEST(CAgg, EqualMeansKindAndContent) {
  // The kind counts as well as the content, so 1 and 1.0 differ. Gray uses one component, so the
  // second one is ignored.
  const struct {
    int line;
    CAgg a, b;
    bool equal;
  } cases[] = {
      {__LINE__, 1, 1.0, false},
      {__LINE__, 1, true, false},
      {__LINE__, "a", CHSText("a"), false},
      {__LINE__, CAgg::Map{{"a", 1}, {"b", 2}}, CAgg::Map{{"b", 2}, {"a", 1}}, true},
      {__LINE__, CAgg::Map{{"a", 1}}, CAgg::Map{{"a", 1}, {"b", 2}}, false},
      {__LINE__, CAgg::Vector{CAgg::Vector{1}}, CAgg::Vector{CAgg::Vector{2}}, false},
      {__LINE__, PDColorValue{kColorGray, {1, 2}}, PDColorValue{kColorGray, {1, 3}}, true},
      {__LINE__, PDPage(), PDPage(), true},
      {__LINE__, CAgg(), CAgg(), true},
  };
  for (const auto& [line, a, b, equal] : cases) EXPECT_EQ(a == b, equal) << "in line " << line;
}

TEST(CAgg, TreesOfAnyDepthAreCopiedComparedAndDestroyed) {
  CAgg tree;
  CAgg* leaf = &tree;
  // Level 0 makes a map with the key "x", level 1 a vector inside it, and so on in turn.
  for (int level = 0; level < 100'000; level++) leaf = level % 2 ? &(*leaf)[0] : &(*leaf)["x"];
  *leaf = "leaf";
  CAgg copy = tree;
  EXPECT_EQ(copy, tree);
  *leaf = "other";
  // leaf points into tree, so the copy must still have the old text at the bottom.
  EXPECT_NE(copy, tree);
  // The last two calls have no expectation; they just have to return without running out of stack.
  tree.makeIndependent();
  copy.combine(tree, true);
}

TEST(CAgg, TwoMapsTogether) {
  // The maps differ in a.b, a.c is in builtIn alone, and x is the same in both.
  const CAgg stored = CAgg::Map{{"a", CAgg::Map{{"b", 1}}}, {"x", 1}};
  const CAgg builtIn = CAgg::Map{{"a", CAgg::Map{{"b", 2}, {"c", 2}}}, {"x", 1}};
  enum { kCombine, kDifference, kIntersect };
  const struct {
    int line;
    int operation;
    bool nested;
    CAgg expected;
  } cases[] = {
      {__LINE__, kCombine, true, CAgg::Map{{"a", CAgg::Map{{"b", 1}, {"c", 2}}}, {"x", 1}}},
      {__LINE__, kCombine, false, CAgg::Map{{"a", CAgg::Map{{"b", 1}}}, {"x", 1}}},
      {__LINE__, kDifference, true, CAgg::Map{{"a", CAgg::Map{{"b", 2}, {"c", 2}}}}},
      {__LINE__, kDifference, false, CAgg::Map{{"a", CAgg::Map{{"b", 2}, {"c", 2}}}}},
      {__LINE__, kIntersect, false, CAgg::Map{{"x", 1}}},
  };
  for (const auto& [line, operation, nested, expected] : cases) {
    // On a conflict combine lets stored win: nested merges a to b = 1, c = 2, while without
    // nesting a is replaced whole and c is lost. Difference keeps what stored doesn't have alike,
    // and intersect what it does.
    CAgg value = builtIn;
    if (operation == kCombine) value.combine(stored, nested);
    if (operation == kDifference) value.difference(stored, nested);
    if (operation == kIntersect) value.intersect(stored);
    EXPECT_EQ(value, expected) << "in line " << line;
  }
  CAgg same = builtIn;
  same.difference(builtIn, true);
  EXPECT_TRUE(same.isCollectionTypeEmpty());
}

TEST(CAgg, Regrouping) {
  CAgg numbers = CAgg::Vector{1, 2, 3};
  // The last group may be shorter: three numbers in twos give {1, 2} and {3}.
  EXPECT_EQ(CAgg(numbers.splitVector(2)), (CAgg::Vector{CAgg::Vector{1, 2}, CAgg::Vector{3}}));
  EXPECT_EQ(CAgg(numbers.joinVector()), (CAgg::Vector{1, 2, 3}));
  EXPECT_EQ(numbers.splitVector(0).size(), 3u);

  // Keys and values alternate. The later "k" wins, and "z" is dropped for want of a value.
  CAgg pairs = CAgg::Vector{"k", 1, "k", 2, "z"};
  EXPECT_EQ(CAgg(pairs.vector2MapPERLStyle()), (CAgg::Map{{"k", 2}}));
  EXPECT_EQ(CAgg(pairs.map2VectorPERLStyle()), (CAgg::Vector{"k", 2}));
}

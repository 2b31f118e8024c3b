/*
 * Sorts comments with CPDAnnotLess, mostly by way of the factory's lists, and checks the order by
 * joining the one-letter or one-word subjects. The comparison takes a CPDAnnot or a plain record
 * of properties on either side. As a predicate for sorting, it has to say no in both directions
 * for equal items.
 */
#include <gtest/gtest.h>

#include "plugin/model/CPDAnnotFilter.h"
#include "plugin/model/CPDAnnotLess.h"
#include "tests/support/ShownComments.h"

namespace {

class CPDAnnotLessTest : public WithPlugin {};

std::string subjectsOf(const std::vector<CPDAnnot*>& annots) {
  std::string all;
  for (const CPDAnnot* annot : annots) all += annot->getParam(subject_K).toEStr().utf8();
  return all;
}

}  // namespace

TEST_F(CPDAnnotLessTest, commentsAreListedInEachOrder) {
  const ShownComments document{
      {"/Subtype /Text /Subj (a) /NM (n2) /T (Bob) /M (D:20240105) /Rect [0 0 20 20]",
       "/Subtype /Square /Subj (b) /NM (n1) /T (Ann) /M (D:20240107) /Rect [0 300 20 320]",
       "/Subtype /Text /Subj (c) /NM (n3) /T (bob) /Rect [50 300 70 320]"},
      {"/Subtype /Ink /Subj (d) /NM (n0) /T (Bob) /M (D:20240106) /Rect [0 0 20 20]", "page /Rotate 180",
       "/Subtype /Line /Subj (e) /NM (n9) /T (Bob) /M (D:20240106) /Rect [0 300 20 320]"}};
  gCPDAnnotFactory->internPDDoc(document);
  // Dates run from new to old in the ascending order. Items with the same key keep their order on
  // the page in both directions: a, d and e by Bob stay "ade", and reversing by page gives
  // "debca", where the pages change places but not the comments on them.
  const struct {
    CPDSortBy key;
    const char *ascending, *descending;
  } cases[] = {
      {CPDSortBy::kSortByPage, "bcade", "debca"},     // the lower one of a page that stands on its head comes first
      {CPDSortBy::kSortByAuthor, "badec", "cadeb"},   // capitals before small letters
      {CPDSortBy::kSortByModDate, "bdeac", "cadeb"},  // no date is the oldest
      {CPDSortBy::kSortByType, "debca", "cabed"},     // Ink, Line, Square, Text
      {CPDSortBy::kSortByPageAndName, "bacde", "debac"},
  };
  for (const auto& one : cases) {
    for (bool descending : {false, true})
      EXPECT_EQ(
          subjectsOf(gCPDAnnotFactory->getAnnotVector(document, one.key, descending, CPDFilterCategory::kFilterAll)),
          descending ? one.descending : one.ascending)
          << int(one.key);
  }
  const auto ofPage = [&](bool descending) {
    return subjectsOf(gCPDAnnotFactory->getAnnotVectorForPage(document, 0, CPDSortBy::kSortByInternal, descending,
                                                              CPDFilterCategory::kFilterAll));
  };
  EXPECT_EQ(ofPage(false), "abc");
  // The page's own order has no ties to keep, so here descending is simply the list backwards.
  EXPECT_EQ(ofPage(true), "cba");
}

TEST_F(CPDAnnotLessTest, peopleInSeveralZonesAreSortedByTheMoment) {
  // In universal time these are 11:00, 13:00 and 10:00, so from new to old Boston comes first and
  // Beijing last. Going by the clocks, Beijing's 18:00 would be first.
  const ShownComments document{{"/Subtype /Text /Subj (Berlin) /M (D:20240105120000+01'00')",
                                "/Subtype /Text /Subj (Boston) /M (D:20240105080000-05'00')",
                                "/Subtype /Text /Subj (Beijing) /M (D:20240105180000+08'00')"}};
  gCPDAnnotFactory->internPDDoc(document);
  EXPECT_EQ(subjectsOf(gCPDAnnotFactory->getAnnotVector(document, CPDSortBy::kSortByModDate, false,
                                                        CPDFilterCategory::kFilterAll)),
            "BostonBerlinBeijing");
}

TEST_F(CPDAnnotLessTest, recordsMixWithComments) {
  const ShownComments document{{"/Subtype /Text /NM (m) /T (Ann) /M (D:20240105)"}};
  const CPDAnnot* const annot = document.comment(0, 0);
  const auto record = [](int32_t page, const char* name) {
    return CAgg(CAgg::HSAtomMap{{page_K, page}, {name_K, name}});
  };
  const CPDAnnotLess byName(CPDSortBy::kSortByPageAndName, false);
  // The name decides within a page, and the page comes before the name: "a" on the next page still
  // follows "m". Equal names on one page are less in neither direction.
  EXPECT_TRUE(byName(record(0, "l"), annot));
  EXPECT_FALSE(byName(record(0, "m"), annot));
  EXPECT_FALSE(byName(annot, record(0, "m")));
  EXPECT_TRUE(byName(annot, record(1, "a")));
  const CPDAnnotLess byDate(CPDSortBy::kSortByModDate, false);
  // New items come first in this order, so a record without a date precedes the comment. A comment
  // without a date is treated the other way, as the oldest.
  EXPECT_TRUE(byDate(CAgg(CAgg::HSAtomMap()), annot));  // without a date it is new
  EXPECT_FALSE(byDate(CAgg(CAgg::HSAtomMap()), CAgg(CAgg::HSAtomMap())));
}

// A sort may read outside its range when three texts go in a circle.
TEST_F(CPDAnnotLessTest, authorsOfAllEncodingsHaveOneOrder) {
  std::vector<CAgg> records;
  for (const char* author : {"\u2022", "\u00E9", "\u0416"}) records.push_back(CAgg::HSAtomMap{{author_K, author}});
  std::ranges::sort(records, CPDAnnotLess(CPDSortBy::kSortByAuthor, false));
  // The result follows the code points, E9 before 416 before 2022, though the list starts with the
  // highest.
  EXPECT_EQ(records[0][author_K], CAgg("\u00E9"));
  EXPECT_EQ(records[1][author_K], CAgg("\u0416"));
  EXPECT_EQ(records[2][author_K], CAgg("\u2022"));
}

TEST_F(CPDAnnotLessTest, peopleReadTheOrdersByName) {
  // This text is for people, so it says "Date" where the key is kSortByModDate. Only four orders
  // have names to show, fewer than the keys that the tests above sort by.
  EXPECT_EQ(CPDAnnotLess(CPDSortBy::kSortByAuthor, false).getDesc(), "Sort By: Author");
  EXPECT_EQ(CPDAnnotLess(CPDSortBy::kSortByModDate, true).getDesc(), "Reverse Sort By: Date");
  EXPECT_EQ(CPDAnnotLess::getUINames().size(), 4);
}

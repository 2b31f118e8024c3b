// The orders in which comments are listed: panels, summaries, stores of comments.
//
//   CPDAnnotLess(CPDSortBy::kSortByAuthor, false).sort(annots);
//
// Comments that are equal in the chosen respect follow one fixed order: page, place from top to bottom and left to
// right, author, later date, type. Descending turns the first respect only. Records of properties, such as those of a
// store, mix with comments; what a record lacks reads as 0, an empty text or the present time.
#pragma once

#include <compare>
#include <cstdint>
#include <map>
#include <vector>

#include "plugin/core/values/CAgg.h"

class CPDAnnot;

enum class CPDSortBy : int32_t {  // the numbers are known to scripts and stored in commands
  kSortByInternal = 0,            // nothing but that fixed order
  kSortByPage = 1,
  kSortBySeqNum = 2,
  kSortByAuthor = 3,
  kSortByModDate = 4,  // the later first
  kSortByType = 5,
  kSortByPageAndName = 6,  // and nothing else: how stores are matched with documents
};

class CPDAnnotLess {
 public:
  using SortBy = CPDSortBy;

  CPDAnnotLess(SortBy key, bool descending) : key_(key), descending_(descending) {}

  bool operator()(const CPDAnnot* a, const CPDAnnot* b) const;
  bool operator()(const CAgg& a, const CPDAnnot* b) const;
  bool operator()(const CPDAnnot* a, const CAgg& b) const;
  bool operator()(const CAgg& a, const CAgg& b) const;

  // Reads each property of a comment once. Equal ones keep their order.
  void sort(std::vector<CPDAnnot*>& annots) const;

  CEStr getDesc() const;  // "Sort By: Page"
  // The orders that a person may choose, by their names.
  static std::map<CEStr, SortBy, CEStrLess> getUINames();

 private:
  class Subject;
  template <class A, class B>
  bool isLess(const A& a, const B& b) const;
  bool isLess(Subject& a, Subject& b) const;
  std::strong_ordering compareByKey(Subject& a, Subject& b) const;

  SortBy key_;
  bool descending_;
};

// A rectangle on the page of the comment, as it lies on the screen when the page is turned.
HSFixedRect RectAsRead(const CPDAnnot& annot, const HSFixedRect& rect);

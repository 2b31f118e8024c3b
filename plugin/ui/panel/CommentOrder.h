// How the comments list is sorted: the group that a comment belongs to, the order of the groups, and the order of the
// rows under one parent. Each key is read from the comment once and kept with its row.
#pragma once

#include <compare>
#include <cstdint>

#include "host/api/HostTypes.h"
#include "plugin/core/text/CEStr.h"

class CAgg;
class CPDAnnot;

enum class SortType { kSortByPage, kSortByAuthor, kSortByDate, kSortByType, kSortByState, kSortByColor, kSortByMarked };

struct CommentSorting {
  SortType type = SortType::kSortByPage;
  HSAtom stateModel = kNoAtom;  // for states and checkmarks: of which model, and whose
  CEStr stateUser = {};

  friend bool operator==(const CommentSorting&, const CommentSorting&) = default;
};

// What the comments under one header have in common. Each way of sorting uses one field.
struct CommentGroup {
  int32_t number = 0;  // page, day or colour
  CEStr name = {};     // author or kind
  HSAtom state = kNoAtom;

  static CommentGroup of(const CPDAnnot& annot, const CommentSorting& sorting);
  CEStr title(const CommentSorting& sorting) const;

  friend bool operator==(const CommentGroup&, const CommentGroup&) = default;
  friend bool operator<(const CommentGroup& a, const CommentGroup& b);
  struct Hash {
    std::size_t operator()(const CommentGroup& group) const;
  };
};

// The place of a row among its siblings. Comments stand as the document is read, like in a summary (CPDAnnotLess): page
// by page, from the top down, and from left to right. Sorted by date, the latest first. Comments at one place, as
// replies are, stand in the order in which they were written.
struct CommentPlace {
  int64_t age = 0;  // only where they are sorted by date
  int32_t page = 0;
  int64_t down = 0, right = 0;
  int64_t created = 0;
  int32_t index = 0;  // in the page's list

  static CommentPlace of(const CPDAnnot& annot, SortType type);
  friend auto operator<=>(const CommentPlace&, const CommentPlace&) = default;
};

// Texts in the order of the person's language.
struct CEStrIntlLess {
  bool operator()(const CEStr& a, const CEStr& b) const;
};
// "Unread", then the other states by descending name, then "None".
struct HSAtomStateLess {
  bool operator()(HSAtom a, HSAtom b) const;
};

// The kind under which the list shows a comment: a squiggly line is an underline.
HSAtom listedSubtype(const CPDAnnot& annot);
PDColorValue listedColor(const CPDAnnot& annot);  // in RGB
// When it was last changed. Of a comment that does not say so, or in no way that can be read, when it was made.
HSTimeRec listedDate(CAgg& params);  // with "modDate" and "creationDate"
// Greys from dark to light, then orange, yellow, green, cyan, blue, magenta and red.
int32_t colorSortKey(const PDColorValue& color);

// Comments with a date each: when they were deleted, for one. With it, a deletion competes with changes made on other
// computers. And with the words that each has had.
#pragma once

#include <map>
#include <string>

#include "plugin/feeds/comments/CAnnotRef.h"
#include "synchronizer/shared/CommentVersion.h"

using CommentDates = std::map<CAnnotRef, HSTimeRec, CAnnotRefLess>;
using CommentMarks = std::map<CAnnotRef, History, CAnnotRefLess>;

// Comments as two copies of a document had them when they met last.
struct CommonComments {
  CommentDates dates = {};
  CommentMarks marks = {};  // earlier versions have noted none

  void note(const CAnnotRef& comment, const CommentVersion& version);
  CommentVersion deletionOf(const CAnnotRef& comment) const;  // of one that has a date here
};

// The texts have the form that ReviewFeedFormat.h describes.
std::string TextOfDates(const CommentDates& dates);
CommentDates DatesOfText(const CEStr& text);  // without those whose date cannot be read
std::string TextOfMarks(const CommentMarks& marks);
CommentMarks MarksOfText(const CEStr& text);

int64_t SecondsOfDate(const CAgg& date);

// Now, or the second after that date, which a faster clock may have written.
HSTimeRec DateAfter(const HSTimeRec& date);

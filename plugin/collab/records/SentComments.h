// The comments that a review by mail was sent with, and those that answers have brought. Each answer brings all of them
// back. Those that its initiator has deleted since, or moved to another page, stay away, unless the reviewer has
// changed them. What becomes of the others is decided in AnswerImport.h.
#pragma once

#include <optional>
#include <set>

#include "plugin/collab/records/CWorkflowInfo.h"
#include "plugin/collab/records/CommentDates.h"

struct MailedComments {
  CommentDates dates;
  CommentWords words;  // all that went that way, the last ones at the end

  explicit MailedComments(const CWorkflowInfo::MailedComments& record);
  CWorkflowInfo::MailedComments record() const;
  void note(const CAnnotRef& comment, const HSTimeRec& date, const std::string& digest);
  std::optional<int64_t> whenChanged(const CAnnotRef& comment) const;  // nothing for those that it does not have
  WordsHistory wordsOf(const CAnnotRef& comment) const;
};

void NoteSentComments(CWorkflowInfo& review, PDDoc document);

// `document` is that of the review.
std::set<MoxObj> ReturnedInVain(PDDoc document, PDDoc answer);
void RemoveReturnedInVain(PDDoc document, MoxDoc answer);

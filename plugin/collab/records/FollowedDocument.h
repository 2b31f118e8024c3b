// A document in a review by mail, or another file of a review that no shared review looks after. What leaves it has
// marks, so the others' copies tell what their words have grown from. Some programs drop these marks: the record of the
// review knows with what the comments were sent.
#pragma once

#include "plugin/collab/records/CWorkflowInfo.h"
#include "plugin/collab/records/CommentDates.h"
#include "plugin/collab/records/ReviewedDocument.h"

class FollowedDocument final : public ReviewedDocument {
 public:
  explicit FollowedDocument(PDDoc document) : ReviewedDocument(document, false) {}

  void willBeSent(CWorkflowInfo& review);  // all comments get marks, and the record notes them
  // In a file: first what this person may have changed gets marks. The document's own file lacks what was deleted.
  void willLeave();
  void hasLeft(bool isCopy);

 private:
  struct Sent {
    CommentDates dates;
    CommentMarks marks;  // of all words that went out
  };

  bool isOwn(const CEStr& author, const CAnnotRef& reference) const override;
  History historyBefore(const CAnnotRef& reference, const History& noted,
                        const std::optional<CommentVersion>& present) const override;
  void recall() override;
  CWorkflowInfo* review() const;  // null for a shared one: its store writes the record

  Sent sent_;
  bool isRecalled_ = false, isInitiators_ = false;
};

void NoteSentComments(CWorkflowInfo& review, PDDoc document);

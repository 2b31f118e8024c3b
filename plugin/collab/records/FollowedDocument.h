// A document in a review by mail or at a web address, or another file of a review that no shared review looks after.
// What leaves it has marks, so other copies tell what their words have grown from. Some programs drop these marks, and
// no file lists what it has lost. So it is told what it had in common with the others last.
#pragma once

#include "plugin/collab/records/CWorkflowInfo.h"
#include "plugin/collab/records/CommentDates.h"
#include "plugin/collab/records/ReviewedDocument.h"

class FollowedDocument final : public ReviewedDocument {
 public:
  explicit FollowedDocument(PDDoc document) : ReviewedDocument(document) {}

  void willBeSent(CWorkflowInfo& review);  // all comments get marks
  void willLeave(bool isCopy);             // so does what this person may have changed, and others see it from now on
  void wasSaved();                         // the document's own file, which lacks what was deleted

  // --- Another copy by the same person: their file at a web address, or an offline copy ---
  CommonComments commentsBy(const CEStr& author);  // also the deleted ones
  CommonComments deletions();
  void lacks(const CommonComments& former);      // what is missing here of these was deleted here
  void meet() { isRecalled_ = hasMet_ = true; }  // such a copy comes in next, perhaps by an earlier version
  bool lacksSomeOf(FollowedDocument& copy, const CommonComments& common);  // words that both have had
  std::vector<CPDAnnot*> deletedThere(const CommonComments& deletions);    // and not changed here since
  [[nodiscard]] Temporarily<bool> receiving() {
    hasMoreThanFile_ = false;
    return local_.receiving();
  }
  // What the person's file at a web address has. It may have lost comments that this document has sent there.
  void compareWithFile(const CEStr& author, const CommentDates& there);
  bool hasMoreThanFile() const { return hasMoreThanFile_; }

 private:
  bool isOwn(const CEStr& author, const CAnnotRef& reference) const override;
  // Who has begun the review may change all comments in its document.
  bool maySpeakFor(const CEStr& author) const override { return isInitiators() || isOwn(author, {}); }
  bool mayCount(const CEStr& author, PDAnnot incoming, const Mark& words) const override;
  void recall() override;
  // At a web address the person's file lists what they have deleted, and that stays away.
  bool mayBringDeletedBack() const override { return isByMail(); }
  void hasTakenIn(bool hasMadeNotes) override;
  bool isNeedless(const CAnnotRef& note, const Mark& words);
  bool isInitiators() const;
  bool isByMail() const;
  CWorkflowInfo* review() const;  // null for a shared one: its store writes the record

  bool isRecalled_ = false, hasMet_ = false, hasMoreThanFile_ = false;
};

void NoteSentComments(CWorkflowInfo& review, PDDoc document);

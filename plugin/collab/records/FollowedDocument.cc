#include "plugin/collab/records/FollowedDocument.h"

#include "host/api/HavrView.h"
#include "plugin/appearance/objects/CKeepPDDocFlags.h"
#include "plugin/collab/records/CWorkflowMgr.h"
#include "plugin/collab/records/ReviewerNames.h"
#include "plugin/core/miTime.h"
#include "plugin/model/CHVReviewRules.h"

void NoteSentComments(CWorkflowInfo& review, PDDoc document) {
  CWorkflowMgr::get().follow(document).willBeSent(review);
}

void FollowedDocument::willBeSent(CWorkflowInfo& review) {
  local_.markAll();
  noteSent(review);
  isRecalled_ = false;
}

// Who has begun the review may change all comments in its document.
void FollowedDocument::willLeave() {
  const CKeepPDDocFlags keepFlags(local_.getPDDoc());
  recall();
  local_.writeVersions([&](const CEStr& author) { return isInitiators_ || isOwn(author, {}); });
}

void FollowedDocument::hasLeft(bool isCopy) {
  local_.expose(isCopy);
  CWorkflowInfo* const record = isCopy ? nullptr : review();
  if (!record) return;
  CommentDates dates;
  CommentMarks marks;
  for (const auto& [reference, deletion] : local_.deletions()) {
    dates[reference] = miTimeGetTime(deletion.modified);
    marks[reference] = deletion.history;
  }
  record->setUnsent(local_.getPDDoc(), {.deletions = TextOfDates(dates), .deletedWords = TextOfMarks(marks)});
}

CWorkflowInfo* FollowedDocument::review() const {
  CWorkflowInfo* const record = CWorkflowMgr::get().findInfoForDoc(local_.getPDDoc());
  return record && record->getWorkflowType() != CWorkflowInfo::kSharedReview ? record : nullptr;
}

// Comments from before the review may bear another of the person's names. Those without any are nobody else's.
bool FollowedDocument::isOwn(const CEStr& author, const CAnnotRef&) const {
  return author.isEmpty() || author == gCHVReviewRules->getUserName(HavrView::documentShowing(local_.getPDDoc())) ||
         author == IdentityText(kLoginName) || author == IdentityText(kName) ||
         IsSameReviewer(author, HVDocSharedReviewGetIdentity());
}

// What was never sent only its reviewer has, as it came last. Of several versions that were sent nobody knows which one
// the reviewer has changed.
History FollowedDocument::historyBefore(const CAnnotRef& reference, const History& noted,
                                        const std::optional<CommentVersion>& present) const {
  if (!noted.isEmpty()) return noted;
  if (const auto sent = sent_.marks.find(reference); sent != sent_.marks.end())
    return sent->second.hasFormer() ? History() : sent->second;
  const auto date = sent_.dates.find(reference);  // records of earlier versions have no marks
  if (!present || (date != sent_.dates.end() && present->modified > miTimeSeconds(date->second))) return {};
  // Only who has begun the review signs what they write into comments by others.
  const bool isAsItCame =
      !present->history.hasFormer() || (present->history.present().kind == Mark::kUnsigned) == isInitiators_;
  return isAsItCame ? present->history : History();
}

// What was sent and is missing now was deleted. What answers had brought only earlier versions list.
void FollowedDocument::recall() {
  const CWorkflowInfo* const record = isRecalled_ ? nullptr : review();
  if (!record) return;
  isRecalled_ = true;
  isInitiators_ = record->getsAnswers();
  const CWorkflowInfo::Unsent unsent = record->getUnsent(local_.getPDDoc());
  local_.setDeletions(DatesOfText(unsent.deletions), MarksOfText(unsent.deletedWords));
  sent_ = {};
  for (const auto& [dates, words] : {record->getSentComments(), record->getReturnedComments()}) {
    sent_.dates.merge(DatesOfText(dates));
    sent_.marks.merge(MarksOfText(words));
  }
  local_.setDeletions(sent_.dates, sent_.marks);
}

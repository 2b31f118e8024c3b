/*
 * Carries what a review knows of one document across saves, copies and runs of the program. local_
 * watches the comments; the code here decides whose they are, which deletions go into the review's
 * record, and what another copy still has that this one lacks. Before the file goes out, willLeave
 * fetches the deletions of earlier runs, writes the versions and lets them count as seen. wasSaved
 * stores the deletions, and recall reads them back. Comparisons with other copies rest on the same
 * kind of notes, CommonComments.
 */
#include "plugin/collab/records/FollowedDocument.h"

#include <algorithm>

#include "host/api/HavrView.h"
#include "plugin/appearance/objects/CKeepPDDocFlags.h"
#include "plugin/collab/records/CWorkflowMgr.h"
#include "plugin/collab/records/ReviewerNames.h"
#include "plugin/core/miTime.h"
#include "plugin/model/CHVReviewRules.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/model/CommentWords.h"
#include "plugin/model/Replies.h"
#include "synchronizer/shared/LostTexts.h"

void NoteSentComments(CWorkflowInfo& review, PDDoc document) {
  CWorkflowMgr::get().follow(document)->willBeSent(review);
}

void FollowedDocument::willBeSent(CWorkflowInfo& review) {
  local_.nameAll();
  local_.markAll();
  review.setSentPageCount(PDModel::countPages(local_.getPDDoc()));
}

void FollowedDocument::willLeave(bool isCopy) {
  const CKeepPDDocFlags keepFlags(local_.getPDDoc());
  // Has to come before expose, which carries over the known deletions and forgets the other pasts.
  recall();
  local_.writeVersions();
  const bool isPublished = isCopy && !isByMail();  // there, nobody publishes, so undoing a merge never deletes anything
  // The answer is the same for all imported comments. Where it is yes, undoing an import later
  // counts as deleting what others have.
  local_.expose([isPublished](const CAnnotRef&) { return isPublished; });
}

void FollowedDocument::wasSaved() {
  CWorkflowInfo* const record = review();
  if (!record) return;
  // Comments that are gone leave nothing in the list of present ones, so the record has to keep
  // their dates and marks for recall.
  const CommonComments deleted = deletions();
  record->setUnsent(local_.getPDDoc(),
                    {.deletions = TextOfDates(deleted.dates), .deletedWords = TextOfMarks(deleted.marks)});
}

// A shared review counts as none here, so callers must be ready for null even when the document
// has a record.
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

bool FollowedDocument::isInitiators() const {
  const CWorkflowInfo* const record = review();
  return record && record->getsAnswers();
}

bool FollowedDocument::isByMail() const {
  const CWorkflowInfo* const record = review();
  return record && record->getWorkflowType() == CWorkflowInfo::kEmailReview;
}

// An answer may come from any program, and an own copy from an earlier version of this one. Where the marks tell that
// the words are nobody's, their writer may not change the comment.
bool FollowedDocument::mayCount(const CEStr& author, PDAnnot incoming, const Mark& words) const {
  const History noted = MarksOf(incoming);
  // An own comment counts if hasMet_ is set and it bears no marks. Another person's counts only
  // with the initiator, and only if the latest mark is not of the words that the comment has now.
  return isOwn(author, {}) ? hasMet_ && noted.isEmpty() : isInitiators() && noted.present().digest != words.digest;
}

void FollowedDocument::recall() {
  const CWorkflowInfo* const record = isRecalled_ ? nullptr : review();
  if (!record) return;
  // Set only when there is a record, so that a call before the review is known does not use up the
  // one reading.
  isRecalled_ = true;
  const CWorkflowInfo::Unsent unsent = record->getUnsent(local_.getPDDoc());
  local_.setDeletions({DatesOfText(unsent.deletions), MarksOfText(unsent.deletedWords)});
}

// Whether a note keeps words that its comment has had itself.
bool FollowedDocument::isNeedless(const CAnnotRef& note, const Mark& words) {
  const auto [about, mark] = partsOfNoteName(note.name.utf8());
  // A note whose words were changed no longer fits the digest in its own name, and has to stay.
  if (about.empty() || words.digest != mark.digest) return false;
  // presentOf answers for a deleted comment too, so a note about one can be needless as well.
  const std::optional<CommentVersion> comment = local_.presentOf({about, note.page});
  return comment && comment->history.hasHad(mark);
}

// Those of a shared review go with its feeds. That deletes nothing elsewhere: there the words may have no other place.
void FollowedDocument::hasTakenIn(bool hasMadeNotes) {
  hasMoreThanFile_ |= hasMadeNotes && local_.isReceiving();
  // Destroying comments alters the list that the loop walks, so they are collected first. The
  // names are copies because the keys in that list go with their comments.
  std::vector<CPDAnnot*> needless;
  std::vector<CAnnotRef> names;
  for (const auto& [reference, local] : local_.all()) {
    if (partsOfNoteName(reference.name.utf8()).first.empty()) continue;
    const History words = local_.versionOf(reference, local).history;
    // Former words or replies would be lost with the note, so either of them keeps it.
    if (!words.hasFormer() && isNeedless(reference, words.present()) && RepliesBelow(local.annot->getAnnot()).empty())
      needless.push_back(local.annot), names.push_back(reference);
  }
  gCPDAnnotFactory->destroy(needless, true);
  for (const CAnnotRef& name : names) {
    // take forgets the past that the destroying may have left, so no deletion is told to others.
    // It clears the entry for imports as well, which is why willImport has to follow.
    local_.take(name, {});
    local_.willImport(name);  // by an undo
  }
}

// --- Copies by one person --------------------------------------------------------------------------

CommonComments FollowedDocument::deletions() {
  CommonComments deleted;
  for (const auto& [reference, deletion] : local_.deletions()) deleted.note(reference, deletion);
  return deleted;
}

// No comment comes from both parts, since deletions() passes over those that are still in the
// document.
CommonComments FollowedDocument::commentsBy(const CEStr& author) {
  CommonComments comments = deletions();
  for (const auto& [reference, local] : local_.all())
    if (local.author == author) comments.note(reference, local_.versionOf(reference, local));
  return comments;
}

void FollowedDocument::lacks(const CommonComments& former) { local_.setDeletions(former); }

bool FollowedDocument::lacksSomeOf(FollowedDocument& copy, const CommonComments& common) {
  return std::ranges::any_of(common.dates, [&](const auto& known) {
    // deletionOf serves to get the noted history here; the comment need not be deleted. It
    // requires a date, which a key of dates has.
    const Mark words = common.deletionOf(known.first).history.present();
    const CAnnotRef note{nameForLostText(known.first.name.utf8(), words.text()), known.first.page};
    const std::optional<CommentVersion> here = local_.presentOf(known.first);
    // Words are lacking if the copy still has the comment, while here they are neither in its
    // history nor in a note made for them. If the comment is such a note itself, it is enough that
    // the comment it is about has had the words.
    return copy.local_.find(known.first) && !(here && here->history.covers(words)) && !local_.presentOf(note) &&
           !isNeedless(known.first, words);
  });
}

void FollowedDocument::compareWithFile(const CEStr& author, const CommentDates& there) {
  const auto isDeletedHere = [&](const auto& known) { return local_.deletionOf(known.first).has_value(); };
  const auto isNewerHere = [&](const auto& comment) {
    const auto& [reference, local] = comment;
    if (local.author != author || !gCPDAnnotFilter->should(CPDFilterCategory::kFilterPublish, local.annot))
      return false;
    const auto date = there.find(reference);
    // Equal dates do not count as newer: 1000 against 1000 is no, 1001 against 1000 is yes. A
    // comment that the file lacks counts as newer whatever its date.
    return date == there.end() || local.modified > miTimeSeconds(date->second);
  };
  hasMoreThanFile_ = std::ranges::any_of(there, isDeletedHere) || std::ranges::any_of(local_.all(), isNewerHere);
}

// Answers which of the person's comments here should go because the other copy has deleted them.
// They are only listed; destroying them is left to the caller.
std::vector<CPDAnnot*> FollowedDocument::deletedThere(const CommonComments& deletions) {
  std::vector<CPDAnnot*> deleted;
  for (const auto& [reference, date] : deletions.dates) {
    const Local* const local = local_.find(reference);
    CommentVersion deletion = deletions.deletionOf(reference);
    // Noted with the comment's last change at 1000, the deletion moves to 1001 and so is later
    // than the comment.
    deletion.modified++;  // earlier versions have noted when the comment was changed last
    if (!local || !isOwn(local->author, reference)) continue;
    CommentVersion here = local_.versionOf(reference, *local);
    if (deletion.knows(here)) {
      deleted.push_back(local->annot);
    } else {
      // The deletion does not know the comment as it is here, so the comment stays and takes the
      // deletion's history into its own.
      here.history.growFrom(std::move(deletion.history));
      local_.setHistory(*local, here.history);
    }
  }
  return deleted;
}

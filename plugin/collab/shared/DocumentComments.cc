/*
 * Keeps an index of a document's comments and tells which of them are drafts, what those grew
 * from, and what was deleted. The observer methods mostly just mark annotations as stale, edited,
 * received or restored; the next question calls refresh(), which has read() turn these marks into
 * entries. Deaths are handled at once, because the annotation cannot be read later. Whatever
 * arrives while isReceiving_ is set does not count as the person's own edit or deletion. The
 * version number rises with the index, so that callers can tell whether an earlier answer still
 * holds.
 */
#include "plugin/collab/shared/DocumentComments.h"

#include <algorithm>

#include "host/api/HavrView.h"
#include "plugin/appearance/objects/CKeepPDDocFlags.h"
#include "plugin/collab/stores/Merge.h"
#include "plugin/model/CHVActionHandler.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/model/NameOfContents.h"

namespace {

// Without what an undo of other comments may leave different, and what nobody else gets.
CAgg versionOf(CAgg comment) {
  for (const CLazyAtom* property : {&inReplyTo_K, &seqNum_K, &popupOpen_K}) comment.remove(*property);
  return comment;
}

// Gives a copy, which outlasts the removal of the entry from the map.
template <class Map>
std::optional<typename Map::mapped_type> EntryIn(const Map& map, const CAnnotRef& reference) {
  const auto entry = map.find(reference);
  return entry == map.end() ? std::nullopt : std::optional(entry->second);
}

}  // namespace

DocumentComments::DocumentComments(PDDoc document) : document_(document) {
  gCPDAnnotFactory->addObserver(this);
  gCPDAnnotFactory->addOmniObserver(this);
}

DocumentComments::~DocumentComments() {
  gCPDAnnotFactory->removeOmniObserver(this);
  gCPDAnnotFactory->removeObserver(this);
}

const DocumentComments::All& DocumentComments::all() {
  refresh();
  return all_;
}

// Several comments may share a reference, and this gives the first of them. If there is none,
// lower_bound stops at the next greater one, hence the second comparison. The pointer holds only
// until a refresh reads that comment again, since read() replaces its entry.
const DocumentComments::Local* DocumentComments::find(const CAnnotRef& reference) {
  const auto found = all().lower_bound(reference);
  return found == all_.end() || CAnnotRefLess()(reference, found->first) ? nullptr : &found->second;
}

uint64_t DocumentComments::getVersion() {
  refresh();
  return version_;
}

const WordsOfComment& DocumentComments::Local::readWords() const {
  if (!words) words = WordsOf(*annot);
  return *words;
}

// A deletion counts only against words that the deleted comment has had. If it had A and then B, a
// version with C was written without knowledge of the deletion, and the answer is empty. Without
// recorded words the deletion always counts.
std::optional<int64_t> DocumentComments::whenDeleted(const CAnnotRef& reference, const WordsHistory& words) const {
  const auto deletion = deletions_.find(reference);
  if (deletion == deletions_.end()) return {};
  const auto seen = deletedWords_.find(reference);
  if (seen != deletedWords_.end() && !seen->second.has(words.present())) return {};
  return SecondsOfDate(deletion->second);
}

CommentWords DocumentComments::deletedWords() const {
  CommentWords words = deletedWords_;
  // The words outlast a publish, which clears the deletions, because a comment that an undo brings
  // back later still needs them. Here they are left out.
  std::erase_if(words, [this](const auto& deleted) { return !deletions_.contains(deleted.first); });
  return words;
}

// What a file has brought since, was published by nobody.
void DocumentComments::notePublished(CPDAnnot* annot, const CAgg* params) {
  const auto place = places_.find(annot);
  // Only the first change since the last publish finds the published version still in place.
  // Drafts and comments already marked as edited have moved on from it.
  if (place == places_.end() || place->second->second.isDraft || edited_.contains(annot)) return;
  const auto& [reference, local] = *place->second;
  if (published_.contains(reference)) return;
  CAgg& version = published_[reference] = versionOf(params ? *params : annot->getParams());
  version[modDate_K] = local.modDate;  // a note gets the new one first
}

void DocumentComments::noteDeletion(const CAnnotRef& reference, const Local& local) {
  deletions_[reference] = DateAfter(local.modDate);
  // For a draft, the base is the version it grew from and not the draft itself: published at 100
  // and edited at 120, it leaves 100 as the base, while the deletion is dated after 120.
  deletedBases_[reference] = local.isDraft && local.base ? *local.base : local.modDate;
  WordsHistory& words = deletedWords_[reference] = local.getWords();
  if (local.getWriter() == Writer::kStranger) words.hideFormer();
}

void DocumentComments::didPublish() {
  // Waiting edits have to be read first. Otherwise the next refresh would turn them into drafts
  // again, although they have just been published.
  refresh();
  for (auto& [reference, local] : all_) local.isDraft = false;
  deletions_.clear();
  drafts_.clear();
  published_.clear();
  // From now on, undoing the creation of a comment is a real deletion, which willDie() has to
  // note.
  fresh_.clear();
  version_++;
}

void DocumentComments::didSave() {
  refresh();
  for (auto& [reference, local] : all_) local.saved = local.modDate, local.isSaved = true;
  fresh_.clear();
}

// --- Names -----------------------------------------------------------------------------------------

namespace {

// A feed drops control codes: the comment would come back from there under another name, as a second one.
bool canTravel(const CEStr& name) {
  return !name.isEmpty() && std::ranges::none_of(name.utf16(), [](char16_t unit) { return unit < ' '; });
}

}  // namespace

// Gives each comment a reference of its own, by which feeds can tell it from others. Of three
// namesakes the first in the order of contents keeps the name and two get new ones; if the name
// cannot travel, all three do.
void DocumentComments::nameAll() {
  std::multimap<std::string, CPDAnnot*> unnamed;  // in an order that all copies of the file share
  const All& comments = all();
  for (auto first = comments.begin(); first != comments.end();) {
    const auto isNamesake = [first](const auto& next) { return !CAnnotRefLess()(first->first, next.first); };
    const auto end = std::find_if_not(std::next(first), comments.end(), isNamesake);
    const bool mayKeepName = canTravel(first->first.name);
    if (!mayKeepName || std::next(first) != end) {
      std::multimap<std::string, CPDAnnot*> namesakes;
      for (; first != end; ++first)
        namesakes.emplace(NameOfContents(first->second.annot->getAnnot()), first->second.annot);
      if (mayKeepName) namesakes.erase(namesakes.begin());
      unnamed.merge(namesakes);
    }
    first = end;
  }
  if (unnamed.empty()) return;
  const Temporarily notByThePerson = receiving();
  const CKeepPDDocFlags keepFlags(document_);
  for (const auto& [contents, annot] : unnamed) {
    NameAfterContents(annot->getPage(), annot->getAnnot());
    stale_.insert(annot);  // which no observer hears of
  }
  // This must happen while notByThePerson is in force, or read() would note a deletion under each
  // former name.
  refresh();
}

// --- Reading ---------------------------------------------------------------------------------------

// Comments hear nothing of pages that come or go before theirs.
void DocumentComments::refresh() {
  // The page is part of the reference, so after a change in their number all comments are read
  // again.
  if (const int32_t pageCount = PDModel::countPages(document_); pageCount != std::exchange(pageCount_, pageCount)) {
    gCPDAnnotFactory->internPDDoc(document_);
    for (CPDAnnot* annot : gCPDAnnotFactory->getAnnotVector(document_)) stale_.insert(annot);
  }
  // The set is swapped out before the walk, so marks that are added meanwhile do not disturb it
  // and get a round of their own.
  while (!stale_.empty())
    for (CPDAnnot* annot : std::exchange(stale_, {}))
      if (!annot->isDying()) read(annot);
}

// Replaces the entry of a comment with its present state. What the former entry, the saved drafts
// and the noted deletions know about it is carried over here, so the order of the steps matters.
void DocumentComments::read(CPDAnnot* annot) {
  if (annot->getSubtype() == Popup_K) return;
  const CAgg params = annot->getParams({name_K, author_K, modDate_K, stateModel_K});
  if (CHVActionHandler::isPrivate(params)) {
    edited_.erase(annot);
    return;
  }
  const bool isReceived = received_.erase(annot) > 0;
  const CAnnotRef reference{params[name_K].toEStr(), annot->getPage()};
  Local local{annot, params[author_K].toEStr(), params[modDate_K].toHSTimeRec(), SecondsOfDate(params[modDate_K]),
              edited_.erase(annot) > 0};
  if (!local.isDraft) local.saved = local.modDate, local.isSaved = true;
  if (const auto place = places_.extract(annot)) {
    const auto& [formerReference, former] = *place.mapped();
    local.saved = former.saved;
    local.isSaved &= former.isSaved;
    const bool wasDraft = former.isDraft && !isReceived;
    // The first edit takes the former date as its base, and later edits keep it: published at 100,
    // then edited at 120 and 130, the base stays 100. Receiving a version ends the draft.
    local.base = wasDraft ? former.base : former.modDate;
    local.isDraft |= wasDraft;
    if (!isReceiving_ && (formerReference.page != reference.page || formerReference.name != reference.name))
      noteDeletion(formerReference, former);
    all_.erase(place.mapped());
  } else if (isSavedDraft(reference, local)) {
    local.base = drafts_.at(reference);
    local.isDraft = true;
    const CKeepPDDocFlags keepFlags(document_);
    if (local.getWriter() != Writer::kReviewer) RememberWords(*annot, local.getWords());
    // Drops the cached words, so that readWords() fetches what the annotation holds now.
    local.words.reset();
  }
  // It has come back, by an undo for one, perhaps after the deletion was published.
  if (const auto deleted = deletedBases_.extract(reference)) local.base = deleted.mapped();
  const bool isRestored = restored_.erase(annot) > 0;
  // The entry is taken out in either case, but after an undo the annotation keeps the history it
  // came back with.
  if (const auto deleted = deletedWords_.extract(reference); deleted && !isRestored) {
    const CKeepPDDocFlags keepFlags(document_);  // it may have come back with an older copy of the file
    WordsHistory words = deleted.mapped();
    if (local.getWriter() == Writer::kReviewer) {  // or in a newer version, from a file that was imported
      words = local.getWords();
      words.takeIn(deleted.mapped());
    }
    RememberWords(*annot, words);
    local.words.reset();
  }
  deletions_.erase(reference);
  if (isReceived) published_.erase(reference);
  // An edit that was undone leaves the comment equal to its published version, and then it is no
  // draft any more.
  if (const auto published = published_.find(reference); local.isDraft && published != published_.end())
    local.isDraft = published->second != versionOf(annot->getParams());
  // A comment without a page gets no entry. Its former one is already gone by now.
  if (reference.page >= 0) places_[annot] = all_.emplace(reference, std::move(local));
  version_++;
}

// Another program may have written into it since it was saved.
bool DocumentComments::isSavedDraft(const CAnnotRef& reference, const Local& local) const {
  const auto draft = drafts_.find(reference);
  // The saved date is that of the base. With a base of 100, a comment changed at 120 is a draft,
  // and one still dated 100 is not.
  if (draft == drafts_.end() || SecondsOfDate(draft->second) >= local.modified) return false;
  const auto words = draftWords_.find(reference);
  return words == draftWords_.end() || words->second.present() == local.getWords().present();
}

// --- What happens to comments ----------------------------------------------------------------------

bool DocumentComments::isUndoing() const {
  const HVDoc view = HavrView::documentShowing(document_);
  return view && HavrView::isUndoing(view);
}

void DocumentComments::didInternAnnot(CPDAnnot* annot) {
  if (annot->getDoc() == document_) stale_.insert(annot);
}

void DocumentComments::didAddAnnot(CPDAnnot* annot) {
  if (annot->getDoc() != document_) return;
  stale_.insert(annot);
  (isReceiving_ ? received_ : edited_).insert(annot);
  if (isUndoing()) restored_.insert(annot);
  if (const WordsOfComment words = WordsOf(*annot); words.writer == Writer::kUnknown)
    RememberWords(*annot, words.history);
}

void DocumentComments::didPerformUndoable(UndoType type, CPDAnnot* annot, const CAgg*, const CAgg* previous) {
  if (annot->getDoc() != document_) return;
  if (type == kCreated) {
    const CAnnotRef reference = CAnnotRef::of(annot->getParams({name_K, page_K}));
    // Undoing the creation must bring back what was known of this reference before. It is copied
    // now, because read() takes these entries out.
    fresh_[reference] = {EntryIn(deletions_, reference), EntryIn(deletedBases_, reference),
                         EntryIn(deletedWords_, reference)};
  }
  if (type != kChanged) return;
  // This has to come before the mark in edited_, which would make notePublished() skip the
  // comment.
  notePublished(annot, previous);
  edited_.insert(annot);
  stale_.insert(annot);
}

// Runs before the new contents are set, while WordsOf() can still take the digest of the old ones.
// Afterwards they would be lost to the history.
void DocumentComments::paramsWillChange(CPDAnnot* annot, const CAgg& change) {
  if (annot->getDoc() != document_ || isReceiving_ || !(change.has(contents_K) || change.has(richContents_K))) return;
  // A new comment has no words at first, and nobody else has seen that.
  const auto place = places_.find(annot);
  const bool isNew = place == places_.end() || place->second->second.isDraft;
  auto [words, writer] = WordsOf(*annot);
  const bool isUnseen = isNew && !words.hasFormerWords() && words.present() == WordsHistory::kNoWords;
  if (writer == Writer::kStranger) {
    words.hideFormer();
    // These words wait outside of the annotation until paramsDidChange() sees whether the contents
    // really differ. If they are only set again to the same text, nothing is written.
    strangers_[annot] = std::move(words);  // whoever moves the comment has not written them
  } else {
    RememberWords(*annot, isUnseen ? WordsHistory() : words);
  }
}

// Whatever sets the date of a change has changed the comment: scripts do so without an undo step.
void DocumentComments::paramsDidChange(CPDAnnot* annot, const CAgg& change) {
  if (annot->getDoc() != document_) return;
  stale_.insert(annot);
  if (change.has(contents_K) || change.has(richContents_K)) {
    WordsHistory words = WordsOf(*annot).history;
    const std::string present = words.present();
    const auto stranger = strangers_.extract(annot);
    if (stranger) words = stranger.mapped();
    // What has come in says in its feed what it has grown from. The words that were here may be in another file, too.
    if (isReceiving_) words = {};
    if (!stranger || words.present() != present) {
      words.become(present);
      RememberWords(*annot, words);
    }
  }
  // An undo counts as an edit even if it sets no date. Whether it has led back to the published
  // version is decided in read().
  if ((!isReceiving_ && change.has(modDate_K)) || isUndoing()) edited_.insert(annot);
  if (isReceiving_ && change.has(modDate_K)) received_.insert(annot);
}

void DocumentComments::willDie(CPDAnnot* annot) {
  // What is removed while receiving is no deletion by this person, so none is noted.
  if (annot->getDoc() != document_ || isReceiving_) return;
  if (!places_.contains(annot)) read(annot);  // it has only just come, by an undo for one
  const auto place = places_.find(annot);
  if (place == places_.end()) return;
  const auto& [reference, local] = *place->second;
  notePublished(annot);
  // Undoing a creation that was neither saved nor published leaves no deletion behind. It only
  // puts back what was recorded before the comment was created.
  const auto fresh = isUndoing() ? fresh_.find(reference) : fresh_.end();
  if (fresh == fresh_.end()) return noteDeletion(reference, local);
  const auto& [deletion, base, words] = fresh->second;
  if (deletion) deletions_[reference] = *deletion;
  if (base) deletedBases_[reference] = *base;
  if (words) deletedWords_[reference] = *words;
}

// The marks are kept by address, so they must go with the annotation: refresh() would otherwise
// read a dead one, or a new one at the same address would inherit them.
void DocumentComments::didDie(CPDAnnot* annot) {
  stale_.erase(annot);
  edited_.erase(annot);
  received_.erase(annot);
  restored_.erase(annot);
  strangers_.erase(annot);
  if (const auto place = places_.extract(annot)) {
    all_.erase(place.mapped());
    version_++;
  }
}

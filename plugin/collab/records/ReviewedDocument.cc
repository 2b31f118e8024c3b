/*
 * Weighs the comments of an import against what this document has, and saves words that would be
 * lost in notes. takesIn() is asked about a comment before it arrives: true lets it in, false
 * keeps it out in favour of what is known here, and no value means that it is passed over. Marks
 * and lost words wait in imported_ until didImport(), which has to run after the import, since it
 * sets the marks on comments that have arrived and writes the notes.
 */
#include "plugin/collab/records/ReviewedDocument.h"

#include "host/api/HavrView.h"
#include "host/api/Mox.h"
#include "plugin/collab/records/ReviewerNames.h"
#include "plugin/collab/records/StateAnnots.h"
#include "plugin/core/miTime.h"
#include "plugin/model/CHVActionHandler.h"
#include "plugin/model/CHVUndoMgr.h"
#include "plugin/model/CPDAllAnnotHandler.h"
#include "plugin/model/CPDAnnot.h"
#include "plugin/model/CommentWords.h"
#include "plugin/model/PrepNewAnnotParams.h"
#include "synchronizer/shared/LostTexts.h"

namespace {

bool isOfNobody(const CommentVersion& version) { return version.history.present().kind == Mark::kUnsigned; }

// Of two versions by one person. Where neither knows the other, words that nobody signs give way, and else the earlier
// ones; a note keeps them. Of words that do not count only place and colour come in.
bool takesPlaceOf(const CommentVersion& present, const CommentVersion& incoming, bool counts) {
  if (counts && incoming.isLaterThan(present)) return true;
  const bool isNewer = incoming.modified > present.modified;
  // The same words: the later date wins even if they do not count, which is how a new place or
  // colour gets in.
  if (!present.isDeleted && present.history.present().digest == incoming.history.present().digest) return isNewer;
  // Neither knows the other. Signed words dated 90 lose to signed ones dated 100, but replace
  // unsigned ones of that date.
  return counts && !present.knows(incoming) && (isNewer || (isOfNobody(present) && !isOfNobody(incoming)));
}

}  // namespace

// --- Imports ---------------------------------------------------------------------------------------

std::optional<bool> ReviewedDocument::takesIn(const CAnnotRef& reference, PDAnnot incoming) {
  const MoxObj entries = PDModel::annotationObject(incoming);
  if (CHVActionHandler::isPrivate(CAgg::HSAtomMap{{stateModel_K, CEStr::adopt(EStrMoxDictGet(entries, StateModel_K))}}))
    return std::nullopt;
  const CEStr author = CEStr::adopt(EStrMoxDictGet(entries, T_K));
  const Local* const local = local_.find(reference);
  const bool isTakenOver = local && IsTakenOverFrom(*local->annot, author);  // by whoever has imported it
  if (local_.isReceiving() && !isOwn(author, reference)) {                   // their file speaks for them
    // In receiving, a comment of somebody else goes on from here just if the one present was taken
    // over from its author.
    if (!local || local->author == author) return std::nullopt;
    if (!isTakenOver) return false;
  }
  recall();
  const Published published = publishedOf(reference);
  std::optional<CommentVersion> present = local_.presentOf(reference);
  if (!present && published.version) present = *published.version;
  // For a comment that is unknown here this is the incoming author, so it counts as by the same
  // person.
  const CEStr& presentAuthor = local ? local->author : published.author.isEmpty() ? author : published.author;
  const bool isByTheSame =
      IsSameReviewer(author, presentAuthor) || (isOwn(author, reference) && isOwn(presentAuthor, reference));

  HSTimeRec date;
  CommentVersion version{HistoryOfWords(incoming, TextsOf(incoming)[contents_K].toEStr())};
  // Without a readable date it gets 0, and so does not pass for the newer one.
  version.modified = miTimeMoxDictGetDate(entries, M_K, date) ? miTimeSeconds(date) : 0;
  const Mark mark = version.history.present();
  const bool isSigned = !isOfNobody(version), counts = isSigned || mayCount(author, incoming, mark);
  if (!counts && !local_.isReceiving()) {  // nobody knows what they have replaced
    version.history = {};
    version.history.add(mark);
  }
  // The note's name comes from the comment's name and the words, so a second import of the same
  // words finds the note of the first.
  const CAnnotRef note{nameForLostText(reference.name.utf8(), mark.text()), reference.page};
  const std::optional<CommentVersion> kept = local_.presentOf(note);
  // A deleted note counts as well: whoever has deleted it does not get the same words again.
  const bool isKept = kept && (kept->isDeleted || kept->history.covers({mark.digest}));
  const bool comesBack = present && present->isDeleted && present->knows(version) && isOwn(author, reference) &&
                         !local_.isReceiving() && gbBringsDeletedBack && mayBringDeletedBack();
  if (comesBack && !local_.deletionOf(reference)) {  // another copy has deleted it
    CommonComments deleted;
    deleted.note(reference, *present);
    local_.setDeletions(deleted);
  }
  if (present && !local && isKept && !comesBack) return false;  // the comment itself was deleted

  const bool givesWay = isTakenOver && !published.version;  // to its author's
  if (!present || givesWay || comesBack || (isByTheSame && takesPlaceOf(*present, version, counts))) {
    local_.willImport(reference);
    if (local && local_.isReceiving()) HVUndoForgets(*local->annot);
    // local is tested last so that replace() also runs against a version that is deleted or just
    // published. Without a comment here there are no words to put into a note.
    const bool isLost = present && !comesBack && version.replace(*present) && local;
    if (isLost && (!givesWay || isOwn(local->author, reference))) {  // else their file has the words
      imported_.lost.push_back(wordsOf(reference, *local));
      if (givesWay) imported_.lost.back().note[subject_K] = local->annot->getParam(subject_K);  // as it was imported
    }
    // The history is moved away, so this has to come after replace().
    imported_.marks.emplace_back(reference, std::move(version.history));
    return true;
  }

  // From here on the incoming comment stays out, and present is set, as the branch above takes all
  // comments without one. Its words need a note unless one has them or the comment here has had
  // them before.
  if (!isKept && !present->hasHad(version))
    imported_.lost.push_back(wordsIn(incoming, reference, mark,
                                     isSigned && isOwn(author, reference)
                                         ? kSubjectOfLostText
                                         : SubjectNaming(kSubjectOfImportedText, author, presentAuthor)));
  if (local && isByTheSame && isSigned) {  // it stays, and knows what the other has had
    version.history.takePresent();
    History noted = MarksOf(local->annot->getAnnot());
    noted.growFrom(std::move(version.history));
    local_.setHistory(*local, noted);
  }
  return false;
}

void ReviewedDocument::didImport() {
  // Emptied at once, so that the next import starts with nothing from this one.
  Imported imported = std::exchange(imported_, {});
  for (const auto& [reference, history] : imported.marks) {
    if (local_.isReceiving()) {
      // In receiving the history is handed over even if no comment is found here; otherwise one
      // has to be present.
      local_.take(reference, history);
    } else if (const Local* const local = local_.find(reference)) {
      if (history.present().kind == Mark::kUnsigned && isOwn(local->author, reference) &&
          !MarksOf(local->annot->getAnnot()).isEmpty())
        local->annot->setParam(subject_K, kSubjectOfReturnedText, kUserEdit);
      local_.setHistory(*local, history);
    }
  }
  for (KeptWords& words : imported.lost) {
    // noteFor() may move words.comment on to a note that is in the way. keep() asks again from
    // there and gets the same reference.
    local_.willImport(noteFor(words));
    keep(std::move(words), kUserEdit);
  }
  // The words have been moved out, but the list keeps its length, so this still tells whether
  // there were any.
  hasTakenIn(!imported.lost.empty());
}

// --- Notes -----------------------------------------------------------------------------------------

ReviewedDocument::KeptWords ReviewedDocument::wordsIn(PDAnnot incoming, const CAnnotRef& reference, const Mark& mark,
                                                      const CEStr& subject) {
  HSFixedRect rect;
  PDModel::annotationRect(incoming, &rect);
  CAgg note = TextsOf(incoming);
  note[subject_K] = subject;
  // Name, page and place are taken from the incoming comment, since there may be none here that a
  // note could go by.
  return {CAgg::HSAtomMap{{name_K, reference.name}, {page_K, reference.page}, {rect_K, rect}}, std::move(note), mark};
}

ReviewedDocument::KeptWords ReviewedDocument::wordsOf(const CAnnotRef& reference, const Local& local) {
  const Mark mark = local_.versionOf(reference, local).history.present();
  // The words differ from those that the comment's own marks name, and the change is known as one
  // made here.
  const bool isWrittenHere =
      MarksOf(local.annot->getAnnot()).present().digest != mark.digest && local_.hasChanged(reference);
  const bool isOwnText = isWrittenHere || (mark.kind != Mark::kUnsigned && isOwn(local.author, reference));
  const CEStr author = publishedOf(reference).author;
  CAgg note = local.annot->getParams({contents_K, richContents_K, subject_K, stateModel_K});
  if (!IsSubjectOfStranger(note))
    note[subject_K] =
        isOwnText ? kSubjectOfLostText
                  : SubjectNaming(kSubjectOfReturnedText, local.author, author.isEmpty() ? local.author : author);
  return {local.annot->getParams({name_K, page_K, rect_K}), std::move(note), mark};
}

// Another program may have written into the note that had the words. Then they go below that.
CAnnotRef ReviewedDocument::noteFor(KeptWords& words) {
  // If the note for comment A has come to hold other words, A's note becomes the comment, and the
  // next name is made from that one. This goes on until a name is free or its note has had these
  // words.
  const CAnnotRef comment = CAnnotRef::of(words.comment),
                  note{nameForLostText(comment.name.utf8(), words.mark.text()), comment.page};
  const Local* const present = local_.find(note);
  if (!present || local_.versionOf(note, *present).history.covers({words.mark.digest})) return note;
  words.comment = present->annot->getParams({name_K, page_K, rect_K});
  return noteFor(words);
}

// States have no words.
bool ReviewedDocument::needsNote(const CAnnotRef&, const CAgg& words) { return words[stateModel_K].toEStr().isEmpty(); }

void ReviewedDocument::keep(KeptWords words, uint32_t trace) {
  const PDDoc document = local_.getPDDoc();
  const CAnnotRef note = noteFor(words), reference = CAnnotRef::of(words.comment);
  if (!needsNote(note, words.note)) return;
  // It was needed for the test above; the note itself is no state.
  words.note.remove(stateModel_K);
  words.note[name_K] = note.name;
  words.note[author_K] = authorOfNewAnnots(HavrView::documentShowing(document));
  words.note[creationDate_K] = words.note[modDate_K] = miTimeGetTime();
  // With the comment still here the words become an answer to it, else a comment of their own in
  // its place.
  const Local* const comment = local_.find(reference);
  CPDAnnot* const kept = comment ? KeepWordsInAnswer(*comment->annot, std::move(words.note), trace)
                                 : KeepWordsInPlaceOf(document, words.comment, std::move(words.note), trace);
  if (!kept) return;
  History history;
  history.grow(words.mark.digest);
  RememberMarks(*kept, history);  // so that whoever deletes it has deleted words that came from others
}

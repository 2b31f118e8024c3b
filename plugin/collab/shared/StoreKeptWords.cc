// What people have written, and what loses its place: to what its author has published, or to another file. A note
// keeps it.
#include "host/api/Mox.h"
#include "plugin/collab/shared/CAsyncAnnotStore.h"
#include "plugin/collab/shared/ReviewerIdentity.h"
#include "plugin/core/miTime.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/model/CPDAnnotImpl.h"
#include "synchronizer/shared/LostTexts.h"

namespace {

bool isStateNote(const CPDAnnot& comment) { return !comment.getParam(stateModel_K).toEStr().isEmpty(); }

// Some programs put the name of who has written into a comment in the place of its author's.
CEStr subjectOf(const CEStr& origin, const CEStr& writer, const CEStr& author) {
  return writer.isEmpty() || IsSameReviewer(writer, author) ? origin : "[" + writer + "] " + origin;
}

}  // namespace

// The words are not of who speaks for the comment. Another program has written them, since its author has published or
// deleted it: nobody knows who that was. Or this person has, whose e-mail address was another one then. Where no
// history is known, the later date tells them from an earlier version.
bool CAsyncAnnotStore::isForeign(const CAnnotRef& reference, const Comment* published, const Local& local) const {
  const bool isByReviewer = local.getWriter() == Writer::kReviewer;
  if (isByReviewer && (!published || !local.isDraft || isOwn(local.author, published) || isAdmin())) return false;
  const WordsHistory& here = local.getWords();
  if (!published) {
    const CEStr& author = isOwn(local.author, nullptr) ? userName_ : local.author;
    return comments_.whenListed(reference, author) && comments_.isUnseenByDeletion(reference, author, here);
  }
  if (published->getDigest() == here.present() || !IsReviewer(published->author)) return false;
  const bool isFormer = here.present() != WordsHistory::kNoWords && published->words.has(here.present());
  const bool isHistoryKnown = local.getWriter() != Writer::kUnknown || published->words.isKnown();
  return !isFormer && (isHistoryKnown || local.modified >= published->modified);
}

// Whoever cannot publish returns the file to whoever began the review. It may have newer words than the feed of their
// author, whom only that feed speaks for: when its words take their place, the newer ones stay as an answer. So does
// what an administrator has published, when the author did not know it yet and has published something else. What
// another program has written stays with whoever opens the file, and a draft with its writer, who had another e-mail
// address then.
std::vector<CAsyncAnnotStore::KeptWords> CAsyncAnnotStore::wordsThatWillGive(Activity kind) {
  std::vector<KeptWords> all;
  visitSteps([&](MergeStep step, const CAnnotRef& reference, const Comment* comment, const Local* local) {
    if (!local || (step != MergeStep::kRefresh && step != MergeStep::kRemove)) return;
    bool isOwnText = local->getWriter() == Writer::kReviewer;
    if (!isForeign(reference, step == MergeStep::kRefresh ? comment : nullptr, *local)) {
      if (step == MergeStep::kRemove || kind == Activity::kFirstLoad || !hasStartedTheReview()) return;
      isOwnText = comments_.ownFeed().comments.contains(reference) &&
                  kinshipOf(local->getWords(), comment->getWords()) == Kinship::kStrangers;
      if (local->modified <= comment->modified && !isOwnText) return;
    }
    if (isStateNote(*local->annot)) return;
    const CEStr author = comment ? comment->author : local->author;
    all.push_back(
        wordsOf(*local, isOwnText ? kSubjectOfLostText : subjectOf(kSubjectOfReturnedText, local->author, author)));
  });
  return all;
}

CAsyncAnnotStore::KeptWords CAsyncAnnotStore::wordsOf(const Local& local, const CEStr& subject) {
  CAgg note = local.annot->getParams({contents_K, richContents_K});
  note[subject_K] = subject;
  return {local.annot->getParams({name_K, page_K, rect_K}), local.modified, std::move(note)};
}

// What nobody has published yet has no other words. So its subject tells where these come from.
void CAsyncAnnotStore::markForeignWords() {
  std::vector<CPDAnnot*> foreign;
  visitSteps([&](MergeStep step, const CAnnotRef&, const Comment*, const Local* local) {
    if (step == MergeStep::kPublish && local->getWriter() == Writer::kStranger) foreign.push_back(local->annot);
  });
  for (CPDAnnot* const comment : foreign) {
    comment->setParam(subject_K, kSubjectOfReturnedText, kNoTrace);
    RememberWords(*comment, WordsOf(*comment).history);
  }
}

// The note may be there already: another reviewer has made it, or this person has deleted it. But notes of other words
// may have its name, since two programs may leave the same date.
void CAsyncAnnotStore::keep(KeptWords words, uint32_t trace) {
  const CAnnotRef reference = CAnnotRef::of(words.comment);
  const std::string name = reference.name.utf8();
  const WordsHistory kept(DigestOfWords(words.note[contents_K].toEStr()));
  const auto isKnown = [&](const CAnnotRef& note) {
    return comments_.find(note) || comments_.whenListed(note, userName_);
  };
  const auto hasOtherWords = [&](const std::string& taken) {
    const CAnnotRef note{CEStr(taken), reference.page};
    const Comment* const published = comments_.find(note);
    return published ? published->getDigest() != kept.present() : comments_.isUnseenByDeletion(note, userName_, kept);
  };
  words.written = dateInNameOfReply(name, words.written, hasOtherWords);
  if (isKnown({CEStr(nameForLostText(name, words.written)), reference.page})) return;
  words.note[author_K] = userName_;
  words.note[creationDate_K] = words.note[modDate_K] = miTimeGetTime();
  const Local* const comment = local_.find(reference);
  comment ? KeepWordsInAnswer(*comment->annot, words.written, std::move(words.note), trace)
          : KeepWordsInPlaceOf(document_, words.comment, words.written, std::move(words.note), trace);
}

// --- Imports ---------------------------------------------------------------------------------------

// What its author has published or deleted, no file changes. An own comment takes the words that this person has
// written in another file, if they are later. Whatever gives way is kept when the import has ended.
std::optional<bool> CAsyncAnnotStore::takesIn(const CAnnotRef& reference, PDAnnot incoming) {
  const MoxObj entries = PDModel::annotationObject(incoming);
  const CEStr author = CEStr::adopt(EStrMoxDictGet(entries, T_K));
  const Comment* const published = comments_.find(reference);
  const Local* const local = local_.find(reference);
  const bool isLeft = isLeftToAuthor(reference, author);
  if (!isLeft && !(local && isOwn(local->author, published))) return std::nullopt;

  HSTimeRec date;
  HSFixedRect rect;
  PDModel::annotationRect(incoming, &rect);
  KeptWords brought{CAgg::HSAtomMap{{name_K, reference.name}, {page_K, reference.page}, {rect_K, rect}},
                    miTimeMoxDictGetDate(entries, M_K, date) ? miTimeSeconds(date) : 0, TextsOf(incoming)};
  const CEStr text = std::as_const(brought.note)[contents_K].toEStr();
  brought.note[subject_K] = subjectOf(kSubjectOfImportedText, author, published ? published->author : author);
  const WordsOfComment words = WordsOf(incoming, text);
  const std::string digest = words.history.present();
  if (isLeft && !published) {
    if (comments_.isUnseenByDeletion(reference, author, words.history)) imported_.push_back(std::move(brought));
    return false;
  }
  const WordsHistory here = isLeft ? published->getWords() : local->getWords();
  if (here.present() == digest) return isLeft ? std::optional(false) : std::nullopt;
  if (digest != WordsHistory::kNoWords && published && published->words.has(digest)) return false;
  const bool isHistoryKnown = words.writer != Writer::kUnknown ||
                              (isLeft ? published->words.isKnown() : local->getWriter() != Writer::kUnknown);
  const int64_t modified = isLeft ? published->modified : local->modified;
  if (!isHistoryKnown && brought.written < modified) return false;

  const std::string ours = (isLeft ? CPDAnnotImpl::textOfRuns(published->record[richContents_K])
                                   : local->annot->getParam(contents_K).toEStr())
                               .utf8();
  const std::string theirs = text.utf8();
  const LaterText later =
      laterOf({}, {ours, modified, here},
              {theirs, brought.written, words.history, isLeft || words.writer != Writer::kReviewer});
  if (later.needsReply) imported_.push_back(later.isOurs ? std::move(brought) : wordsOf(*local, kSubjectOfLostText));
  return !later.isOurs;
}

void CAsyncAnnotStore::didImport() {
  for (KeptWords& words : std::exchange(imported_, {})) keep(std::move(words), kUserEdit);
}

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
  if (published->getDigest() == here.present()) return false;
  const bool isFormer = here.present() != WordsHistory::kNoWords && published->words.has(here.present());
  const bool isHistoryKnown = local.getWriter() != Writer::kUnknown || published->words.isKnown();
  return !isFormer && (isHistoryKnown || local.modified >= published->modified);
}

// No feed has these words, which have come with a file. They are another program's when `published` is null.
bool CAsyncAnnotStore::isNewest(const CAnnotRef& reference, const Comment* published, const Local& local) const {
  if (!published)
    return comments_.whenListed(reference, local.author)
               ? comments_.isUnseenByDeletion(reference, local.author, local.getWords())
               : local.getWriter() == Writer::kStranger;
  const Kinship kinship = kinshipOf(local.getWords(), published->getWords());
  if (kinship == Kinship::kUndecided) return hasStartedTheReview() && local.modified > published->modified;
  return kinship != Kinship::kTheirsAreLater;
}

// Whoever adopts a comment and changes nothing only adds on whose behalf.
bool CAsyncAnnotStore::isAsAdopted(const CAnnotRef& reference, const Comment* published, const Local& local) const {
  if (comments_.whenAdopted(reference, local.author) != local.modified) return false;
  const CAgg comment = local.annot->getParams({contents_K, subject_K});
  const std::string itsAuthors =
      published ? CPDAnnotImpl::textOfRuns(std::as_const(published->record)[richContents_K]).utf8() : "";
  return !IsSubjectOfStranger(comment) && comment[contents_K].toEStr().utf8().ends_with(itsAuthors);
}

// A file that was mailed may have newer words than the feed of their author, whom only that feed speaks for: when its
// words take their place, the newer ones stay as an answer. So does what an administrator has published, when the
// author did not know it yet and has published something else. What another program has written stays with whoever
// opens the file, and a draft with its writer, who had another e-mail address then.
std::vector<CAsyncAnnotStore::KeptWords> CAsyncAnnotStore::wordsThatWillGive(Activity kind) {
  std::vector<KeptWords> all;
  const auto isReplacedAdministrators = [this](const CAnnotRef& reference, const Comment* published,
                                               const Local& local) {
    return published && hasStartedTheReview() && comments_.ownFeed().comments.contains(reference) &&
           kinshipOf(local.getWords(), published->getWords()) == Kinship::kStrangers;
  };
  visitSteps([&](MergeStep step, const CAnnotRef& reference, const Comment* comment, const Local* local) {
    if (!local || (step != MergeStep::kRefresh && step != MergeStep::kRemove)) return;
    const Comment* const published = step == MergeStep::kRefresh ? comment : nullptr;
    const bool isOfOthers = isForeign(reference, published, *local);
    if (!isOfOthers && kind == Activity::kFirstLoad) return;
    const bool isOwnText =
        isOfOthers ? local->getWriter() == Writer::kReviewer : isReplacedAdministrators(reference, published, *local);
    if (!isOfOthers && !isNewest(reference, published, *local)) return;
    if (isStateNote(*local->annot)) return;
    if (isAsAdopted(reference, published, *local)) return;
    const CEStr author = comment ? comment->author : local->author;
    all.push_back(
        wordsOf(*local, isOwnText ? kSubjectOfLostText : subjectOf(kSubjectOfReturnedText, local->author, author)));
  });
  return all;
}

CAsyncAnnotStore::KeptWords CAsyncAnnotStore::wordsOf(const Local& local, const CEStr& subject) {
  CAgg note = local.annot->getParams({contents_K, richContents_K, subject_K});
  if (!IsSubjectOfStranger(note)) note[subject_K] = subject;
  return {local.annot->getParams({name_K, page_K, rect_K}), std::move(note)};
}

// What nobody has published yet has no other words. So its subject tells where these come from, with a later date:
// other copies of the file take only what is newer.
void CAsyncAnnotStore::markForeignWords() {
  std::vector<CPDAnnot*> foreign;
  visitSteps([&](MergeStep step, const CAnnotRef&, const Comment*, const Local* local) {
    if (step == MergeStep::kPublish && local->getWriter() == Writer::kStranger) foreign.push_back(local->annot);
  });
  for (CPDAnnot* const comment : foreign) {
    const HSTimeRec later = DateAfter(comment->getParam(modDate_K).toHSTimeRec());
    comment->setParams(CAgg::HSAtomMap{{subject_K, kSubjectOfReturnedText}, {modDate_K, later}}, kNoTrace);
    WordsHistory words = WordsOf(*comment).history;
    words.hideFormer();
    RememberWords(*comment, words);
  }
}

// The note may be there already: another reviewer has made it, or this person has deleted it.
void CAsyncAnnotStore::keep(KeptWords words, uint32_t trace) {
  const CAnnotRef reference = CAnnotRef::of(words.comment);
  const CAnnotRef note{nameForLostText(reference.name.utf8(), DigestOfWords(words.note[contents_K].toEStr())),
                       reference.page};
  if (comments_.find(note) || comments_.whenListed(note, userName_)) return;
  words.note[author_K] = userName_;
  words.note[creationDate_K] = words.note[modDate_K] = miTimeGetTime();
  const Local* const comment = local_.find(reference);
  comment ? KeepWordsInAnswer(*comment->annot, std::move(words.note), trace)
          : KeepWordsInPlaceOf(document_, words.comment, std::move(words.note), trace);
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
  const bool isOwnDeletion =
      !published && !local && isOwn(author, nullptr) && comments_.whenListed(reference, userName_);
  if (!isLeft && !isOwnDeletion && !(local && isOwn(local->author, published))) return std::nullopt;

  HSTimeRec date;
  HSFixedRect rect;
  PDModel::annotationRect(incoming, &rect);
  KeptWords brought{CAgg::HSAtomMap{{name_K, reference.name}, {page_K, reference.page}, {rect_K, rect}},
                    TextsOf(incoming)};
  const int64_t written = miTimeMoxDictGetDate(entries, M_K, date) ? miTimeSeconds(date) : 0;
  const CEStr text = std::as_const(brought.note)[contents_K].toEStr();
  brought.note[subject_K] = subjectOf(kSubjectOfImportedText, author, published ? published->author : author);
  const WordsOfComment words = WordsOf(incoming, text);
  const std::string digest = words.history.present();
  if (!published && (isLeft || isOwnDeletion)) {
    const bool isUnseen = comments_.isUnseenByDeletion(reference, isOwnDeletion ? userName_ : author, words.history);
    if (isOwnDeletion && (!isUnseen || words.writer == Writer::kReviewer)) return std::nullopt;  // it comes back
    if (isUnseen) imported_.push_back(std::move(brought));
    return false;
  }
  const WordsHistory here = isLeft ? published->getWords() : local->getWords();
  if (here.present() == digest) return isLeft ? std::optional(false) : std::nullopt;
  if (digest != WordsHistory::kNoWords && published && published->words.has(digest)) return false;
  const bool isHistoryKnown = words.writer != Writer::kUnknown ||
                              (isLeft ? published->words.isKnown() : local->getWriter() != Writer::kUnknown);
  const int64_t modified = isLeft ? published->modified : local->modified;
  if (!isHistoryKnown && written < modified) return false;

  const std::string ours = (isLeft ? CPDAnnotImpl::textOfRuns(published->record[richContents_K])
                                   : local->annot->getParam(contents_K).toEStr())
                               .utf8();
  const std::string theirs = text.utf8();
  const LaterText later = laterOf({}, {ours, modified, here},
                                  {theirs, written, words.history, isLeft || words.writer != Writer::kReviewer});
  if (later.needsReply) imported_.push_back(later.isOurs ? std::move(brought) : wordsOf(*local, kSubjectOfLostText));
  return !later.isOurs;
}

void CAsyncAnnotStore::didImport() {
  for (KeptWords& words : std::exchange(imported_, {})) keep(std::move(words), kUserEdit);
}

// What comes in, from the review or with an imported file, and the notes that keep the words which lose their place.
#include "host/api/Mox.h"
#include "plugin/collab/shared/CAsyncAnnotStore.h"
#include "plugin/collab/shared/ReviewerIdentity.h"
#include "plugin/core/miTime.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/model/CommentWords.h"
#include "synchronizer/shared/LostTexts.h"

namespace {

// Some programs put the name of who has written into a comment in the place of its author's.
CEStr subjectOf(const CEStr& origin, const CEStr& writer, const CEStr& author) {
  return writer.isEmpty() || IsSameReviewer(writer, author) ? origin : "[" + writer + "] " + origin;
}

}  // namespace

// What an exchange will do to the document, with the words that nothing else will have then.
std::vector<CAsyncAnnotStore::Incoming> CAsyncAnnotStore::whatComesIn() {
  std::vector<Incoming> all;
  visitSteps([&](MergeStep step, const CAnnotRef& reference, const Shown* shown, const Local* local) {
    if (step != MergeStep::kAdd && step != MergeStep::kRefresh && step != MergeStep::kRemove) return;
    if (!comesInNow(step, reference, shown, local)) return;
    Incoming incoming{reference, shown ? shown->version : CommentVersion{}};
    const CommentVersion here = local ? local_.versionOf(reference, *local) : CommentVersion();
    if (local && shown && incoming.version.replace(here)) incoming.lost = wordsOf(reference, *local, shown->comment);
    all.push_back(std::move(incoming));
  });
  return all;
}

CAsyncAnnotStore::KeptWords CAsyncAnnotStore::wordsOf(const CAnnotRef& reference, const Local& local,
                                                      const Comment* published) const {
  const Mark mark = local_.versionOf(reference, local).history.present();
  const bool isOwnText = mark.kind != Mark::kUnsigned && isOwn(local.author, reference, published);
  CAgg note = local.annot->getParams({contents_K, richContents_K, subject_K, stateModel_K});
  if (!IsSubjectOfStranger(note))
    note[subject_K] =
        isOwnText ? kSubjectOfLostText
                  : subjectOf(kSubjectOfReturnedText, local.author, published ? published->author : local.author);
  return {local.annot->getParams({name_K, page_K, rect_K}), std::move(note), mark};
}

// The note may be there already: another reviewer has made it, or this person has deleted it. States keep no words.
void CAsyncAnnotStore::keep(KeptWords words, uint32_t trace) {
  const CAnnotRef reference = CAnnotRef::of(words.comment);
  const CAnnotRef note{nameForLostText(reference.name.utf8(), words.mark.text()), reference.page};
  if (!std::as_const(words.note)[stateModel_K].toEStr().isEmpty()) return;
  words.note.remove(stateModel_K);
  const bool isDeletedOnlyHere = comments_.find(note) && !local_.find(note);
  if (isDeletedOnlyHere) local_.take(note, {});  // so that it comes in again
  if (comments_.findShown(note) || local_.deletionOf(note)) return;
  words.note[name_K] = note.name;
  words.note[author_K] = userName_;
  words.note[creationDate_K] = words.note[modDate_K] = miTimeGetTime();
  const Local* const comment = local_.find(reference);
  comment ? KeepWordsInAnswer(*comment->annot, std::move(words.note), trace)
          : KeepWordsInPlaceOf(document_, words.comment, std::move(words.note), trace);
}

// What nobody has published yet has no other words. So its subject tells where these come from.
void CAsyncAnnotStore::markForeignWords() {
  std::vector<CPDAnnot*> foreign;
  visitSteps([&](MergeStep step, const CAnnotRef& reference, const Shown*, const Local* local) {
    if (step == MergeStep::kPublish && !MarksOf(local->annot->getAnnot()).isEmpty() &&
        local_.versionOf(reference, *local).history.present().kind == Mark::kUnsigned &&
        !IsSubjectOfStranger(local->annot->getParams({subject_K})))
      foreign.push_back(local->annot);
  });
  const Temporarily notByThePerson = local_.receiving();
  for (CPDAnnot* const comment : foreign) {
    const HSTimeRec later = DateAfter(comment->getParam(modDate_K).toHSTimeRec());
    comment->setParams(CAgg::HSAtomMap{{subject_K, kSubjectOfReturnedText}, {modDate_K, later}}, kNoTrace);
  }
}

// --- Imports ---------------------------------------------------------------------------------------

// As if that file had been opened here: later words by the same person come in, others become notes.
std::optional<bool> CAsyncAnnotStore::takesIn(const CAnnotRef& reference, PDAnnot incoming) {
  const MoxObj entries = PDModel::annotationObject(incoming);
  const CEStr author = CEStr::adopt(EStrMoxDictGet(entries, T_K));
  const Shown* const shown = comments_.findShown(reference);
  const Comment* const published = comments_.find(reference);
  const Local* const local = local_.find(reference);
  CAgg texts = TextsOf(incoming);

  HSTimeRec date;
  CommentVersion version{HistoryOfWords(incoming, std::as_const(texts)[contents_K].toEStr())};
  version.modified = miTimeMoxDictGetDate(entries, M_K, date) ? miTimeSeconds(date) : 0;
  std::optional<CommentVersion> present = local ? local_.versionOf(reference, *local) : local_.deletionOf(reference);
  if (!present && shown) present = shown->version;
  const Mark mark = version.history.present();
  const bool hasSameWords = present && !present->isDeleted && present->history.present().digest == mark.digest;
  const bool isSigned = mark.kind != Mark::kUnsigned;
  const CEStr& presentAuthor = local ? local->author : published ? published->author : author;
  const bool isByTheSame = IsSameReviewer(author, presentAuthor) ||
                           (isOwn(author, reference, published) && isOwn(presentAuthor, reference, published));
  const bool isNobodys = present && !shown && isSigned && present->history.present().kind == Mark::kUnsigned;
  const bool isLater = present && isByTheSame && isSigned && version.isLaterThan(*present);
  if (!present || isNobodys || isLater || (hasSameWords && version.modified > present->modified)) {
    local_.willImport(reference);
    if (present && version.replace(*present) && local) imported_.lost.push_back(wordsOf(reference, *local, published));
    imported_.marks.emplace_back(reference, std::move(version.history));
    return true;
  }
  if (present->knows(version)) return false;
  texts[subject_K] = subjectOf(kSubjectOfImportedText, author, presentAuthor);
  HSFixedRect rect;
  PDModel::annotationRect(incoming, &rect);
  imported_.lost.push_back(
      {CAgg::HSAtomMap{{name_K, reference.name}, {page_K, reference.page}, {rect_K, rect}}, std::move(texts), mark});
  return false;
}

void CAsyncAnnotStore::didImport() {
  Imported imported = std::exchange(imported_, {});
  for (const auto& [reference, history] : imported.marks)
    if (const Local* const local = local_.find(reference)) {
      RememberMarks(*local->annot, history);
      local->version.reset();
    }
  for (KeptWords& words : imported.lost) keep(std::move(words), kUserEdit);
}

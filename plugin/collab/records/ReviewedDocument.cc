#include "plugin/collab/records/ReviewedDocument.h"

#include "host/api/HavrView.h"
#include "host/api/Mox.h"
#include "plugin/collab/records/CWorkflowInfo.h"
#include "plugin/collab/records/ReviewerNames.h"
#include "plugin/collab/records/StateAnnots.h"
#include "plugin/core/miTime.h"
#include "plugin/model/CHVActionHandler.h"
#include "plugin/model/CHVUndoMgr.h"
#include "plugin/model/CPDAnnot.h"
#include "plugin/model/CommentWords.h"
#include "plugin/model/PrepNewAnnotParams.h"
#include "synchronizer/shared/LostTexts.h"

namespace {

bool isOfNobody(const CommentVersion& version) { return version.history.present().kind == Mark::kUnsigned; }

// Of two versions by one person. Where neither knows the other the later one stays; a note has the other's words.
bool takesPlaceOf(const CommentVersion& present, const CommentVersion& incoming, bool counts) {
  if (counts && incoming.isLaterThan(present)) return true;
  const bool hasSameWords = !present.isDeleted && present.history.present().digest == incoming.history.present().digest;
  return incoming.modified > present.modified && (hasSameWords || (counts && !present.knows(incoming)));
}

}  // namespace

// --- Imports ---------------------------------------------------------------------------------------

std::optional<bool> ReviewedDocument::takesIn(const CAnnotRef& reference, PDAnnot incoming) {
  const MoxObj entries = PDModel::annotationObject(incoming);
  if (CHVActionHandler::isPrivate(CAgg::HSAtomMap{{stateModel_K, CEStr::adopt(EStrMoxDictGet(entries, StateModel_K))}}))
    return std::nullopt;
  const CEStr author = CEStr::adopt(EStrMoxDictGet(entries, T_K));
  const Local* const local = local_.find(reference);
  const bool isOthers = !isOwn(author, reference), isOwnHere = local && isOwn(local->author, reference);
  const bool isTakenOver = local && IsTakenOverFrom(*local->annot, author);  // it gives way to its author's
  if (isOthers && local_.isReceiving()) {                                    // their file speaks for them
    if (!local || local->author == author) return std::nullopt;
    if (!isTakenOver || !isOwnHere) return isTakenOver;
  }
  recall();
  const Published published = publishedOf(reference);
  std::optional<CommentVersion> present = local_.presentOf(reference);
  if (!present && published.version) present = *published.version;
  if (local && !maySpeakFor(local->author) && isWrittenHere(reference, *local))
    present = CommentVersion{MarksOf(local->annot->getAnnot())};
  const CEStr& presentAuthor = local ? local->author : published.author.isEmpty() ? author : published.author;

  CAgg texts = TextsOf(incoming);
  HSTimeRec date;
  CommentVersion version{HistoryOfWords(incoming, std::as_const(texts)[contents_K].toEStr())};
  version.modified = miTimeMoxDictGetDate(entries, M_K, date) ? miTimeSeconds(date) : 0;
  const Mark mark = version.history.present();
  const bool isSigned = !isOfNobody(version);
  const History noted = MarksOf(incoming);
  const bool isNoVersion = noted.covers(mark) && !noted.hasHad(mark);  // by somebody who may not change the comment
  std::optional<History> before;
  if (!isSigned && !isNoVersion) before = historyBefore(reference, author, noted, present);
  if (before) {
    version.history = *std::move(before);
    if (version.history.present().digest != mark.digest) {
      const Mark former = version.history.takePresent();  // nobody knows who has replaced those words
      if (present && present->history.covers(former)) version.history.keep(former);
      version.history.add(mark);
    }
  } else if (!isSigned && !local_.isReceiving() && isOwn(author, reference)) {
    version.history = History::ofStranger(mark.digest);  // the person has replaced none of their words by these
  }

  const CAnnotRef note{nameForLostText(reference.name.utf8(), mark.text()), reference.page};
  if (present && !local && local_.presentOf(note)) return false;

  const bool isByTheSame =
      IsSameReviewer(author, presentAuthor) || (isOwn(author, reference) && isOwn(presentAuthor, reference));
  const bool givesWay = isTakenOver && isOthers == isOwnHere && !published.version;
  if (!present || givesWay || (isByTheSame && takesPlaceOf(*present, version, isSigned || before)) ||
      (!published.version && isOfNobody(*present) && isSigned && !present->knows(version))) {
    local_.willImport(reference);
    if (local && local_.isReceiving()) HVUndoForgets(*local->annot);
    if (local) present = versionOf(reference, *local);
    if (present && version.replace(*present) && local && (isOwnHere || !givesWay)) {  // else their file has them
      imported_.lost.push_back(wordsOf(reference, *local));
      if (givesWay) imported_.lost.back().note[subject_K] = local->annot->getParam(subject_K);  // as it was imported
    }
    imported_.marks.emplace_back(reference, std::move(version.history));
    return true;
  }
  const bool isKnown = present->knows(version);
  if (local && isByTheSame && isSigned && version.history.hasFormer()) {  // it stays, and knows what the other has had
    version.history.takePresent();
    version.history.forgetKept();  // their notes may not come, or go again
    present->history.growFrom(std::move(version.history));
    local_.setHistory(*local, present->history);
  }
  if (isKnown || local_.deletionOf(note)) return false;
  texts[subject_K] = isSigned && isOwn(author, reference)
                         ? kSubjectOfLostText
                         : SubjectNaming(kSubjectOfImportedText, author, presentAuthor);
  HSFixedRect rect;
  PDModel::annotationRect(incoming, &rect);
  imported_.lost.push_back(
      {CAgg::HSAtomMap{{name_K, reference.name}, {page_K, reference.page}, {rect_K, rect}}, std::move(texts), mark});
  return false;
}

void ReviewedDocument::didImport() {
  Imported imported = std::exchange(imported_, {});
  for (const auto& [reference, history] : imported.marks) {
    if (local_.isReceiving()) {
      local_.take(reference, history);
    } else if (const Local* const local = local_.find(reference)) {
      if (history.present().kind == Mark::kUnsigned && isOwn(local->author, reference) &&
          !MarksOf(local->annot->getAnnot()).isEmpty())
        local->annot->setParam(subject_K, kSubjectOfReturnedText, kUserEdit);
      local_.setHistory(*local, history);
    }
  }
  for (KeptWords& words : imported.lost) {
    const CAnnotRef comment = CAnnotRef::of(words.comment);
    local_.willImport({nameForLostText(comment.name.utf8(), words.mark.text()), comment.page});
    keep(std::move(words), kUserEdit);
  }
  hasTakenIn(!imported.lost.empty());
}

void ReviewedDocument::writeVersions() {
  local_.writeVersions([this](const CEStr& author) { return maySpeakFor(author); });
}

// --- Notes -----------------------------------------------------------------------------------------

// Since others saw the comment, or by another program.
bool ReviewedDocument::isWrittenHere(const CAnnotRef& reference, const Local& local) const {
  const History noted = MarksOf(local.annot->getAnnot());
  return !noted.isEmpty() && noted.present().digest != local_.versionOf(reference, local).history.present().digest;
}

// What the person has written into comments by others has replaced no words.
CommentVersion ReviewedDocument::versionOf(const CAnnotRef& reference, const Local& local) const {
  CommentVersion version = local_.versionOf(reference, local);
  if (maySpeakFor(local.author) || !isWrittenHere(reference, local)) return version;
  History noted = MarksOf(local.annot->getAnnot());
  noted.keep(noted.takePresent());
  noted.add(version.history.present());
  version.history = std::move(noted);
  return version;
}

ReviewedDocument::KeptWords ReviewedDocument::wordsOf(const CAnnotRef& reference, const Local& local) const {
  const Mark mark = local_.versionOf(reference, local).history.present();
  const bool isOwnText =
      mark.kind != Mark::kUnsigned && (isOwn(local.author, reference) || isWrittenHere(reference, local));
  const CEStr author = publishedOf(reference).author;
  CAgg note = local.annot->getParams({contents_K, richContents_K, subject_K, stateModel_K});
  if (!IsSubjectOfStranger(note))
    note[subject_K] =
        isOwnText ? kSubjectOfLostText
                  : SubjectNaming(kSubjectOfReturnedText, local.author, author.isEmpty() ? local.author : author);
  return {local.annot->getParams({name_K, page_K, rect_K}), std::move(note), mark};
}

// Another reviewer may have made the note already. States keep no words.
void ReviewedDocument::keep(KeptWords words, uint32_t trace) {
  const PDDoc document = local_.getPDDoc();
  const CAnnotRef reference = CAnnotRef::of(words.comment);
  const CAnnotRef note{nameForLostText(reference.name.utf8(), words.mark.text()), reference.page};
  if (!std::as_const(words.note)[stateModel_K].toEStr().isEmpty() || hasNote(note)) return;
  words.note.remove(stateModel_K);
  words.note[name_K] = note.name;
  words.note[author_K] = authorOfNewAnnots(HavrView::documentShowing(document));
  words.note[creationDate_K] = words.note[modDate_K] = miTimeGetTime();
  const Local* const comment = local_.find(reference);
  CPDAnnot* const kept = comment ? KeepWordsInAnswer(*comment->annot, std::move(words.note), trace)
                                 : KeepWordsInPlaceOf(document, words.comment, std::move(words.note), trace);
  if (!kept) return;
  History history;
  history.grow(words.mark.digest);
  RememberMarks(*kept, history);  // so that whoever deletes it has deleted words that came from others
}

// --- The record ------------------------------------------------------------------------------------

// What went out with an earlier invitation may still come back.
void ReviewedDocument::noteSent(CWorkflowInfo& review) {
  local_.nameAll();
  const CWorkflowInfo::MailedComments former = review.getSentComments();
  CommentDates dates = DatesOfText(former.dates);
  CommentMarks marks = MarksOfText(former.words);
  for (const auto& [reference, local] : local_.all()) {
    dates[reference] = miTimeGetTime(local.modified);
    History history = local_.versionOf(reference, local).history;
    history.growFrom(std::exchange(marks[reference], {}));
    marks[reference] = std::move(history);
  }
  review.setSentPageCount(PDModel::countPages(local_.getPDDoc()));
  review.setSentComments({TextOfDates(dates), TextOfMarks(marks)});
}

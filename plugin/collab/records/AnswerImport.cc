/*
 * Settles, comment by comment, which text stays when an answer to a mailed review comes in, and
 * keeps the text that loses. takesIn weighs the version in the document against the incoming one
 * by digest, date and the histories in sent_ and returned_, and puts a losing text that needs a
 * reply into displaced_. The public note records a comment that has come in, and lists it in
 * returnedOwn_ if it is this person's with words that were not sent. end works on both lists and
 * writes returned_ back to the review, so it has to run after all takesIn and note calls.
 */
#include "plugin/collab/records/AnswerImport.h"

#include <algorithm>
#include <utility>

#include "host/api/HavrView.h"
#include "plugin/core/miTime.h"
#include "plugin/model/CHVReviewRules.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/model/CPDAnnotMgr.h"
#include "plugin/model/CommentWords.h"
#include "plugin/model/PrepNewAnnotParams.h"

namespace {

HSTimeRec dateOf(PDAnnot incoming) {
  HSTimeRec date{};
  return miTimeMoxDictGetDate(PDModel::annotationObject(incoming), M_K, date) ? date : HSTimeRec();
}

}  // namespace

// The members are built in the order of their declaration, each from the one before: text is read
// out of words, and digest is worked out from text. Reordering them in the struct would read a
// member that is not built yet.
AnswerImport::Version::Version(CAgg given, const HSTimeRec& changed)
    : words(std::move(given)),
      date(changed),
      text(std::as_const(words)[contents_K].toEStr().utf8()),
      digest(DigestOfWords(CEStr(text))) {}

AnswerImport::Version::Version(const CPDAnnot& comment)
    : Version(comment.getParams({contents_K, richContents_K}), comment.getParam(modDate_K).toHSTimeRec()) {}

int64_t AnswerImport::Version::seconds() const { return miTimeSeconds(date); }

// The history comes by value, so that ending it with this version's digest leaves the caller's
// history as it was. takesIn still needs seenHere unchanged after this.
TextVersion AnswerImport::Version::grownFrom(WordsHistory history) const {
  history.become(digest);
  return {text, seconds(), std::move(history)};
}

AnswerImport::AnswerImport(const CWorkflowInfo& review, PDDoc document)
    : document_(document), sent_(review.getSentComments()), returned_(review.getReturnedComments()) {}

// Comments from before the review may bear another of the person's names. Those without any are nobody else's.
bool AnswerImport::isByThisPerson(const CEStr& author) const {
  if (author.isEmpty() || author == gCHVReviewRules->getUserName(HavrView::documentShowing(document_))) return true;
  return std::ranges::any_of(std::initializer_list{kLoginName, kName}, [&](HVIdentityField field) {
    CHSText name;
    HavrView::identityText(field, name.get());
    return author == CEStr(name.get());
  });
}

// Records from earlier versions have the dates alone: whichever text is no newer is the one that was sent.
WordsHistory AnswerImport::sentWords(const CAnnotRef& comment, const Version& ours, const Version& theirs) const {
  WordsHistory sent = sent_.wordsOf(comment);
  if (sent.isKnown()) return sent;
  // Ours goes last, so it has the last word when both are old enough. With a sent date of 100,
  // theirs at 100 and ours at 150, only theirs enters the history. Without a sent date the
  // comparison with the empty optional is false, and nothing enters.
  for (const Version* version : {&theirs, &ours})
    if (version->seconds() <= sent_.whenChanged(comment)) sent.become(version->digest);
  return sent;
}

void AnswerImport::note(const CAnnotRef& comment, const Version& version) {
  // Both tests are needed: a text that was sent but bears a newer date has been changed back, and
  // that is worth a note. A comment that was never sent has no date to compare with, so it is
  // noted too, provided it has a name to be found by.
  const bool isAsSent = sent_.wordsOf(comment).has(version.digest) && version.seconds() <= sent_.whenChanged(comment);
  if (!isAsSent && !comment.name.isEmpty()) returned_.note(comment, version.date, version.digest);
}

void AnswerImport::note(const CPDAnnot& comment) {
  const CAnnotRef reference = CAnnotRef::of(comment.getParams({name_K, page_K}));
  const Version version(comment);
  note(reference, version);
  // It was deleted here, and somebody has written into it.
  if (sent_.whenChanged(reference) && !sent_.wordsOf(reference).has(version.digest) &&
      isByThisPerson(comment.getParam(author_K).toEStr()))
    returnedOwn_.push_back(reference);
}

std::optional<bool> AnswerImport::takesIn(const CPDAnnot& present, PDAnnot incoming) {
  const CAnnotRef reference = CAnnotRef::of(present.getParams({name_K, page_K}));
  const Version ours(present), theirs(TextsOf(incoming), dateOf(incoming));
  const WordsHistory returned = returned_.wordsOf(reference);
  // This and the copy of the history above must be read before note() puts the incoming version
  // into returned_, or the answer would be compared with itself. If nothing has returned yet, the
  // optional is empty and the comparison is true, so a first answer counts as later.
  const bool isLaterAnswer = theirs.seconds() >= returned_.whenChanged(reference);
  note(reference, theirs);

  // Equal texts have nothing to lose, and comments with a state model are not weighed by their
  // words. The dates decide for both, but the incoming version has been noted by now.
  if (ours.digest == theirs.digest || !present.getParam(stateModel_K).toEStr().isEmpty()) return std::nullopt;
  const WordsHistory sent = sentWords(reference, ours, theirs);
  WordsHistory seenHere = sent;
  seenHere.takeIn(returned);
  // What was never sent only its reviewer has, with all that it was before. Else, of several versions, nobody knows
  // which one the reviewer has changed.
  const bool wasSent = sent_.whenChanged(reference).has_value();
  const bool isBaseKnown = wasSent ? seenHere.text() == seenHere.present() : isLaterAnswer;
  const WordsHistory seenThere = isBaseKnown ? seenHere : WordsHistory();

  LaterText later = laterOf("", ours.grownFrom(seenHere), theirs.grownFrom(seenThere));
  // This person's own comment keeps the text of the document, whatever laterOf said. The incoming
  // text gets a reply only if its digest is not among those seen here, so an old text that merely
  // comes back leaves no reply.
  if (isByThisPerson(present.getParam(author_K).toEStr()))
    later = {.isOurs = true, .modified = 0, .needsReply = !seenHere.has(theirs.digest)};
  const bool isByHand = !returned.isKnown() || !returned.has(ours.digest);  // else an earlier answer has brought it
  if (later.needsReply)
    displaced_.push_back(later.isOurs
                             ? Displaced{reference, theirs, kSubjectOfReturnedText}
                             : Displaced{reference, ours, isByHand ? kSubjectOfLostText : kSubjectOfReturnedText});
  return !later.isOurs;
}

void AnswerImport::end(CWorkflowInfo& review) {
  const HVDoc view = HavrView::documentShowing(document_);
  const HSTimeRec now = miTimeGetTime();
  for (const auto& [name, page] : returnedOwn_)
    if (CPDAnnot* const comment = gCPDAnnotFactory->fromPDAnnot(page, CPDAnnotMgr::fromName(document_, page, name)))
      comment->setParam(subject_K, kSubjectOfReturnedText, kUndoable);
  for (Displaced& displaced : displaced_) {
    const auto& [name, page] = displaced.comment;
    // The comment is looked up by name and page only now, after the import has settled which one
    // stands there. If it cannot be found, its displaced text gets no reply.
    const CPDAnnot* const comment = gCPDAnnotFactory->fromPDAnnot(page, CPDAnnotMgr::fromName(document_, page, name));
    if (!comment) continue;
    // This moves the words out of displaced_, so a second call of end() would have none left to
    // write.
    CAgg answer = std::move(displaced.version.words);
    answer.combine(CAgg::HSAtomMap{{author_K, authorOfNewAnnots(view)},
                                   {subject_K, displaced.subject},
                                   {creationDate_K, now},
                                   {modDate_K, now}},
                   true);
    KeepWordsInAnswer(*comment, std::move(answer), kUndoable);
  }
  review.setReturnedComments(returned_.record());
}

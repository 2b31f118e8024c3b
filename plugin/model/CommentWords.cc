/*
 * Notes in an annotation which words it has had, as digests, and saves words that would be lost in
 * a comment of their own. MarksOf reads the noted history, HistoryOfWords brings a copy of it up
 * to the present words, and RememberMarks writes one back. Both Keep functions end in keepWords,
 * which makes the new comment unless its name is already on the page.
 */
#include "plugin/model/CommentWords.h"

#include "host/api/HavrTextServices.h"
#include "host/api/Mox.h"
#include "host/api/PDModel.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/core/text/CHSText.h"
#include "plugin/core/values/HSCab.h"
#include "plugin/model/CPDAnnot.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/model/CPDAnnotImpl.h"
#include "plugin/model/CPDAnnotMgr.h"
#include "synchronizer/shared/LostTexts.h"

namespace {

constinit const CLazyAtom FormerWords_K{"FormerWords"};

}  // namespace

std::string DigestOfWords(const CEStr& words) { return digestOfWords(words.utf8()); }

CAgg TextsOf(PDAnnot annotation) {
  const HSCabinetOwner runs(HavrTextServices::annotationRichContents(annotation));
  // Without rich contents the value is void. The plain text is taken from these same runs, so the
  // two cannot differ.
  const CAgg formatted = runs ? HSCab2CAgg(runs.get()) : CAgg();
  return CAgg::HSAtomMap{{contents_K, CPDAnnotImpl::textOfRuns(formatted)}, {richContents_K, formatted}};
}

History MarksOf(PDAnnot annotation) {
  return History(CHSText(Mox::entryValue(PDModel::annotationObject(annotation), FormerWords_K)).utf8());
}

History HistoryOfWords(PDAnnot annotation, const CEStr& words) {
  const std::string digest = DigestOfWords(words);
  History history = MarksOf(annotation);
  // A last digest other than that of the words means that they changed without being noted. Only
  // this copy learns of it; the annotation stays as it is until RememberMarks.
  if (history.present().digest != digest) history.writeOver(digest);
  return history;
}

bool IsSubjectOfStranger(const CAgg& comment) { return isOfStranger(comment[subject_K].toEStr().utf8()); }

// The comma tells earlier versions that the present words are noted, too.
void RememberMarks(CPDAnnot& comment, const History& history) {
  const std::string text = history.list() + ',';
  // An entry that already says the same is not written again, so the document is not changed for
  // nothing.
  if (CHSText(Mox::entryValue(PDModel::annotationObject(comment.getAnnot()), FormerWords_K)) == text) return;
  Mox::putEntry(PDModel::annotationObject(comment.getAnnot()), FormerWords_K,
                Mox::newString(PDModel::objectStore(comment.getDoc()), false, text.data(), int32_t(text.size())));
}

namespace {

// Null when there are no words, or there is such a note already. Its place is that of the comment, also for an answer:
// see Replies.h.
CPDAnnot* keepWords(PDDoc document, const CAgg& comment, CAgg note, uint32_t trace) {
  const std::string digest = DigestOfWords(note[contents_K].toEStr());
  if (digest == Mark::kNoWords) return nullptr;
  const int32_t page = comment[page_K].toHSInt32();
  // Made of the comment's name and the digest, so the same words for the same comment give the
  // same name again, and the test below finds the earlier note. A name that the note brings along
  // goes before it.
  const CEStr name =
      note.has(name_K) ? note[name_K].toEStr() : CEStr(nameForLostText(comment[name_K].toEStr().utf8(), digest));
  if (CPDAnnotMgr::nameExists(document, page, name)) return nullptr;
  note.combine(CAgg::HSAtomMap{{type_K, Text_K}, {name_K, name}, {page_K, page}, {rect_K, comment[rect_K]}}, true);
  return gCPDAnnotFactory->newAnnot(document, std::move(note), trace);
}

}  // namespace

CPDAnnot* KeepWordsInAnswer(const CPDAnnot& comment, CAgg answer, uint32_t trace) {
  // Equal digests mean that the comment itself still has these words.
  if (DigestOfWords(answer[contents_K].toEStr()) == DigestOfWords(comment.getParam(contents_K).toEStr()))
    return nullptr;
  const CAgg answered = comment.getParams({name_K, page_K, rect_K});
  // keepWords sets no such link, so it is made here, before the answer is handed on.
  answer[inReplyTo_K] = answered[name_K];
  return keepWords(comment.getDoc(), answered, std::move(answer), trace);
}

CPDAnnot* KeepWordsInPlaceOf(PDDoc document, const CAgg& deleted, CAgg note, uint32_t trace) {
  return keepWords(document, deleted, std::move(note), trace);
}

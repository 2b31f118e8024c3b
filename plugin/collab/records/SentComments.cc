/*
 * Records which comments went out with a review by mail, with their dates and digests of their
 * words, and picks out of an answer those that come back unchanged although the document has them
 * no more. NoteSentComments adds to the review's record. ReturnedInVain and RemoveReturnedInVain
 * both judge by RemovedSince, the one for an answer that is open as a document, the other for the
 * dictionaries in an FDF file. Comments are matched by page and name, so those of the document are
 * named before anything is recorded or compared.
 */
#include "plugin/collab/records/SentComments.h"

#include <algorithm>

#include "host/api/Mox.h"
#include "plugin/appearance/objects/CKeepPDDocFlags.h"
#include "plugin/collab/records/CWorkflowMgr.h"
#include "plugin/core/miTime.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/model/CPDAnnotMgr.h"
#include "plugin/model/CommentWords.h"
#include "plugin/model/NameOfContents.h"
#include "plugin/review/exchange/FDFDocument.h"

namespace {

// Other programs write comments without names. The copies that are sent have them; the document itself can do without.
void nameAll(PDDoc document) {
  const CKeepPDDocFlags keepFlags(document);
  gCPDAnnotFactory->internPDDoc(document);
  for (const CPDAnnot* annot : gCPDAnnotFactory->getAnnotVector(document))
    if (CPDAnnotMgr::getName(annot->getAnnot()).isEmpty()) NameAfterContents(annot->getPage(), annot->getAnnot());
}

// Without a review for the document known_ stays empty, and has() then answers false for every
// comment, so that an answer keeps all it brings.
class RemovedSince {
 public:
  explicit RemovedSince(PDDoc document) : document_(document) {
    const CWorkflowInfo* const review = CWorkflowMgr::get().findInfoForDoc(document);
    if (!review) return;
    known_.emplace_back(review->getSentComments());
    known_.emplace_back(review->getReturnedComments());
    nameAll(document);  // it may have been opened only now
  }

  bool has(const CAnnotRef& reference, const HSTimeRec& date, const CEStr& text) const {
    const auto isKnown = [&](const MailedComments& mailed) {  // some programs leave the date
      const WordsHistory words = mailed.wordsOf(reference);
      // A comment missing from the record has no date here, and comparing with an empty optional
      // gives false, so it counts as new. If 1000 is recorded, a comment dated 1001 is new, and
      // one dated 1000 is known only if its words went that way before. A record without words
      // leaves it to the date.
      return miTimeSeconds(date) <= mailed.whenChanged(reference) &&
             (!words.isKnown() || words.has(DigestOfWords(text)));
    };
    return std::ranges::any_of(known_, isKnown) && !CPDAnnotMgr::nameExists(document_, reference.page, reference.name);
  }

 private:
  std::vector<MailedComments> known_;
  const PDDoc document_;
};

// A comment without a string as its name or an integer as its page cannot be matched with the
// record, and stays.
bool isRemoved(const RemovedSince& removed, MoxObj comment) {
  const MoxObj name = Mox::entryValue(comment, NM_K), page = Mox::entryValue(comment, Page_K);
  HSTimeRec date{};
  // Clears what a failed read may have left, so that the comparison runs on a zero date.
  if (!miTimeMoxDictGetDate(comment, M_K, date)) date = {};
  return Mox::objectType(name) == kMoxString && Mox::objectType(page) == kMoxInteger &&
         removed.has({CEStr(CHSText(name).get()), Mox::integerValue(page)}, date,
                     CEStr::adopt(EStrMoxDictGet(comment, Contents_K)));
}

}  // namespace

MailedComments::MailedComments(const CWorkflowInfo::MailedComments& record)
    : dates(DatesOfText(record.dates)), words(WordsOfText(record.words)) {}

CWorkflowInfo::MailedComments MailedComments::record() const { return {TextOfDates(dates), TextOfWords(words)}; }

void MailedComments::note(const CAnnotRef& comment, const HSTimeRec& date, const std::string& digest) {
  // The latest date wins: with 500 recorded, 400 changes nothing and 600 replaces it. INT64_MIN
  // lets the first date in. The words join the history whatever the date is.
  if (miTimeSeconds(date) >= whenChanged(comment).value_or(INT64_MIN)) dates[comment] = date;
  words[comment].become(digest);
}

std::optional<int64_t> MailedComments::whenChanged(const CAnnotRef& comment) const {
  const auto found = dates.find(comment);
  return found == dates.end() ? std::nullopt : std::optional(miTimeSeconds(found->second));
}

WordsHistory MailedComments::wordsOf(const CAnnotRef& comment) const {
  const auto found = words.find(comment);
  return found == words.end() ? WordsHistory() : found->second;
}

// What was sent with an earlier invitation may still come back.
void NoteSentComments(CWorkflowInfo& review, PDDoc document) {
  // Has to come first, as comments without a name are left out of the record below.
  nameAll(document);
  MailedComments sent(review.getSentComments());
  for (const CPDAnnot* annot : gCPDAnnotFactory->getAnnotVector(document)) {
    const CAgg params = annot->getParams({page_K, name_K, modDate_K, contents_K});
    if (const CAnnotRef reference = CAnnotRef::of(params); !reference.name.isEmpty())
      sent.note(reference, params[modDate_K].toHSTimeRec(), DigestOfWords(params[contents_K].toEStr()));
  }
  review.setSentPageCount(PDModel::countPages(document));
  review.setSentComments(sent.record());
}

std::set<MoxObj> ReturnedInVain(PDDoc document, PDDoc answer) {
  const RemovedSince removed(document);
  std::set<MoxObj> comments;
  gCPDAnnotFactory->internPDDoc(answer);
  for (const CPDAnnot* annot : gCPDAnnotFactory->getAnnotVector(answer))
    if (const CAgg params = annot->getParams({page_K, name_K, modDate_K, contents_K});
        removed.has(CAnnotRef::of(params), params[modDate_K].toHSTimeRec(), params[contents_K].toEStr()))
      comments.insert(PDModel::annotationObject(annot->getAnnot()));
  return comments;
}

void RemoveReturnedInVain(PDDoc document, MoxDoc answer) {
  const MoxObj comments = Mox::entryValue(FDFDictionary(answer), Annots_K);
  if (Mox::objectType(comments) != kMoxArray) return;
  const RemovedSince removed(document);
  // Runs from the end, so that a removal cannot shift elements still to be looked at.
  for (int32_t index = Mox::arrayLength(comments); index-- > 0;)
    if (const MoxObj comment = Mox::elementValue(comments, index);
        Mox::objectType(comment) == kMoxDictionary && isRemoved(removed, comment))
      Mox::removeElement(comments, index);
}

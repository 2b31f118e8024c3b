#include "plugin/collab/records/SentComments.h"

#include "host/api/Mox.h"
#include "plugin/appearance/objects/CKeepPDDocFlags.h"
#include "plugin/collab/records/CWorkflowInfo.h"
#include "plugin/collab/records/CommentDates.h"
#include "plugin/core/miTime.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/model/CPDAnnotMgr.h"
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

class RemovedSince {
 public:
  RemovedSince(const CEStr& sent, PDDoc document) : sent_(DatesOfText(sent)), document_(document) {
    nameAll(document);  // it may have been opened only now
  }

  bool has(const CAnnotRef& reference, const HSTimeRec& date) const {
    const auto sent = sent_.find(reference);
    return sent != sent_.end() && miTimeSeconds(date) <= miTimeSeconds(sent->second) &&
           !CPDAnnotMgr::nameExists(document_, reference.page, reference.name);
  }

 private:
  const CommentDates sent_;
  const PDDoc document_;
};

bool isRemoved(const RemovedSince& removed, MoxObj comment) {
  const MoxObj name = Mox::entryValue(comment, NM_K), page = Mox::entryValue(comment, Page_K);
  HSTimeRec date{};
  if (!miTimeMoxDictGetDate(comment, M_K, date)) date = {};
  return Mox::objectType(name) == kMoxString && Mox::objectType(page) == kMoxInteger &&
         removed.has({CEStr(CHSText(name).get()), Mox::integerValue(page)}, date);
}

}  // namespace

// What was sent with an earlier invitation may still come back.
void NoteSentComments(CWorkflowInfo& review, PDDoc document) {
  nameAll(document);
  CommentDates sent = DatesOfText(review.getSentComments());
  for (const auto& [reference, date] : DatesOfComments(document)) sent[reference] = date;
  review.setSentComments(TextOfDates(sent));
}

std::set<MoxObj> ReturnedInVain(const CEStr& sent, PDDoc document, PDDoc answer) {
  const RemovedSince removed(sent, document);
  std::set<MoxObj> comments;
  gCPDAnnotFactory->internPDDoc(answer);
  for (const CPDAnnot* annot : gCPDAnnotFactory->getAnnotVector(answer))
    if (const CAgg params = annot->getParams({page_K, name_K, modDate_K});
        removed.has(CAnnotRef::of(params), params[modDate_K].toHSTimeRec()))
      comments.insert(PDModel::annotationObject(annot->getAnnot()));
  return comments;
}

void RemoveReturnedInVain(const CEStr& sent, PDDoc document, MoxDoc answer) {
  const MoxObj comments = Mox::entryValue(FDFDictionary(answer), Annots_K);
  if (Mox::objectType(comments) != kMoxArray) return;
  const RemovedSince removed(sent, document);
  for (int32_t index = Mox::arrayLength(comments); index-- > 0;)
    if (const MoxObj comment = Mox::elementValue(comments, index);
        Mox::objectType(comment) == kMoxDictionary && isRemoved(removed, comment))
      Mox::removeElement(comments, index);
}

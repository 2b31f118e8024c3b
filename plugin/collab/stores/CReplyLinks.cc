/*
 * Keeps a map from each reply to the name of the comment it answers, filled from the document and
 * then from incoming comments, whose word is the later one. Restoring ties what it can and leaves
 * in the map only the replies that still wait.
 */
#include "plugin/collab/stores/CReplyLinks.h"

#include "host/api/Mox.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/model/CPDAnnotID.h"

void CReplyLinks::notePresent(PDDoc document) {
  gCPDAnnotFactory->internPDDoc(document);
  for (const CPDAnnot* annot : gCPDAnnotFactory->getAnnotVector(document)) {
    const CAgg params = annot->getParams({page_K, name_K, inReplyTo_K, refType_K});
    if (CEStr answered = params[inReplyTo_K].toEStr(); !answered.isEmpty())
      links_[CAnnotRef::of(params)] = {std::move(answered), params[refType_K].toHSAtom()};
  }
}

void CReplyLinks::noteIncoming(const CAnnotRef& ref, MoxObj comment) {
  MoxObj answered = Mox::entryValue(comment, IRT_K);
  if (Mox::objectType(answered) == kMoxDictionary) answered = Mox::entryValue(answered, NM_K);
  const bool isMember = CHSText(Mox::entryValue(comment, RT_K)) == "Group";
  // Even a comment that answers nothing clears the old link, or restore() would tie it to what its
  // former version answered.
  links_.erase(ref);
  if (Mox::objectType(answered) == kMoxString) links_[ref] = {CEStr(CHSText(answered).get()), isMember ? Group_K : R_K};
}

void CReplyLinks::writeInto(MoxObj comment, const CAnnotRef& ref) const {
  if (const auto link = links_.find(ref); link != links_.end() && !Mox::hasEntry(comment, IRT_K))
    EStrMoxDictPut(comment, IRT_K, link->second.answered.get());
}

void CReplyLinks::restore() {
  std::erase_if(links_, [this](const auto& entry) {
    const auto& [ref, link] = entry;
    CPDAnnot* const reply = CPDAnnotID(document_, ref.page, ref.name).getCPDAnnot();
    const CPDAnnot* const answered = CPDAnnotID(document_, ref.page, link.answered).getCPDAnnot();
    if (reply && answered && reply->getReferencedAnnot() != answered) {
      reply->setParam(inReplyTo_K, "", kNoTrace);  // it may still hang on a deleted comment of that name
      reply->setParams(CAgg::HSAtomMap{{inReplyTo_K, link.answered}, {refType_K, link.refType}}, kNoTrace);
    }
    // A link goes when its reply is missing or its answered comment is found on the reply's page.
    // It stays only for a present reply without that comment.
    return !reply || answered;
  });
}

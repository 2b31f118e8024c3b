#include "plugin/model/CommentWords.h"

#include "host/api/Mox.h"
#include "host/api/PDModel.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/core/CollabHashString.h"
#include "plugin/core/text/CHSText.h"
#include "plugin/model/CPDAnnot.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/model/CPDAnnotMgr.h"
#include "synchronizer/shared/LostTexts.h"

namespace {

constinit const CLazyAtom FormerWords_K{"FormerWords"};

constexpr bool isSeen(char16_t unit) {
  const bool isControl = unit <= 0x20 || (unit >= 0x7F && unit <= 0xA0) || unit == 0xFEFF || unit >= 0xFFF9;
  return !isControl && unit != 0x2028 && unit != 0x2029;
}

}  // namespace

std::string DigestOfWords(const CEStr& words) {
  constexpr std::size_t kLength = 8;
  std::u16string seen = words.utf16();
  std::erase_if(seen, [](char16_t unit) { return !isSeen(unit); });
  return seen.empty() ? WordsHistory::kNoWords : CollabHashString(CEStr(seen).utf8()).substr(0, kLength);
}

bool HasFormerWords(const CPDAnnot& comment) {
  return Mox::hasEntry(PDModel::annotationObject(comment.getAnnot()), FormerWords_K);
}

WordsHistory WordsOf(const CPDAnnot& comment) {
  const MoxObj former = Mox::entryValue(PDModel::annotationObject(comment.getAnnot()), FormerWords_K);
  WordsHistory words(CHSText(former).utf8());
  words.become(DigestOfWords(comment.getParam(contents_K).toEStr()));
  return words;
}

void RememberWords(CPDAnnot& comment, const WordsHistory& former) {
  const std::string text = former.text();
  Mox::putEntry(PDModel::annotationObject(comment.getAnnot()), FormerWords_K,
                Mox::newString(PDModel::objectStore(comment.getDoc()), false, text.data(), int32_t(text.size())));
}

CPDAnnot* KeepWordsInAnswer(const CPDAnnot& comment, int64_t written, CAgg answer, uint32_t trace) {
  const int32_t page = comment.getPage();
  const CEStr words = answer[contents_K].toEStr();
  const auto textOf = [&](const CPDAnnot& one) { return one.getParam(contents_K).toEStr(); };
  if (textOf(comment).utf16().find(words.utf16()) != std::u16string::npos) return nullptr;
  const std::string answered = comment.getParam(name_K).toEStr().utf8();
  const auto answerNamed = [&](const std::string& name) {
    return gCPDAnnotFactory->fromPDAnnot(page, CPDAnnotMgr::fromName(comment.getDoc(), page, CEStr(name)));
  };
  const CEStr name(nameForLostText(answered, dateInNameOfReply(answered, written, [&](const std::string& name) {
                                     const CPDAnnot* const other = answerNamed(name);
                                     return other && DigestOfWords(textOf(*other)) != DigestOfWords(words);
                                   })));
  if (answerNamed(name.utf8())) return nullptr;
  // The place is that of the comment: see Replies.h.
  answer.combine(CAgg::HSAtomMap{{type_K, Text_K},
                                 {name_K, name},
                                 {page_K, page},
                                 {rect_K, comment.getParam(rect_K)},
                                 {inReplyTo_K, CEStr(answered)}},
                 true);
  return gCPDAnnotFactory->newAnnot(comment.getDoc(), std::move(answer), trace);
}

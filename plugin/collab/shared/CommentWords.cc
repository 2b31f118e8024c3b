/*
 * Keeps the history of a comment's words as one text entry in its annotation object. Words are
 * compared by a short digest: reading a history adds the digest of the present contents, and
 * storing writes what the caller has made of it.
 */
#include "plugin/collab/shared/CommentWords.h"

#include "host/api/Mox.h"
#include "host/api/PDModel.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/core/CollabHashString.h"
#include "plugin/core/text/CHSText.h"
#include "plugin/model/CPDAnnot.h"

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
  // Contents with nothing visible, such as a lone line break, count as no words, and "a b" has the
  // same digest as "ab".
  return seen.empty() ? WordsHistory::kNoWords : CollabHashString(CEStr(seen).utf8()).substr(0, kLength);
}

bool HasFormerWords(const CPDAnnot& comment) {
  return Mox::hasEntry(PDModel::annotationObject(comment.getAnnot()), FormerWords_K);
}

WordsHistory WordsOf(const CPDAnnot& comment) {
  const MoxObj former = Mox::entryValue(PDModel::annotationObject(comment.getAnnot()), FormerWords_K);
  WordsHistory words(CHSText(former).utf8());
  // This changes only the returned history. The annotation keeps its old entry until RememberWords
  // is called.
  words.become(DigestOfWords(comment.getParam(contents_K).toEStr()));
  return words;
}

void RememberWords(CPDAnnot& comment, const WordsHistory& former) {
  const std::string text = former.text();
  Mox::putEntry(PDModel::annotationObject(comment.getAnnot()), FormerWords_K,
                Mox::newString(PDModel::objectStore(comment.getDoc()), false, text.data(), int32_t(text.size())));
}

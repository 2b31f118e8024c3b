/*
 * Runs one comparison of two documents through the host's DigSigPrivHFT table and translates words
 * of the old one into words of the new one. doCompare() has to succeed first, because every lookup
 * goes through getMatchingWordToken(), which raises until then. matchingParts() looks up both ends
 * of a piece of a word, and matchWordTokens() collects its answers by page.
 */
#include "plugin/review/migration/CDocComparison.h"

#include "plugin/core/HostExceptions.h"

CDocComparison::CDocComparison(PDDoc oldDocument, PDDoc newDocument, const CHSText& message)
    : old_(oldDocument), new_(newDocument) {
  gDigSigPrivHFT = Core::requestTable(Core::atomFromText("DigSigPrivHFT"), 1);
  if (!gDigSigPrivHFT) raiseHostError(kErrorBadState);
  const DSComparisonParameters parameters{.oldDocument = old_, .newDocument = new_, .message = message.get()};
  engine_ = DigSigPrivHFT::newComparison(&parameters);
}

CDocComparison::~CDocComparison() { DigSigPrivHFT::destroyComparison(engine_); }

bool CDocComparison::doCompare() { return isCompared_ = DigSigPrivHFT::runComparison(engine_); }

std::optional<CDocComparison::CWordToken> CDocComparison::getMatchingWordToken(CWordToken oldWord) const {
  if (!isCompared_) raiseHostError(kErrorGeneric);
  const DSWordToken asked{old_, oldWord.page, oldWord.word, oldWord.character},
      found = DigSigPrivHFT::matchWord(engine_, &asked);
  if (!found.document || found.page < 0 || found.word < 0) return std::nullopt;
  return CWordToken{found.page, found.word, found.character};
}

std::vector<CDocComparison::CWordPart> CDocComparison::matchingParts(const CWordPart& oldPart) const {
  const auto begin = getMatchingWordToken({oldPart.page, oldPart.word, oldPart.first}),
             end = getMatchingWordToken({oldPart.page, oldPart.word, oldPart.end});
  if (!begin || !end) return {};
  // Word numbers of different pages can't be compared, so a piece that runs onto another page
  // keeps only its first word.
  const bool breaksOverPages = end->page != begin->page;
  const int32_t last = breaksOverPages ? begin->word : end->word;
  std::vector<CWordPart> parts;
  for (int32_t word = begin->word; word <= last; ++word) parts.push_back({begin->page, word});
  // Only the outer pieces are cut. When characters 2 to 5 now start in word 7 at 2 and end in word
  // 8 at 1, the answer is word 7 from 2 on and word 8 up to 1.
  if (oldPart.first > 0) parts.front().first = begin->character;
  if (oldPart.end != kWordEnd && !breaksOverPages) parts.back().end = end->character;
  // An end in front of character 0 of the last word leaves an empty piece there.
  std::erase_if(parts, [](const CWordPart& part) { return part.first >= part.end; });
  return parts;
}

CDocComparison::WordsByPage CDocComparison::matchWordTokens(int32_t oldPage,
                                                            const std::vector<int32_t>& oldWords) const {
  WordsByPage matches;
  for (const int32_t word : oldWords)
    for (const CWordPart& part : matchingParts({oldPage, word}))
      if (std::vector<int32_t>& found = matches[part.page]; found.empty() || found.back() != part.word)
        found.push_back(part.word);
  return matches;
}

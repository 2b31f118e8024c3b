#include "plugin/review/migration/CDocComparison.h"

#include <limits>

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

CDocComparison::WordsByPage CDocComparison::matchWordTokens(int32_t oldPage,
                                                            const std::vector<int32_t>& oldWords) const {
  constexpr int32_t kEnd = std::numeric_limits<int32_t>::max();
  WordsByPage matches;
  for (const int32_t word : oldWords) {
    const auto begin = getMatchingWordToken({oldPage, word}), end = getMatchingWordToken({oldPage, word, kEnd});
    if (!begin || !end) continue;
    std::vector<int32_t>& found = matches[begin->page];
    const int32_t last = end->page == begin->page ? end->word : begin->word;  // or it breaks over the page's end
    for (int32_t part = begin->word; part <= last; ++part)
      if (found.empty() || found.back() != part) found.push_back(part);
  }
  return matches;
}
